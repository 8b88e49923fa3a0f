/*
 * Gives testers buttons that switch parts of the rendering or other work on and off, and measures
 * how the battery changes meanwhile. Presses go through the Buttons table, either to a simple
 * two-state switch or to a method of their own. The timed test moves from None to Testing to
 * Uploading, then back to None or to UploadFail, from where a press tries again. Update keeps the
 * downloads going, shows progress and ends a test that has reached its time limit.
 */
#include "diagnostics/profiles/WebGLPowerProfile.h"

#include "assets/Renderers.h"
#include "base/Numbers.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "diagnostics/profiles/ClockText.h"
#include "engine/Material.h"
#include "render/Cameras.h"
#include "render/MainCameraCullUI.h"
#include "render/RenderPipelineUtil.h"

namespace QelEngine::WebGL {

// Limits both the downloads under way and those started in one frame.
static constexpr int32_t MaxDownloads = 6;
static constexpr float TestingReportTime = 3600;  // seconds after which a test ends by itself

// ---- the buttons --------------------------------------------------------------------------------

template <RendererTag tag>
static void Hide(WebGLPowerProfile&, bool isHidden) {
    Renderers::SetForceRenderingOffInPowerTesting(tag, isHidden);
}

// Null unless the archive is loaded already.
static engine::Ref<engine::Material> DebugMaterial(bool isUsed, const char* name) {
    // Switching off gives null by the same path, so the callers need no separate branch for taking
    // a material away.
    const auto shaders = isUsed ? WebGLBundleCache::PeekAssetBundle("shaders") : nullptr;
    return shaders ? shaders->Load<engine::Material>(name) : nullptr;
}
static void OverrideMaterials(WebGLPowerProfile&, bool isUsed) {
    RenderPipelineUtil::SetOverrideMaterial(DebugMaterial(isUsed, "unlitopaquemat.mat"),
                                            DebugMaterial(isUsed, "unlittransparentmat.mat"));
}
static void ShowOverdraw(WebGLPowerProfile&, bool isUsed) {
    RenderPipelineUtil::SetOverdrawMaterial(DebugMaterial(isUsed, "overdrawtmat.mat"));
}

// The rows must stand in the order of ButtonId, because the id serves as index here, in isFlipped
// and for the button's label. A row has either two labels for a switch or a click method that
// handles the whole press.
const WebGLPowerProfile::ButtonRow WebGLPowerProfile::Buttons[ButtonCount] = {
    {"隐藏场景", "显示场景", &Hide<RendererTag::Scene>},
    {"隐藏特效", "显示特效", &Hide<RendererTag::Effect>},
    {"隐藏角色", "显示角色", &Hide<RendererTag::Actor>},
    {"隐藏UI", "显示UI", [](Self&, bool isHidden) { MainCamerCullUIs::SetAllForceRenderingOff(isHidden); }},
    {.label = "PixelRatio({0:0.0})", .click = &Self::OnClickPixelRationBtn},
    {.label = "CameraScale({0:0.00})", .click = &Self::OnClickCameraScaleBtn},
    {"替换Material", "恢复Material", &OverrideMaterials},
    {"开启Overdraw", "结束Overdraw", &ShowOverdraw},
    {"暂停LuaGC", "恢复LuaGC", [](Self&, bool isPaused) { WebGLProfiles::SetLuaGCState(!isPaused); }},
    {"开始下载", "停止下载", [](Self& self, bool isDownloading) { self.SwitchDownload(isDownloading); }},
    {"开始加载", "停止加载"},
    {.label = "开始Testing", .click = &Self::OnClickTestingBtn},
};

void WebGLPowerProfile::CreateView() {
    defaultPixelRatio = WebGLProfiles::GetPixelRatio();
    cameraScale.value = Cameras::mainCameraScale();
    for (size_t id = 0; id < ButtonCount; ++id) {
        // Only the PixelRatio and CameraScale labels have a place for a number, so the camera
        // scale that the other rows are given does not show.
        const float figure = id == PixelRatio ? defaultPixelRatio : cameraScale.value;
        AddButton(base::Format(Buttons[id].label, figure), [this, id] { OnClick(ButtonId(id)); });
    }
}

void WebGLPowerProfile::OnClick(ButtonId id) {
    const ButtonRow& button = Buttons[id];
    // A row with its own method returns here, so its isFlipped entry stays unchanged.
    if (button.click) return (this->*button.click)();
    isFlipped[id] = !isFlipped[id];
    SetButtonLabel(id, isFlipped[id] ? button.flippedLabel : button.label);
    if (button.flip) button.flip(*this, isFlipped[id]);
}

void WebGLPowerProfile::Stepper::Step(float by) {
    value += float(direction) * by;
    // The direction turns after the step, so a value may pass a bound by less than one step: going
    // up from 0.98 by 0.05 gives 1.03, and the next press brings it back to 0.98.
    if (direction > 0 ? value >= 1 : double(value) <= 0.1) direction = -direction;
}

void WebGLPowerProfile::OnClickPixelRationBtn() {
    pixelRatioScale.Step(0.1f);
    // The scale is applied to the ratio read in CreateView and not to the current one, so presses
    // do not multiply up: a default of 2 at scale 0.9 gives 1.8.
    const float ratio = pixelRatioScale.value * defaultPixelRatio;
    WebGLProfiles::SetPixelRatio(ratio);
    SetButtonLabel(PixelRatio, base::Format("PixelRatio {0:0.0}", ratio));
}

void WebGLPowerProfile::OnClickCameraScaleBtn() {
    cameraScale.Step(0.05f);
    Cameras::SetMainCameraScale(cameraScale.value);
    SetButtonLabel(CameraScale, base::Format("CameraScale {0:0.00}", cameraScale.value));
}

// ---- downloading without end --------------------------------------------------------------------

struct WebGLPowerProfile::DownloadTest : std::enable_shared_from_this<DownloadTest> {
    // Who has its archive already answers inside the call, so the free places alone would never end a frame.
    void Step() {
        for (int32_t started = 0; started < MaxDownloads; ++started) {
            // The check for an empty list also protects the modulo below from dividing by zero.
            if (downloadingCount >= MaxDownloads || names.empty()) return;
            // The index moves before use and wraps around: with three names the order is 1, 2, 0,
            // 1.
            index = (index + 1) % names.size();
            // The place is taken before the call, because the answer may come inside it and
            // OnDownloaded gives the place back.
            ++downloadingCount;
            WebGLLoadUtility::StealDownload(
                names[index], true,
                [weak = weak_from_this()](const std::string& name, bool) {
                    if (const auto test = weak.lock()) test->OnDownloaded(name);
                },
                1);
        }
    }
    void OnDownloaded(const std::string& name) {
        --downloadingCount;
        ++totalDownloadCount;
        totalDownloadSize += WebGLAssetBundleManifest::TryGetABSize(name);
    }

    const std::vector<std::string> names = WebGLAssetBundleManifest::GetABNames();
    size_t index = 0;
    int32_t downloadingCount = 0, totalDownloadCount = 0;
    int64_t totalDownloadSize = 0;
};

void WebGLPowerProfile::SwitchDownload(bool isDownloading) {
    // Each start makes a new test with totals of zero. Dropping the old one makes its late answers
    // go nowhere, as they hold only a weak pointer.
    downloads = isDownloading ? std::make_shared<DownloadTest>() : nullptr;
}

// ---- the timed test -----------------------------------------------------------------------------

void WebGLPowerProfile::AskBattery(std::function<void(int32_t)> then) {
    // The callbacks given to this method use a bare this, so they run only if the profile still
    // exists, and alive holds it during the call.
    WebGLProfiles::GetSystemBatteryAsync([weak = weak_from_this(), then = std::move(then)](int32_t level) {
        if (const auto alive = weak.lock()) then(level);
    });
}

void WebGLPowerProfile::OnClickTestingBtn() {
    if (testingState == TestingState::Uploading) return;
    // A press during a test ends it, and one after a failed upload tries again; both take the same
    // way.
    if (testingState != TestingState::None) return StopAndReport();
    SetButtonLabel(Testing, "停止并上报");
    testingState = TestingState::Testing;
    // The start power stands at 100 until the battery answers.
    recordList.push_back({.start = {QELTime::GetFrameTime(), ClockText(), 100}});
    // The index is kept instead of a reference, since it still finds the record if the list has
    // grown by the time of the answer.
    AskBattery([this, test = recordList.size() - 1](int32_t level) { recordList[test].start.power = level; });
}

// Whatever asks again before the battery has answered gets the same upload.
void WebGLPowerProfile::StopAndReport() {
    AskBattery([this](int32_t level) {
        // The state is checked when the answer arrives, not when it is asked for: the first answer
        // sets Uploading, and others that come during the upload stop here. A retry after a
        // failure overwrites the end values with fresh ones.
        if (testingState != TestingState::Testing && testingState != TestingState::UploadFail) return;
        recordList.back().end = {QELTime::GetFrameTime(), ClockText(), level};
        recordList.back().desc = Describe();
        Report();
    });
}

// Takes the settings as they are when the test ends; a switch that was pressed and pressed back
// during the test leaves no trace.
std::string WebGLPowerProfile::Describe() const {
    std::string text = base::Format("PixelRatio:{0}; ", WebGLProfiles::GetPixelRatio());
    if (isFlipped[Scene]) text += "隐藏场景; ";
    if (isFlipped[Role]) text += "隐藏角色; ";
    if (isFlipped[Effect]) text += "隐藏特效; ";
    if (isFlipped[UI]) text += "隐藏UI; ";
    return text;
}

std::string WebGLPowerProfile::WriteRecords() const {
    std::string text = "开始时间, 结束时间, 开始电量, 结束电量, 耗时(min), 耗电, 平均值, 描述,\n";
    for (const auto& [start, end, desc] : recordList) {
        const float minutes = (end.time - start.time) / 60;
        // A falling battery gives a negative change: from 80 to 74 in 1800 seconds is -6 over 30
        // minutes, or -0.2 a minute.
        const int64_t change = end.power - start.power;
        text += base::Format("{0}, {1}, {2}, {3}, {4}, {5}, {6}, {7}\n", start.clock, end.clock, start.power,
                             end.power, base::TruncToInt(minutes), change,
                             base::SafeRatio(float(change), minutes), desc);
    }
    return text;
}

void WebGLPowerProfile::Report() {
    // Set before the upload begins, so that presses are ignored until the callback has chosen the
    // next state.
    testingState = TestingState::Uploading;
    SetButtonLabel(Testing, "上报中");
    ShowOnConsole("正在上传，请稍候...");
    // Earlier tests stay in recordList and are written again with each upload. self keeps the
    // profile alive for the callback.
    Upload({{"power.csv", WriteRecords()}}, [this, self = shared_from_this()](bool succ, const std::string&) {
        testingState = succ ? TestingState::None : TestingState::UploadFail;
        SetButtonLabel(Testing, succ ? "开始Testing" : "继续上报");
        ShowOnConsole(succ ? "上传成功" : "上传失败");
    });
}

// ---- every frame --------------------------------------------------------------------------------

void WebGLPowerProfile::Update() {
    if (!IsOpen()) return;
    std::string console;
    if (downloads) {
        // Stepping first lets downloads that are answered at once appear in this frame's totals.
        downloads->Step();
        // The shift turns bytes into whole MiB and drops the rest: 7000000 bytes show as 6.
        console = base::Format("下载总个数：{0}个, 大小：{1}M", downloads->totalDownloadCount,
                               downloads->totalDownloadSize >> 20);
    }
    if (testingState == TestingState::Testing) {
        const float elapsed = QELTime::GetFrameTime() - recordList.back().start.time;
        console += base::Format("当前收集时间:{0}s", base::TruncToInt(elapsed));
        // This asks again each frame until the battery has answered; the state check in
        // StopAndReport lets only one upload come of it.
        if (elapsed >= TestingReportTime) StopAndReport();
    }
    // With nothing to show, the console is left alone, so the result of the last upload stays
    // readable.
    if (!console.empty()) ShowOnConsole(console);
}

}  // namespace QelEngine::WebGL
