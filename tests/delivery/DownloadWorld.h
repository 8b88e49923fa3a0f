// The downloads at work: an update server with a backup, its tables read, and a client that asks for
// archives.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "content/ArchiveWriter.h"
#include "content/Release.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "core/WebGLGameEngineEvent.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLUpdateUrl.h"
#include "support/HttpServer.h"
#include "support/Packs.h"
#include "support/TestEngine.h"

namespace test {

using QelEngine::QELEngine;
using namespace QelEngine::WebGL;

class DownloadWorld : public testing::Test {
protected:
    DownloadWorld() {
        core::RegisterTypes(world.engine.types);
        QELEngine::OnFirstSceneLoaded();
        WebGLSharedBuffers::Initialize();
        WebGLLzmaBundles::Initialize();
        WebGLBundleCache::Initialize();
        Frame();
    }
    ~DownloadWorld() override {
        WebGLLoadUtility::Clear();
        WebGLLoadCache::Clear();
        WebGLUpdateUrl::OnGameStop();
        WebGLLzmaBundles::OnGameStop();
        WebGLBundleCache::OnGameStop();
        WebGLSharedBuffers::OnGameStop();
        WebGLGameEngineEvent::OnGameStop();
        QELEngine::DisposeEngine();
    }

    static content::Bytes ArchiveBytes(const std::string& name, size_t padding = 0) {
        return content::ArchiveWriter(name).AddText("a.txt", std::string(padding, 'a')).Write();
    }
    void AddArchives(const std::vector<std::string>& names) {
        for (const auto& name : names) release.AddArchive(name, ArchiveBytes(name), {{"a.txt", name}});
    }

    // Serves the release at both addresses and starts the scheduler on its tables.
    void Publish(bool useLocalCache = true) {
        files = release.Files();
        for (const auto& [name, bytes] : files)
            for (const char* base : {"/main/", "/backup/"})
                server.On(base + name, {.body = {bytes.begin(), bytes.end()}});
        ASSERT_TRUE(
            WebGLInitCfgLzmaBundle::ReadLzma("", "", Downloaded(files["lzmas/initcfg_brotli_v1"]), ""));
        if (useLocalCache) WebGLLoadCache::Initialize();
        StartScheduler();
    }
    void StartScheduler() {
        WebGLUpdateUrl::Init(server.Url("/main"), server.Url("/backup"), {});
        WebGLLoadUtility::Initialize("1.2.3.4");
    }

    // Name and version of an archive or pack, as the server knows it.
    std::string FileOf(const std::string& name) {
        for (const auto& [file, bytes] : files)
            if (file.starts_with(name + "_")) return file;
        ADD_FAILURE() << "no file of " << name;
        return {};
    }
    void Replace(const std::string& name, const HttpReply& reply) {
        for (const char* base : {"/main/", "/backup/"}) server.On(base + FileOf(name), reply);
    }
    // From now on archives arrive only when the server is told to go on.
    void Withhold() {
        for (const auto& [name, bytes] : files)
            server.On("/main/" + name, {.body = {bytes.begin(), bytes.end()}, .withholdAfter = 0});
    }
    size_t CountCalls(const std::string& name) {
        return server.CountCalls("/main/" + FileOf(name)) + server.CountCalls("/backup/" + FileOf(name));
    }

    void Request(const std::string& name, LoadPriority priority = LoadPriority::Normal,
                 LoadRequester requester = LoadRequester::Unknown) {
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [this, name](const engine::Ref<engine::Archive>& archive, LoadResult result) {
                EXPECT_EQ(bool(archive), result == LoadResult::Succ);
                answers.push_back({name, result});
            },
            priority, requester);
    }
    void Frame(float seconds = 1.0f / 60) {
        world.Step(seconds);
        WebGLLoadUtility::Update();
        WebGLLoadCache::Update();
        WebGLBundleCache::Update();
    }
    void Frames(int count) {
        while (count--) Frame();
    }

    using Answer = std::pair<std::string, LoadResult>;
    using Answers = std::vector<Answer>;
    Answers Taken() { return std::exchange(answers, {}); }

    TestEngine world;
    HttpServer server;
    content::Release release{"v1"};
    std::map<std::string, content::Bytes> files;
    Answers answers;
};

}  // namespace test
