/*
 * Checks how a sprite's archive and name are swapped for a copy in an alias atlas. The fixture
 * writes a string table and an atlas table as bytes and reads them in; Find then asks for a sprite
 * and gets "archive:alias" back. The answer depends on the login step, the role level, the atlas
 * the caller prefers and whether that one is loaded. The rest deals with bad tables and with the
 * warnings about sprites that were never collected.
 */
#include <gtest/gtest.h>

#include "content/StringTable.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAliasAtlas.h"
#include "delivery/WebGLSharedBuffers.h"
#include "support/TestEngine.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;
using Type = WebGLAliasAtlas::AliasAtlasType;
using Step = WebGLGameEngineEvent::LoginStepAction;

namespace {

// Each atlas holds a copy of every sprite named in it.
class AliasAtlas : public testing::Test {
protected:
    AliasAtlas() {
        // Aliases are looked up only in bundle mode, and the warnings come only in debug mode.
        SystemInfos::s_isAssetBundle = true;
        SystemInfos::s_DebugMode = true;
        // The shared buffers have to be there before the tables are read.
        WebGLSharedBuffers::Initialize();
        Add("Login", "login_ab", {"uis/images/x/s"});
        Add("Xinshou0", WebGLAliasAtlas::aliasAtlasAbName_Xinshou0, {"uis/images/x/s", "task/s"});
        Add("MainUI", "mainui_ab", {"uis/images/x/s", "uis/uires/res/j6ui/mainui_atlas/s"});
        Add("MainUITask", "task_ab", {"uis/images/x/s", "task/s"});
        Add("Common", "common_ab", {"uis/images/x/s"});
        Add("ItemIcon", "icon_ab", {"uis/uires/res/j6ui/item_1/s"});
        EXPECT_TRUE(Read());
    }
    // These are statics that other tests see too, so they go back to their resting values.
    ~AliasAtlas() override {
        SystemInfos::s_isAssetBundle = SystemInfos::s_DebugMode = false;
        WebGLAliasAtlas::isExistsAtlas = nullptr;
        At(Step::None, -1);
        WebGLSharedBuffers::OnGameStop();
    }
    bool Read() const {
        const content::Bytes strings = names.Write();
        // The strings are read first, as the atlas table holds nothing but ids into them.
        return StringPool::ReadDataInBuffer(base::ByteReader(strings)) &&
               WebGLAliasAtlas::ReadDataInBuffer(base::ByteReader(table.bytes));
    }
    void Add(const std::string& name, const std::string& archive, const std::vector<std::string>& keys) {
        // One record is the atlas name, its archive and the number of sprites, followed by a pair
        // of ids for each: the original path and the alias. The alias is made from the atlas name,
        // so an answer tells which atlas gave it.
        table.I32(names.Id(name)).I32(names.Id(archive)).I32(int64_t(keys.size()));
        for (const std::string& key : keys) table.I32(names.Id(key)).I32(names.Id(name + "_s"));
    }
    static void At(Step step, int32_t roleLevel) {
        WebGLGameEngineEvent::loginStepAction = step;
        WebGLGameEngineEvent::roleLevel = roleLevel;
    }
    // Takes copies because they serve as input and output of the same call; the lookup must be
    // done reading them before it writes.
    static std::string Find(std::string archive, Type type = Type::None) {
        std::string sprite = "s";
        const bool isFound = WebGLAliasAtlas::TryGetAliasName(archive, sprite, type, archive, sprite);
        // A miss has to leave the archive empty, also when a name went in.
        EXPECT_EQ(isFound, !archive.empty());
        return isFound ? archive + ":" + sprite : "";
    }

    test::TestEngine world;
    content::StringTable names;
    content::ByteWriter table;
};

TEST_F(AliasAtlas, AnswersByPhaseAndPreference) {
    // `loaded` is what isExistsAtlas will answer for the preferred atlas.
    struct Case {
        Step step;
        int32_t level;
        const char* archive;
        Type type;
        bool loaded;
        const char* expected;
    };
    constexpr auto Closed = Step::LoginStep_CloseLoginView;
    const char* images = "uis/images/x";
    const char* mainUi = WebGLAliasAtlas::atlasABName_MainUI;
    const std::string xinshou = std::string(WebGLAliasAtlas::aliasAtlasAbName_Xinshou0) + ":Xinshou0_s";
    const char* newPlayer = xinshou.c_str();
    // Up to the login view the login atlas wins, even over a preference for MainUI. From the
    // game's start it is the common one, but after the login view has closed, levels up to 10 get
    // the new player's atlas. A preferred atlas comes first if it is loaded; if not, the new
    // player's copy steps in, and at level 11, where that is out, the task atlas is named all the
    // same. A sprite that only the task atlas holds is not found without the preference. Asking
    // for an atlas archive by its own name skips these rules.
    for (const Case& c : {
             Case{Step::None, -1, images, Type::None, true, "login_ab:Login_s"},
             {Step::LoginStep_OpenLoginView, 5, images, Type::MainUI, true, "login_ab:Login_s"},
             {Step::LoginStep_StartGame, 5, images, Type::None, true, "common_ab:Common_s"},
             {Closed, 10, images, Type::None, true, newPlayer},
             {Closed, 11, images, Type::None, true, "common_ab:Common_s"},
             {Closed, 10, images, Type::MainUI, true, "mainui_ab:MainUI_s"},
             {Closed, 10, images, Type::MainUI, false, newPlayer},
             {Closed, 10, mainUi, Type::None, false, "mainui_ab:MainUI_s"},
             {Closed, 10, "task", Type::MainUITask, true, "task_ab:MainUITask_s"},
             {Closed, 10, "task", Type::MainUITask, false, newPlayer},
             {Closed, 11, "task", Type::MainUITask, false, "task_ab:MainUITask_s"},
             {Closed, 11, "uis/uires/res/j6ui/item_1", Type::None, false, "icon_ab:ItemIcon_s"},
             {Closed, 11, "task", Type::None, true, ""},
             {Closed, 5, "", Type::MainUI, true, ""},
         }) {
        At(c.step, c.level);
        // The plus sign turns the lambda into a function pointer, so that both branches have one
        // type.
        WebGLAliasAtlas::isExistsAtlas = c.loaded ? +[](const std::string&) { return true; } : nullptr;
        EXPECT_EQ(Find(c.archive, c.type), c.expected) << int(c.step) << " " << c.level << " " << c.archive;
    }
    SystemInfos::s_isAssetBundle = false;
    // The step and level of the last case still hold here; only the mode has changed.
    EXPECT_EQ(Find(images), "");
}

TEST_F(AliasAtlas, TheFirstOfTwoWithOneNameStays) {
    // A repeated name is reported with its archive and its 0 sprites, but it doesn't make the
    // table invalid.
    Add("Login", "other_ab", {});
    EXPECT_TRUE(Read());
    EXPECT_TRUE(world.Logged("BigBug, aliasName重复 Login, other_ab, 0 "));
    EXPECT_EQ(Find("uis/images/x"), "login_ab:Login_s");
    // One byte short, the last id can't be read, and the reader has to say so instead of keeping
    // half a number.
    table.bytes.pop_back();
    EXPECT_FALSE(Read());
}

TEST_F(AliasAtlas, SpritesThatWereNotCollectedAreToldOnce) {
    const std::string newPlayer = "[WebGLAliasAtlas] 在新手期使用了未收集的新手资源, 必须收集处理: Xinshou0 ";
    At(Step::LoginStep_CloseLoginView, 3);
    // Asked twice, logged once.
    for (int i = 0; i < 2; ++i) WebGLAliasAtlas::TryCheckAliasAtlasWarm("ui/shop", "s", Type::None);
    // An alias is traced back to the sprite it copies, so the warning names uis/images/x and s
    // instead of the common atlas.
    WebGLAliasAtlas::TryCheckAliasAtlasWarm("common_ab", "Common_s", Type::None);  // told by its origin
    // Already comes from the new player's archive, so it adds no warning and the total stays at 2.
    WebGLAliasAtlas::TryCheckAliasAtlasWarm(WebGLAliasAtlas::aliasAtlasAbName_Xinshou0, "s", Type::None);
    EXPECT_EQ(world.CountLogged(newPlayer + "ui/shop s"), 1);
    EXPECT_EQ(world.CountLogged(newPlayer + "uis/images/x s"), 1);
    EXPECT_EQ(world.CountLogged(newPlayer), 2);

    // This warning ends after level 3, long before the atlas itself goes out of use after level
    // 10.
    At(Step::LoginStep_CloseLoginView, 4);
    WebGLAliasAtlas::TryCheckAliasAtlasWarm("ui/bag", "s", Type::None);
    EXPECT_FALSE(world.Logged("ui/bag"));
    // A stated preference is checked at this level too, with a message of its own.
    WebGLAliasAtlas::TryCheckAliasAtlasWarm("ui/bag", "s", Type::MainUITask);
    EXPECT_EQ(world.CountLogged("资源漏收集影响DC:  MainUITask ui/bag s"), 1);
    SystemInfos::s_DebugMode = false;
    WebGLAliasAtlas::TryCheckAliasAtlasWarm("ui/map", "s", Type::MainUITask);
    EXPECT_FALSE(world.Logged("ui/map"));
}

}  // namespace
