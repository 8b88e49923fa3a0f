#include "delivery/EncryptMgr.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/WebGLChannelAgent.h"
#include "support/TestEngine.h"

using QelEngine::WebGL::EncryptMgr;

namespace {

TEST(EncryptMgr, KeyIsAListOfBytes) {
    EXPECT_THAT(EncryptMgr::CalcEncryptKey("0,17,255"), testing::ElementsAre(0, 17, 255));
    for (const char* key : {"", ",", "1,", "256", "-1", "1;2", "1,x"})
        EXPECT_THROW(EncryptMgr::CalcEncryptKey(key), std::invalid_argument) << key;
}

TEST(EncryptMgr, ScrambledPackageIsReadThroughTheKey) {
    test::TestEngine world;
    auto settings = engine::CreateAsset<WebGLPlatSetting>();
    WebGLChannelAgent::platSetting = settings;
    std::string scrambled = "hello";
    for (size_t i = 0; i < scrambled.size(); ++i) scrambled[i] ^= "\1\2\3"[i % 3];
    world.folder.Write("packaged/a/b.txt", scrambled);
    world.folder.Write("packaged-not/b.txt", scrambled);
    const std::string folder = world.folder.path.string(), file = folder + "/packaged/a/b.txt";

    EncryptMgr::InitEncryptKey();
    EXPECT_FALSE(EncryptMgr::IsEncryptAsset());
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(file) + EncryptMgr::DecryptAgentAssets(file), "");

    settings->packagedFileKey = "1,2,3";
    EncryptMgr::InitEncryptKey();
    settings->packagedFileKey = "1,2,?";
    EXPECT_THROW(EncryptMgr::InitEncryptKey(), std::invalid_argument);
    EXPECT_TRUE(EncryptMgr::IsEncryptAsset());
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(file), "hello");
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(folder + "/packaged/none"), "");

    EXPECT_EQ(EncryptMgr::DecryptAgentAssets(file), folder + "/persistent/AgentAssets/a/b.txt");
    EXPECT_EQ(world.folder.Read("persistent/AgentAssets/a/b.txt"), "hello");
    world.folder.Write("persistent/AgentAssets/a/b.txt", "kept");
    EXPECT_NE(EncryptMgr::DecryptAgentAssets(file), "");
    EXPECT_EQ(world.folder.Read("persistent/AgentAssets/a/b.txt"), "kept");
    for (const char* outside : {"/packaged-not/b.txt", "/packaged/../packaged-not/b.txt", "/packaged/none"})
        EXPECT_EQ(EncryptMgr::DecryptAgentAssets(folder + outside), "") << outside;
}

}  // namespace
