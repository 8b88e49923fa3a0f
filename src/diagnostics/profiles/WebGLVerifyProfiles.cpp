/*
 * Runs one check at a time, of templates or of scenes, from a pair of buttons that start and stop
 * it. Update steps the current run until it is finished or stopped. Begin and End also switch the
 * error log's stack traces and put the marks around the run, and End then has that log reported
 * and started again.
 */
#include "diagnostics/profiles/WebGLVerifyProfiles.h"

#include "base/Format.h"
#include "diagnostics/profiles/WebGLErrorLogProfile.h"

namespace QelEngine::WebGL {

// Indexed by RunKind, so the order has to follow that enum.
static constexpr const char* Names[] = {"Template", "Scene"};

void WebGLVerifyProfiles::ReceiveHooks() {
    WebGLProfiles::setSceneFocusTransform = [](const engine::Ref<engine::Transform>& focus) {
        if (const auto profile = ProfileOf<WebGLVerifyProfiles>()) profile->SetSceneFocusTransform(focus);
    };
}

void WebGLVerifyProfiles::SetSceneFocusTransform(const engine::Ref<engine::Transform>& value) {
    // Kept here as well, because a run that starts later takes its focus from this member.
    focus = value;
    if (run) run->focus = value;
}

void WebGLVerifyProfiles::CreateView() {
    for (const RunKind kind : {Template, Scene})
        AddButton(base::Format("开始{0}检测", Names[kind]), [this, kind] { OnClick(kind); });
}

void WebGLVerifyProfiles::OnClick(RunKind kind) {
    if (!run) return Begin(kind);
    // While a run is going, the button of the other kind does nothing.
    if (runKind == kind) End("结束");
}

void WebGLVerifyProfiles::Update() {
    if (!IsOpen() || !run) return;
    // This copy keeps the run alive after End lets go of it, and its count is still needed below.
    const auto going = run;  // a step may end it
    // Stops here if there is more to do, or if the step itself ended or replaced the run.
    if (going->Update() || run != going) return;
    End(runKind == Template ? "完成" : "结束");
    ShowOnConsole(base::Format("检验完成! 数量 {0}", going->Count()));
}

static void Mark(const char* what, const char* name) {
    constexpr std::string_view line = "======================";
    engine::LogError(base::Format("{0}{1}{2}检测{0}", line, what, name));
}

// In the error log the run stands between two marks, and without stacks.
void WebGLVerifyProfiles::Begin(RunKind kind) {
    if (kind == Template)
        run = std::make_shared<WebGLVerifyTemplateProfile>();
    else if (wayBack.expired())
        run = WebGLVerifySceneProfile::Begin(focus);
    if (!run) return ShowOnConsole("无法从当前场景返回，不能开始检测Scene");
    runKind = kind;
    run->focus = focus;
    run->console = [this](const std::string& text) { ShowOnConsole(text); };
    SetButtonLabel(kind, base::Format("结束{0}", Names[kind]));
    ShowOnConsole(base::Format("[{0}/{1}] 开始检测{2}", 0, run->Count(), Names[kind]));
    ProfileOf<WebGLErrorLogProfile>()->SetUseStackTrace(false);
    Mark("开始", Names[kind]);
}

void WebGLVerifyProfiles::End(const char* how) {
    const auto ended = std::exchange(run, nullptr);
    SetButtonLabel(runKind, base::Format("开始{0}", Names[runKind]));
    // Only watched, not owned: it expires by itself once the return is done.
    if (runKind == Scene) wayBack = ended->GoBack();
    Mark(how, Names[runKind]);
    const auto errors = ProfileOf<WebGLErrorLogProfile>();
    errors->SetUseStackTrace(true);
    // The weak pointer lets the log profile go away while its upload is pending; it starts again
    // only if it still exists.
    errors->Stop([weak = std::weak_ptr(errors)](bool, const std::string&) {
        if (const auto alive = weak.lock()) alive->Start();
    });
}

}  // namespace QelEngine::WebGL
