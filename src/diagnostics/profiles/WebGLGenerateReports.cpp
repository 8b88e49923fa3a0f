/*
 * Makes one combined report by asking the profiles one after another, on a click or at intervals.
 * Battery level, time and role level are noted on entering the game scene and again when a report
 * begins, and the two moments head the text. StepReport then asks one profile at a time; its
 * answer calls StepReport for the next, until StepReportComplete uploads the text. All of it
 * shares one State, in which a set report means that one is being made.
 */
#include "diagnostics/profiles/WebGLGenerateReports.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "core/RunNumber.h"
#include "core/SystemInfos.h"
#include "core/WebGLGameEngineEvent.h"
#include "diagnostics/profiles/ClockText.h"
#include "diagnostics/profiles/SubViewProfile.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"

namespace QelEngine::WebGL {

static constexpr int32_t AutoGenerateTimeInterval = 600, AutoGenerateMaxCount = 3;

namespace {

struct Moment {
    std::string clock;
    float time = 0;
    int32_t battery = 0, roleLevel = 0;
};

struct State {
    engine::Ref<Button> generateBtn;
    engine::Ref<Text> consoleText;
    Moment start, end;
    std::shared_ptr<std::string> report;  // while one is being made
    int32_t nextKind = -1;  // of the profile to ask next; they are asked from the last to the first
    int32_t nextAutoGenerateTime = 0;  // whole seconds; 0: never
    int32_t autoGenerateCounts = 0;
};
State state;

Moment Now(int32_t battery) {
    return {ClockText(), QELTime::GetFrameTime(), battery, WebGLGameEngineEvent::roleLevel};
}

}  // namespace

// Answers of an earlier run are not for this one.
static void AskBattery(std::function<void(int32_t)> then) {
    WebGLProfiles::GetSystemBatteryAsync([run = RunNumber::Current(), then](int32_t level) {
        if (run == RunNumber::Current()) then(level);
    });
}

static void ShowLabel(const std::string& text) {
    if (state.generateBtn) SetLabel(engine::Ref<engine::SceneObject>(&state.generateBtn->Owner()), text);
}

void WebGLGenerateReports::SetView(const engine::Ref<Button>& generateBtn, const engine::Ref<Text>& text) {
    state.generateBtn = generateBtn;
    state.consoleText = text;
    if (generateBtn) generateBtn->onClick.own += EventAction(&OnClickGenerateReporstBtn);
    ShowLabel("生成分析报告");
}

// The old state is destroyed only after the fresh one is in place, so whatever its destructors set
// off finds an empty state.
void WebGLGenerateReports::OnGameStop() { auto old = std::exchange(state, {}); }

void WebGLGenerateReports::OnEnterGameScene() {
    AskBattery([](int32_t level) {
        state.start = Now(level);
        // A start at 42.7 seconds puts the first automatic report at 642. Where the condition
        // fails the time stays 0, which Update takes as switched off.
        if (SystemInfos::s_isInsideNetWork && SystemInfos::s_isAssetBundle)
            state.nextAutoGenerateTime = base::TruncToInt(state.start.time) + AutoGenerateTimeInterval;
    });
}

void WebGLGenerateReports::Update() {
    const float now = QELTime::GetFrameTime();
    if (state.nextAutoGenerateTime <= 0 || now < float(state.nextAutoGenerateTime)) return;
    if (state.autoGenerateCounts >= AutoGenerateMaxCount) return;
    // Counts the attempt, even if a report is still being made and the call below returns at once.
    ++state.autoGenerateCounts;
    state.nextAutoGenerateTime = base::TruncToInt(now) + AutoGenerateTimeInterval;
    OnClickGenerateReporstBtn();
}

// ---- one report ---------------------------------------------------------------------------------

static std::string GenerateBaseInfo() {
    const Moment &start = state.start, &end = state.end;
    const float minutes = (end.time - start.time) / 60;
    // A fall from 80 to 74 within 12 minutes is told as 6 and 0.5 a minute; charging makes both
    // negative.
    const int32_t drop = start.battery - end.battery;
    return base::Format("游戏在线时长:{0}min, {1}-{2} , 等级:Lv.{3} - Lv.{4}\n", base::TruncToInt(minutes),
                        start.clock, end.clock, start.roleLevel, end.roleLevel) +
           base::Format("功耗:{0:0.0}格电，{1:0.0}格电/分钟\n", float(drop),
                        base::SafeRatio(float(drop), minutes));
}

static void StepReportComplete() {
    auto done = [run = RunNumber::Current()](bool, const std::string&) {
        if (run != RunNumber::Current()) return;
        if (state.consoleText) state.consoleText->SetText("分析完成");
        // Clicks are refused up to this point, the time of the upload included.
        state.report = nullptr;
        ShowLabel("生成分析报告");
    };
    ReportingProfile::Upload({{"reports.txt", *state.report, "application/txt"}}, done);
}

static void StepReport() {
    static constexpr const char* Names[] = {"WebGLLuaProfile",          "WebGLFpsProfile",
                                            "WebGLErrorLogProfile",     "WebGLCpuProfile",
                                            "WebGLGLRenderInfoProfile", "WebGLMemoryProfile",
                                            "WebGLDownloadProfile",     "WebGLLoadProfile",
                                            "WebGLAssetProfile",        "WebGLGoProfile",
                                            "WebGLABProfile",           "WebGLLoginProfile",
                                            "WebGLPowerProfile",        "WebGLParticleSystemProfile",
                                            "WebGLSkinProfile",         "WebGLEffectProfile",
                                            "WebGLSceneProfile",        "WebGLUIProfile",
                                            "WebGLFrameDebugProfile",   "WebGLVerifyProfiles",
                                            "WebGLSocketProfile",       "WebGLShaderProfile"};
    // Checks only the number of names; their order has to be kept in line with WebGLProfileType by
    // hand.
    static_assert(std::size(Names) == size_t(WebGLProfileType::MaxCount));
    if (state.nextKind < 0) return StepReportComplete();
    // Lowered before the profile is asked, because an answer may come within the call and is
    // compared with kind - 1.
    const int32_t kind = state.nextKind--;
    const int32_t count = int32_t(WebGLProfileType::MaxCount);
    // The number shown goes up while kind goes down: of 22 kinds, kind 21 shows 1/22 and kind 0
    // shows 22/22.
    if (state.consoleText)
        state.consoleText->SetText(
            base::Format("正在分析: QelEngine.WebGL.{0},{1}/{2}", Names[kind], count - kind, count));
    // The first answer counts, and none of an earlier report.
    const auto report = state.report;  // stays whole if the scripts ask for a restart meanwhile
    // The weak pointer lets a late answer see that its report is gone without keeping it alive.
    // For kind 5 an answer counts only while nextKind is 4.
    const auto answer = [asked = std::weak_ptr(report), kind](bool, const std::string&) {
        if (state.report && asked.lock() == state.report && state.nextKind == kind - 1) StepReport();
    };
    bool isAsked = false;
    engine::Guarded([&] {
        WebGLProfiles::GetProfile(WebGLProfileType(kind))->GenerateReport(report, answer);
        isAsked = true;
    });
    // When the call did not run to its end, the step answers in the profile's place, so that the
    // chain goes on.
    if (!isAsked) answer(false, "");
}

void WebGLGenerateReports::OnClickGenerateReporstBtn() {
    if (state.report || !WebGLProfiles::isOpen) return;
    AskBattery([](int32_t level) {
        // Two clicks can both pass the check above before the battery level arrives; the second
        // answer stops here.
        if (state.report) return;
        state.end = Now(level);
        state.report = std::make_shared<std::string>(GenerateBaseInfo());
        state.nextKind = int32_t(WebGLProfileType::MaxCount) - 1;
        ShowLabel("正在分析...");
        StepReport();
    });
}

}  // namespace QelEngine::WebGL
