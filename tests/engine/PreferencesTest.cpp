/*
 * Writes preferences to a JSON file in a temporary folder and reads them back through a second
 * object, so the values have really passed through the disk. It also covers files that can't be
 * read, saves that fail, and the saves the engine makes by itself.
 */
#include "engine/Preferences.h"

#include <gtest/gtest.h>

#include "support/TestEngine.h"

using namespace engine;

namespace {

struct PreferencesTest : testing::Test {
    Preferences Open() {
        Preferences preferences(world.folder.path / "p.json");
        preferences.Load();
        return preferences;
    }
    test::TestEngine world;
};

TEST_F(PreferencesTest, ValuesSurvive) {
    {
        Preferences preferences = Open();
        preferences.SetInt("zero", 0);
        preferences.SetInt("least", INT32_MIN);
        preferences.SetFloat("third", 1.0f / 3);
        preferences.SetFloat("whole", 2);
        preferences.SetString("text", "角色 \"x\"\n");
        // The byte 0xff can't occur in UTF-8, so it comes back as U+FFFD, the bytes ef bf bd.
        preferences.SetString("bytes", "a\xff");
        preferences.SetInt("gone", 1);
        preferences.DeleteKey("gone");
        preferences.DeleteKey("never there");
        preferences.Save();
    }
    Preferences again = Open();
    EXPECT_TRUE(again.HasKey("zero"));
    EXPECT_EQ(again.GetInt("least"), INT32_MIN);
    EXPECT_EQ(again.GetFloat("third"), 1.0f / 3);
    EXPECT_EQ(again.GetFloat("whole"), 2);
    EXPECT_EQ(again.GetString("text"), "角色 \"x\"\n");
    EXPECT_EQ(again.GetString("bytes"), "a\xef\xbf\xbd");
    EXPECT_FALSE(again.HasKey("gone"));
    EXPECT_EQ(again.GetInt("gone", 7), 7);
    EXPECT_EQ(again.GetInt("text", 7), 7);  // of another kind
}

TEST_F(PreferencesTest, BrokenFileIsKeptAside) {
    // Empty, cut off, and valid JSON that isn't an object. Each round must also replace the copy
    // set aside in the round before.
    for (std::string broken : {"", "{\"a\":1", "[1]"}) {
        world.log.clear();
        world.folder.Write("p.json", broken);
        Preferences preferences = Open();
        EXPECT_TRUE(world.Logged("[error] ")) << broken;
        EXPECT_EQ(world.folder.Read("p.json.broken"), broken);
        preferences.SetInt("a", 2);
        preferences.Save();
        EXPECT_EQ(Open().GetInt("a"), 2);
    }
}

TEST_F(PreferencesTest, FailedSaveIsLoggedAndTriedAgain) {
    // A plain file stands where the folder should be. Once it is removed, the second Save has to
    // write although nothing was set in between, so a failed save must keep its changes pending.
    world.folder.Write("later", "a file is in the way");
    Preferences preferences(world.folder.path / "later" / "p.json");
    preferences.SetInt("a", 1);
    preferences.Save();
    EXPECT_TRUE(world.Logged("[error] "));
    std::filesystem::remove(world.folder.path / "later");
    preferences.Save();
    EXPECT_TRUE(std::filesystem::exists(world.folder.path / "later" / "p.json"));
}

TEST(EnginePreferences, AreSavedAtPauseAndQuit) {
    test::TemporaryFolder folder;
    std::filesystem::create_directory(folder.path / "persistent");
    for (int run = 0; run < 3; ++run) {
        Engine engine({folder.path / "packaged", folder.path / "persistent"});
        EXPECT_EQ(engine.preferences->GetInt("run"), run);
        engine.preferences->SetInt("run", run + 1);
        // Run 0 checks the file while the engine still lives. Run 1 is never paused, so run 2 can
        // read 2 only if ending the engine saved it.
        if (run) continue;
        engine.SetPause(true);
        EXPECT_NE(folder.Read("persistent/preferences.json"), "");
    }
}

}  // namespace
