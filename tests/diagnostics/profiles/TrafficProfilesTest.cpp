// What passes to the game server and to the graphics card.
#include <gmock/gmock.h>

#include "diagnostics/profiles/WebGLFrameDebugProfile.h"
#include "diagnostics/profiles/WebGLShaderProfile.h"
#include "engine/Camera.h"
#include "platform/JsToGame.h"
#include "platform/RegisterTypes.h"
#include "support/ProfileWorld.h"

using namespace QelEngine::WebGL;
using testing::ElementsAre;
using testing::EndsWith;

namespace {

using SocketProfile = test::ProfileWorld;

TEST_F(SocketProfile, CountsMessagesByTheirCode) {
    constexpr Kind kind = Kind::WebGLSocketProfiles;
    // Comes before the start, so the count for code 7 is 3 and not 4.
    SocketHooks::OnSendMsg(7, 1);
    Start(kind);
    SocketHooks::OnReqConnect("tcp://a:1");
    for (int32_t size : {100, 300, 200}) SocketHooks::OnSendMsg(7, size);
    SocketHooks::OnReceiveMsg(9, 1024);
    SocketHooks::OnSendMsg(9, 512);
    SocketHooks::OnSocketError("tcp://a:1", "gone");
    Stop(kind);
    EXPECT_EQ(host->files["hero_socketMsg.csv"],
              "MsgCode, Type, Count, Size(kb), TotalSize(kb)\n"
              "65000, Send, 1, 0.00, 0.00\n"
              "7, Send, 3, 0.29, 0.59\n"
              "9, R, 2, 1.00, 1.50\n"
              "65004, R, 1, 0.00, 0.00\n");
    EXPECT_THAT(host->names, ElementsAre("hero_socket.csv", "hero_socketMsg.csv"));
    // The report consists of two files but is answered once.
    EXPECT_THAT(answers, ElementsAre(true));
}

using ShaderProfile = test::ProfileWorld;

// The file number goes on after the game stops and the profiles open again; starting from 0 would
// overwrite the first file. The source loses all its white space, so each shader takes one line.
// The second file is empty, as the list was not carried over.
TEST_F(ShaderProfile, NumbersItsFilesOverARestart) {
    constexpr Kind kind = Kind::WebGLShaderProfiles;
    WebGLShaderProfile::shaderReourceList = {{"void main()\r\n{\t}\n", "ab12", 5}};
    Stop(kind);
    Registry::OnGameStop();
    Registry::OpenProfile();
    Stop(kind);
    EXPECT_EQ(host->files["hero_0_shaderresource.txt"], "5|#|ab12|#|voidmain(){}\n");
    EXPECT_EQ(host->files["hero_1_shaderresource.txt"], "");
    EXPECT_EQ(host->names.size(), 2u);
}

class PageProfile : public test::ProfileWorld {
protected:
    PageProfile() { platform::RegisterTypes(world.engine.types); }
    // Static, so that the callbacks can add to it without captures.
    static inline std::vector<int32_t> tags;
};

// The text has five totals, then draw calls, triangles and commands for scene, role, effect and UI
// in turn. Counts are divided by the frames since the last text, here ten: 600 draw calls become
// 60 and 50000 triangles 5k. The two memory sizes are not divided. The scene's -7 commands are
// shown as 0.
TEST_F(PageProfile, AveragesTheGraphicsCommandsOfAFrame) {
    constexpr Kind kind = Kind::WebGLGLRenderInfoProfile;
    auto tell = [](const char* text) { JsToGame::Instance()->SetWebGLRenderInfo(text); };
    constexpr const char* Text =
        "4194304|2097152|600|50000|7000|100|20000|-7|200|10000|2000|250|10000|3000|50|10000|1000";
    // These two run alongside because the page's figures are passed on to them as well.
    Start(Kind::WebGLSceneProfile);
    Start(Kind::WebGLUIProfile);
    Registry::OnLoadSceneBegin("town");
    Registry::OnLoadSceneEnd("town");
    Registry::OnOtherEvent("OpenView Bag");

    Start(kind);
    tell(Text);  // tells of frames before the start
    for (int i = 0; i < 10; ++i) Frame();
    Registry::OnOtherEvent("a,b");
    tell(Text);
    // No frame has passed since the text before, so there is nothing to divide by and it must be
    // skipped.
    tell(Text);
    Frame();
    // Empty, too short, and of the right length but with a field that is no number: none of them
    // may add a row to the graphs.
    for (const char* bad : {"", "1|2", "1|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16|x"}) {
        tell(bad);
        Frame();
    }
    EXPECT_EQ(Section(kind),
              "\n【GLRenderInfo】\n"
              "平均每秒显存分配: 4M,  平均每秒显存数据更新: 2M\n"
              "平均DC:60, 场景:10, 角色:20, 特效:25, UI:5\n"
              "平均面数:5k, 场景:2k, 角色:1k, 特效:1k, UI:1k\n"
              "平均GLCmd:700, 场景:0, 角色:200, 特效:300, UI:100\n");
    EXPECT_THAT(host->names, ElementsAre("hero_glrenderinfo_graph.csv", "hero_dc_graph.csv",
                                         "hero_triangle_graph.csv", "hero_glcmd_graph.csv"));
    EXPECT_EQ(host->files["hero_glrenderinfo_graph.csv"],
              "glBufferDataSize(m),glBufferSubDataSize(m),dc,triangle(k),Event\n"
              "4,2,60,5,a b;Show{avgBD:4m avgSBD:2m avgDC:60 avgTri:5k glCmd:700}\n");
    EXPECT_EQ(host->files["hero_glcmd_graph.csv"],
              "all,scene,role,effect,ui,Event\n"
              "700,0,200,300,100,a b;Show{avgGLCmd all:700 scene:0 role:200 effect:300 ui:100}\n");

    // The scene and the view on top get their share.
    Registry::OnLoadSceneBegin("hill");
    // A scene or view gets its row only once it has been left, hence the new scene and this
    // closing before the stops. The scene receives 10 draw calls and 2k triangles, the view 5 draw
    // calls.
    Registry::OnOtherEvent("CloseView Bag");
    Stop(Kind::WebGLSceneProfile);
    Stop(Kind::WebGLUIProfile);
    EXPECT_THAT(host->files["hero_scene.csv"], EndsWith(",10,10,2,2\n"));
    EXPECT_THAT(host->files["hero_ui.csv"], EndsWith(",5\n"));
}

TEST_F(PageProfile, ReportsTheCommandsThatComeAfterTheStop) {
    constexpr Kind kind = Kind::WebGLFrameDebugProfile;
    Start(kind);
    Stop(kind);
    EXPECT_THAT(answers, ElementsAre(false));  // there is no page

    const auto page = JsToGame::Instance();
    // A command's number is its place in this list, counted from 0, so 3 is _glUseProgram and 5 is
    // _glDrawElements.
    page->SetFrameDebugGLCmdNames("a b c _glUseProgram d _glDrawElements");
    Start(kind);
    // The answer has to wait until the page hands over its capture.
    Stop(kind);
    EXPECT_EQ(answers.size(), 1u);
    // 1000 and 1005 enclose a frame, and empty entries are skipped. "3,1" selects the scene
    // shader, to which the commands after it are counted. A number that is negative, beyond the
    // list or too large for an integer gets the placeholder name but still counts, which makes
    // five commands in the second frame; the camera mark 1004 doesn't count.
    page->OnCaptureFrameDebugCmdData("1000;3,1;0;5;1005;;1000;3,7;5;-1;99;99999999999;1004;1005");
    EXPECT_THAT(answers, ElementsAre(false, true));
    EXPECT_EQ(
        host->files["hero_framedebug.txt"],
        "【FrameDebug汇总分析】\n"
        "第1帧, 指令总数:3\n"
        "Shader/Unknown:0     Shader/Scene:3     Shader/Role:0     Shader/Effect:0     Shader/UI:0     \n\n"
        "第2帧, 指令总数:5\n"
        "Shader/Unknown:0     Shader/Scene:0     Shader/Role:0     Shader/Effect:0     Shader/UI:0     \n\n"
        "\n\n"
        "########第1帧开始######## \n"
        "_glUseProgram Shader/Scene\na\n_glDrawElements Shader/Scene\n"
        "########第1帧结束########  \n\n\n"
        "########第2帧开始######## \n"
        "_glUseProgram Shader/Unknown\n_glDrawElements Shader/Unknown\n"
        "UnknowCmdName\nUnknowCmdName\nUnknowCmdName\n【DefautlCamera】\n"
        "########第2帧结束########  \n\n\n");

    Stop(kind);
    // Without a capture the request stays open for about two minutes: it is pending after 119 s
    // and has failed after 121 s.
    Frame(119);
    EXPECT_EQ(answers.size(), 2u);
    Frame(2);
    EXPECT_THAT(answers, ElementsAre(false, true, false));
}

// Of three equal renderings only the one between start and stop leaves marks. 1000 and 1005
// enclose it, and the four cameras give 1001 to 1004, the last for a camera without a known tag.
TEST_F(PageProfile, MarksFramesAndCamerasOnlyWhileItCollects) {
    constexpr Kind kind = Kind::WebGLFrameDebugProfile;
    const auto profile = std::dynamic_pointer_cast<WebGLFrameDebugProfile>(Registry::GetProfile(kind));
    profile->SetFrameDebugAction([] { tags.push_back(1); }, [] { tags.push_back(2); },
                                 [](int32_t tag) { tags.push_back(tag); });
    const auto camera = engine::SceneObject::Create("camera")->AddComponent<engine::Camera>();
    auto render = [&] {
        Frame();
        Registry::OnPipelineMonitorRenderBegin();
        for (const char* tag : {"MainCamera", "UICamera", "UISceneCamera", ""}) {
            camera->Owner().tag = tag;
            Registry::OnCameraRenderBegin(camera);
        }
        Registry::OnPipelineMonitorRenderEnd();
    };
    render();
    Start(kind);
    render();
    Stop(kind);
    render();
    EXPECT_THAT(tags, ElementsAre(1, 10000, 1000, 1001, 1002, 1003, 1004, 1005, 2));
}

}  // namespace
