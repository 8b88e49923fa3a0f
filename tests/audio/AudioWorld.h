// The player of downloaded sounds at work on a server of its own, stepped as the root component does it.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "audio/RegisterTypes.h"
#include "audio/WebGLWebAudio.h"
#include "content/Notes.h"
#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "delivery/WebGLUpdateUrl.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

namespace test {

using namespace QelEngine::WebGL;

// A test lists sounds with Add, starts them with Play, lets time pass with Frame and then asks
// Heard and Sources what came of it.
class AudioWorld : public testing::Test {
protected:
    AudioWorld() {
        core::RegisterTypes(world.engine.types);
        audio::RegisterTypes(world.engine.types);
        QelEngine::QELEngine::OnFirstSceneLoaded();
        world.Step();
        engine::SceneObject::Create("GameRoot");
        WebGLUpdateUrl::Init(server.Url("/game"), "", {});
        setting = engine::CreateAsset<WebGLWXAudioSetting>();
        WebGLWebAudio::Initialize();
    }
    ~AudioWorld() override {
        WebGLWebAudio::OnGameStop();
        // The setting and both volumes are static and would reach into the next test, so they go
        // back to none and 1.
        WebGLWebAudio::SetAudioSetting(nullptr);
        for (bool isBgm : {false, true}) WebGLWebAudio::SetVolume(1, isBgm);
        WebGLUpdateUrl::OnGameStop();
        QelEngine::QELEngine::DisposeEngine();
    }

    using Clip = WebGLWXAudioSetting::AudioCliptem;

    static std::string Tone(float seconds, int channels = 1) {
        const auto file = content::WriteNotes({440}, seconds, channels);
        return {file.begin(), file.end()};
    }
    // The "_m" is the md5 that Add enters: "bell" becomes "Assets/bell_m.wav". It fits sounds with
    // the default extension.
    static std::string FileOf(const std::string& path) { return "Assets/" + path + "_m.wav"; }

    // A sound that the setting lists and the server has.
    void Add(const std::string& path, const std::string& file, Clip more = {}) {
        more.path = path;
        more.md5 = "m";
        if (more.ext.empty()) more.ext = ".wav";
        // The true size of the file; a test that wants a wrong one gives the server another body
        // afterwards.
        more.size = int32_t(file.size());
        setting->audioList.push_back(more);
        server.On("/game/Assets/" + path + "_m" + more.ext, {.body = file});
        // Handed over again after each addition. A path that is listed twice makes this throw.
        WebGLWebAudio::SetAudioSetting(setting);
    }
    // A mixer group of this name for the sounds that come.
    void AddMixer(const std::string& name, float volume) { setting->mixerList.push_back({name, volume}); }

    // The engine moves first, so that the player's update sees the new time.
    void Frame(float seconds = 1.0f / 60) {
        world.Step(seconds);
        WebGLWebAudio::Update();
    }
    void Frames(int count, float seconds = 1.0f / 60) {
        while (count--) Frame(seconds);
    }

    WebGLWebAudio::Sound Play(const std::string& path, bool isLoop = false) {
        return WebGLWebAudio::PlayAudioClip(
            path, isLoop, [this, path] { heard.push_back(path + " ends"); },
            [this, path] { heard.push_back(path + " starts"); });
    }
    // Empties the list as it reads it, so each check sees just what came since the one before.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    // Of the music and all other sounds; idle ones are inactive.
    std::vector<engine::Ref<engine::AudioSource>> Sources(bool withIdle = false) {
        const auto root = world.engine.Find("GameRoot/WebGLAudio");
        if (!root) return {};
        return root->GetInChildren<engine::AudioSource>(withIdle);
    }
    size_t CountCalls(const std::string& path) { return server.CountCalls("/game/" + FileOf(path)); }

    // Declared before the world and so destroyed after it: the server is there as long as the
    // engine is.
    HttpServer server;
    TestEngine world;
    engine::Ref<WebGLWXAudioSetting> setting;
    std::vector<std::string> heard;
};

}  // namespace test
