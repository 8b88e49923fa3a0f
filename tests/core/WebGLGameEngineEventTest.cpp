/*
 * Feeds the static event hub the calls that scripts make and checks what it keeps: login step,
 * role data and the full screen flag. Other code reads this state, such as WebGLLoadUtility for
 * its priority and WebGLLoginLog for the end of the start-up. Being static, it outlives a test, so
 * each one ends with OnGameStop.
 */
#include "core/WebGLGameEngineEvent.h"

#include <gtest/gtest.h>

#include "core/WebGLLoginLog.h"
#include "delivery/WebGLLoadUtility.h"
#include "support/TestEngine.h"

using namespace QelEngine::WebGL;
using Hub = WebGLGameEngineEvent;

TEST(WebGLGameEngineEventTest, KeepsWhatTheScriptsReportUntilARestart) {
    test::TestEngine world;
    Hub::OnExcute("LoginStep_StartGame");
    EXPECT_EQ(Hub::loginStepAction, Hub::LoginStepAction::LoginStep_StartGame);
    // Other letter case must not disturb the step already kept.
    Hub::OnExcute("loginstep_startgame");
    Hub::OnReqRoleLogin(7, 2, 1);
    Hub::SetIsInFullScreenView(true);
    EXPECT_EQ(Hub::loginStepAction, Hub::LoginStepAction::LoginStep_StartGame);
    EXPECT_EQ(Hub::roleLevel, 7);
    EXPECT_EQ(Hub::roleProf, 2);
    EXPECT_EQ(Hub::roleSex, 1);
    EXPECT_TRUE(WebGLLoadUtility::IsUseUIHighPriority());
    Hub::OnRoleLevelUp(8);
    EXPECT_EQ(Hub::roleLevel, 8);
    EXPECT_TRUE(world.Logged("[WebGLGameEngineEvent], OnReqRoleLogin: level=7, prof=2, sex=1"));

    Hub::SetIsInFullScreenView(false);
    EXPECT_FALSE(WebGLLoadUtility::IsUseUIHighPriority());
    // Set once more so that the stop has something to undo.
    Hub::SetIsInFullScreenView(true);
    Hub::OnGameStop();
    EXPECT_FALSE(WebGLLoadUtility::IsUseUIHighPriority());
    // -1 stands for no role, as 0 could be a real value.
    EXPECT_EQ(Hub::roleLevel, -1);
    EXPECT_EQ(Hub::loginStepAction, Hub::LoginStepAction::None);
}

TEST(WebGLGameEngineEventTest, EnteringTheGameSceneEndsTheStartUpLog) {
    test::TestEngine world;
    // Opened first, so that the closed log below is the event's doing.
    WebGLLoginLog::Open();
    Hub::LogStep("mine");
    Hub::OnExcute("LoginStep_EnterGameScene");
    EXPECT_EQ(Hub::loginStepAction, Hub::LoginStepAction::LoginStep_EnterGameScene);
    EXPECT_TRUE(WebGLLoginLog::IsAllStepComplete);
    EXPECT_FALSE(WebGLLoginLog::isOpenLog);
    // The login log keeps static state of its own, which the hub's stop is not relied on to reset.
    WebGLLoginLog::OnGameStop();
    Hub::OnGameStop();
}
