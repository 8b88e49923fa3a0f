/*
 * Checks what the device layer derives from platform type and host name: memory class, safe area,
 * file access and where preferences are kept. Use() switches both in the middle of a test, and
 * tables of cases run the same calls for several hosts. Device facts and counters are static, so a
 * value has to be computed anew after a switch, and counters are compared with their starting
 * value.
 */
#include "platform/WebGLDevice.h"

#include "core/SystemInfos.h"
#include "platform/PlatformWorld.h"
#include "platform/WebGLPlayerPrefs.h"

using QelEngine::WebGL::MemoryCapacity;

namespace {

class DeviceTest : public test::PlatformWorld {};

TEST_F(DeviceTest, MemoryClassFollowsHostAndPlatform) {
    // The same host name can mean different classes: "android" is Big under Weixin but Normal
    // under ByteGame and OPPO. An Android app is Big unless its host is "WxDevTools".
    static constexpr struct {
        WebGLPlatType type;
        const char* host;
        MemoryCapacity capacity;
    } Cases[] = {
        {WebGLPlatType::Android, "Android", MemoryCapacity::Big},
        {WebGLPlatType::Android, "WxDevTools", MemoryCapacity::Low},
        {WebGLPlatType::Web, "iosWeb", MemoryCapacity::Low},
        {WebGLPlatType::Web, "androidWeb", MemoryCapacity::Big},
        {WebGLPlatType::Web, "pcWeb", MemoryCapacity::Normal},
        {WebGLPlatType::Weixin, "ios", MemoryCapacity::Low},
        {WebGLPlatType::Weixin, "android", MemoryCapacity::Big},
        {WebGLPlatType::Weixin, "windows", MemoryCapacity::Normal},
        {WebGLPlatType::ByteGame, "ios", MemoryCapacity::Low},
        {WebGLPlatType::ByteGame, "android", MemoryCapacity::Normal},
        {WebGLPlatType::OPPO, "android", MemoryCapacity::Normal},
    };
    for (const auto& sample : Cases) {
        Use(sample.type, sample.host);
        WebGLDevice::CalcMemoryCapacity();
        EXPECT_EQ(WebGLDevice::memoryCapacity, sample.capacity) << int(sample.type) << ' ' << sample.host;
    }
}

TEST_F(DeviceTest, InitializeReadsTheDevice) {
    engine.device.model = "P-1";
    engine.device.operatingSystem = "OS 9";
    // Cleared first, so that the true below can only come from Initialize.
    QelEngine::SystemInfos::s_IsMobileDevice = false;
    WebGLDevice::Initialize();
    EXPECT_EQ(WebGLDevice::platform, "Android");
    EXPECT_EQ(WebGLDevice::GetDeviceModel() + WebGLDevice::GetDeviceSystem(), "P-1OS 9");
    EXPECT_TRUE(QelEngine::SystemInfos::s_IsMobileDevice);
    EXPECT_FALSE(WebGLDevice::IsLowMem());
    EXPECT_TRUE(WebGLDevice::IsInitialized());
    // Stopping clears the initialized mark; the second start then reads a different platform,
    // where a PC browser also keeps running in the background.
    WebGLDevice::OnGameStop();
    EXPECT_FALSE(WebGLDevice::IsInitialized());

    Use(WebGLPlatType::Web);
    WebGLDevice::Initialize();
    EXPECT_TRUE(WebGLDevice::IsPCWeb());
    EXPECT_TRUE(engine.device.runInBackground);
}

TEST_F(DeviceTest, SafeAreaOfEachHost) {
    engine.device.screenWidth = 500;
    engine.device.screenHeight = 1000;
    // The Android row comes from the fixture's notch text, which brings its own 1080 x 2400 and
    // ignores the 500 x 1000 screen. HwQuick and iosWeb work from the screen: 1000 - 950 leaves
    // 50, 20 of it before the area and 30 after; 1000 - 910 leaves 90, split 20 and 70.
    static const struct {
        WebGLPlatType type;
        const char* host;
        engine::Rect area;
        int32_t width, height;
    } Cases[] = {
        {WebGLPlatType::Android, "Android", {0, 170, 1080, 2150}, 1080, 2400},
        {WebGLPlatType::Weixin, "ios", {}, 0, 0},
        {WebGLPlatType::ByteGame, "ios", {}, 0, 0},
        {WebGLPlatType::HwQuick, "", {0, 20, 500, 950}, 500, 1000},
        {WebGLPlatType::Web, "iosWeb", {0, 20, 500, 910}, 500, 1000},
    };
    engine::Rect area;
    // Starts at a value no host returns, so the zeros of Weixin and ByteGame must really be
    // written.
    int32_t width = -1, height = -1;
    for (const auto& sample : Cases) {
        Use(sample.type, sample.host);
        WebGLDevice::GetScreenSafeArea(area, width, height);
        EXPECT_FLOAT_EQ(area.y, sample.area.y);
        EXPECT_FLOAT_EQ(area.width, sample.area.width);
        EXPECT_FLOAT_EQ(area.height, sample.area.height);
        EXPECT_EQ(width, sample.width);
        EXPECT_EQ(height, sample.height);
    }
    Use(WebGLPlatType::Android);
    // Without notch text an Android app reports no size, not the screen's.
    notch = "";
    WebGLDevice::GetScreenSafeArea(area, width, height);
    EXPECT_EQ(width, 0);
}

TEST_F(DeviceTest, SavesFilesInTheDataFolderOnly) {
    WebGLDevice::SaveFile("logs/a.txt", "内容");
    EXPECT_EQ(world.folder.Read("persistent/logs/a.txt"), "内容");
    EXPECT_TRUE(world.Logged("保存文件成功 " + WebGLChannelAgent::GetUserDataPath() + "/logs/a.txt"));
    // This path would land beside the data folder. Nothing is written there and no success is
    // logged.
    WebGLDevice::SaveFile("../b.txt", "x");
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "b.txt"));
    EXPECT_EQ(world.CountLogged("保存文件成功"), 1);
    Use(WebGLPlatType::Weixin);
    // Weixin writes nothing into the folder but still logs success, which takes the count from 1
    // to 2.
    WebGLDevice::SaveFile("c.txt", "x");
    EXPECT_FALSE(std::filesystem::exists(world.folder.path / "persistent/c.txt"));
    EXPECT_EQ(world.CountLogged("保存文件成功"), 2);
}

TEST_F(DeviceTest, PreferencesAreTheEnginesOnlyInApps) {
    WebGLPlayerPrefs::SetInt("i", 3);
    WebGLPlayerPrefs::SetFloat("f", 0.5f);
    WebGLPlayerPrefs::SetString("s", "文本");
    // Web returns the caller's default and has no key. Weixin ignores the default, returning 0 or
    // empty text, and claims to have the key.
    static constexpr struct {
        WebGLPlatType type;
        int32_t number, missing;
        const char *text, *missingText;
        bool has;
    } Cases[] = {{WebGLPlatType::Android, 3, 7, "文本", "d", true},
                 {WebGLPlatType::Web, 7, 7, "d", "d", false},
                 {WebGLPlatType::Weixin, 0, 0, "", "", true}};
    for (const auto& sample : Cases) {
        Use(sample.type);
        EXPECT_EQ(WebGLPlayerPrefs::GetInt("i", 7), sample.number);
        EXPECT_EQ(WebGLPlayerPrefs::GetInt("none", 7), sample.missing);
        EXPECT_EQ(WebGLPlayerPrefs::GetString("s", "d"), sample.text);
        EXPECT_EQ(WebGLPlayerPrefs::GetString("none", "d"), sample.missingText);
        EXPECT_EQ(WebGLPlayerPrefs::HasKey("i"), sample.has);
        if (sample.type != WebGLPlatType::Android) {
            // These writes must not reach the engine's preferences: back on Android, "i" is still
            // 3 and "f" still 0.5.
            WebGLPlayerPrefs::SetInt("i", 9);
            WebGLPlayerPrefs::DeleteKey("f");
        }
    }
    Use(WebGLPlatType::Android);
    EXPECT_EQ(WebGLPlayerPrefs::GetInt("i", 0), 3);
    EXPECT_EQ(WebGLPlayerPrefs::GetFloat("f", 0), 0.5f);
}

TEST_F(DeviceTest, PreferencesCountWhatTheyMove) {
    uint32_t times = WebGLPlayerPrefs::totalTimes, size = WebGLPlayerPrefs::totalSize;
    WebGLPlayerPrefs::SetString("s", "文本");
    WebGLPlayerPrefs::GetString("none", "abc");
    WebGLPlayerPrefs::GetFloat("none", 0);
    WebGLPlayerPrefs::HasKey("s");
    WebGLPlayerPrefs::Save();
    EXPECT_EQ(WebGLPlayerPrefs::totalTimes - times, 4u);
    // Of the five calls four are counted. Text counts by characters, 2 for the stored one and 3
    // for the returned default "abc", and a float adds 4.
    EXPECT_EQ(WebGLPlayerPrefs::totalSize - size, 2u + 3 + 4);
}

}  // namespace
