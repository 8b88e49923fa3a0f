/*
 * Shows the start of the client on a screen whose elements are found by name. The constructor
 * fills in the first texts and picks the background. Step progress then comes in through
 * OnLoadProgress, which turns it into a share of the bar and lets a tween lead the display there.
 * A failed end opens the message box, whose button restarts through GameRoot. The bar gets no
 * further than 70 percent here.
 */
#include "root/WebGLLoaderView.h"

#include <cmath>
#include <numeric>
#include <stdexcept>

#include "base/Format.h"
#include "core/JsonElement.h"
#include "delivery/EncryptMgr.h"
#include "delivery/WebGLSharedBuffers.h"
#include "engine/Engine.h"
#include "platform/WebGLChannelAgent.h"
#include "root/GameRoot.h"
#include "ui/controls/Button.h"
#include "ui/controls/Slider.h"
#include "ui/text/Text.h"
#include "widgets/RawImageExtensions.h"
#include "widgets/tables/UINameTable.h"

namespace QelEngine::WebGL {

// Percent of the loader's part of the bar that each step fills.
static constexpr std::array Budgets{10, 5, 5, 40, 20, 20};
// The table is indexed by step, so a new step needs its own entry, and the sum must stay 100 for
// the last step to reach the end.
static_assert(Budgets.size() == size_t(WebGLLoader::LoadStepType::Max));
static_assert(std::accumulate(Budgets.begin(), Budgets.end(), 0) == 100);
static constexpr float TotalCostPercent = 0.7f;  // of the whole bar; the rest is the scripts'

// ---- the screen ---------------------------------------------------------------------------------

static engine::Ref<engine::SceneObject> Find(engine::SceneObject& screen, const std::string& name) {
    // A screen without a name table and a table without the name end in the same exception.
    auto names = screen.Get<Kestrel::UINameTable>();
    auto found = names ? names->Find(name) : nullptr;
    if (!found) throw std::runtime_error("[WebGLLoaderView] the loading screen has no " + name);
    return found;
}
template <class T>
static void Find(engine::SceneObject& screen, const std::string& name, engine::Ref<T>& element) {
    element = Find(screen, name)->Get<T>();
    if (!element)
        throw std::runtime_error("[WebGLLoaderView] the loading screen's " + name + " is another thing");
}

WebGLLoaderView::WebGLLoaderView(const engine::Ref<engine::SceneObject>& loadingScreen) {
    engine::SceneObject& screen = *loadingScreen;
    Find(screen, "ProgressTxt", progressTxt);
    Find(screen, "Slider", slider);
    Find(screen, "title", boxTtileTxt);
    Find(screen, "box_content", boxContentTxt);
    Find(screen, "btn_name", btnNameTxt);
    Find(screen, "box_btn", boxBtn);
    messageBox = Find(screen, "MessageBox");
    Find(screen, "Background", bg);
    Find(screen, "BackgroundURL", urlBg);
    boxBtn->onClick += EventAction([this] { OnClickMessageBoxBtn(); });
    progressTxt->SetText("正在请求网络");
    // The bar runs from 0 to 1, while SetProgress takes percent and divides by 100.
    slider->SetValue(0);
    FlushBg();
}

WebGLLoaderView::~WebGLLoaderView() { DestorySdkBg(); }

// ---- progress -----------------------------------------------------------------------------------

void WebGLLoaderView::SetProgress(float percent) {
    if (progressTxt) progressTxt->SetText(base::Format("正在加载资源，请稍等【{0:0.0}%】", percent));
    if (slider) slider->SetValue(percent / 100);
}

void WebGLLoaderView::OnLoadProgress(WebGLLoader::LoadStepType step, float progress) {
    // The step's share is replaced, not added to, so repeated reports don't count twice. A budget
    // of 40 at 0.5 gives 20; with the first three steps full the sum is 40, shown as 28 percent.
    // Rounding goes to the nearest whole number, by default with halves to even: 5 at 0.5 gives 2.
    costs[size_t(step)] = int32_t(std::nearbyint(float(Budgets[size_t(step)]) * progress));
    const int32_t sum = std::accumulate(costs.begin(), costs.end(), 0);
    // The old tween must end before a new one starts, or both would write the bar.
    if (sliderTweener) sliderTweener->Kill();
    sliderTweener = nullptr;
    if (sum >= 100) {
        SetProgress(TotalCostPercent * 100);
    } else {
        // Starts from the percent last shown, so a new report doesn't make the bar jump. From 0 to
        // 28, half the time gives a factor of about 0.87, so about 24 percent.
        auto show = [this, from = lastProgress, to = float(sum) * TotalCostPercent](float part) {
            lastProgress =
                from + (to - from) * std::sqrt(1 - (part - 1) * (part - 1));  // slows down on a circle
            SetProgress(lastProgress);
        };
        sliderTweener = engine::Current().tweens.To(0, 1, 2, show);
        // Linear, because the curve is already in the callback above.
        sliderTweener->SetEase(engine::Ease::Linear);
    }
    FlushPanel();
}

// Builds under audit show no progress.
void WebGLLoaderView::FlushPanel() {
    // Looked up on each call until a boolean is found; a missing entry or one of another type
    // leaves isIOSAudit unset and the bar as it is.
    if (auto query = GameRoot::Instance->GetQueryContentTab(); query && !isIOSAudit)
        if (auto audit = std::dynamic_pointer_cast<Json::Analysis::JsonBoolean>(
                query->GetValue({"param_list", "switch_list", "newui_audit_version"})))
            isIOSAudit = audit->Value;
    if (!isIOSAudit) return;
    slider->Owner().SetActive(!*isIOSAudit);
    progressTxt->Owner().SetActive(!*isIOSAudit);
}

// ---- the end ------------------------------------------------------------------------------------

void WebGLLoaderView::OnLoadComplete(bool isSucc, const std::string& reason) {
    // Success changes nothing here, since the rest of the bar belongs to the scripts.
    if (!isSucc) ShowMessageBox(reason);
}

void WebGLLoaderView::ShowMessageBox(const std::string& reason) {
    clickCallback = [] { GameRoot::Instance->Restart(); };
    boxTtileTxt->SetText("提示");
    boxContentTxt->SetText(reason);
    btnNameTxt->SetText("确定");
    messageBox->SetActive(true);
}

void WebGLLoaderView::OnClickMessageBoxBtn() {
    if (clickCallback) clickCallback();
    messageBox->SetActive(false);
}

// ---- the background -----------------------------------------------------------------------------

// Where a channel's build has its own picture; empty when it has none.
static std::string SdkBgPath() {
    static const std::string picture = "AgentAssets/loading_bg.png";
    // The packaged list is asked first, so a build without the picture gets an empty path and
    // keeps the default background.
    const std::string files = EncryptMgr::ReadPackagedText("file_list.txt");
    return files.find(picture) == files.npos ? "" : EncryptMgr::PlainPath(picture);
}

void WebGLLoaderView::FlushBg() {
    std::string path = WebGLChannelAgent::NeedSDK() ? SdkBgPath() : "";
    // Exactly one of the two backgrounds is made active.
    bg->Owner().SetActive(path.empty());
    urlBg->Owner().SetActive(!path.empty());
    if (path.empty()) return;
    urlBg->SetEnabled(false);  // it would be white until its picture is there
    if (path.find("file://") == path.npos) path.insert(0, "file://");
    if (TryLoadSdkBgFromHost(path)) return;
    // The callback holds the default background itself and not the view, which may be gone when
    // the picture arrives.
    RawImageExtensions::LoadUrlImg(urlBg, path, Callback_Texture([defaultBg = bg](const auto&) {
                                       if (defaultBg) defaultBg->Owner().SetActive(false);
                                   }));
}

// From the cache of a mini-game host.
bool WebGLLoaderView::TryLoadSdkBgFromHost(const std::string& path) {
    GameRoot& host = *GameRoot::Instance;
    int32_t size = 0;
    // An entry of size 0 counts as absent, and the caller then loads the picture by URL.
    if (!host.IsExistLzmaDecompressInWxCache(path, size) || size <= 0) return false;
    BufferHandle buffer = WebGLSharedBuffers::Allocate(size, "SdkLoadingImg");
    // The length is set to what was really read, before the content is decoded.
    buffer->length = host.TryLoadBytesInWxCache(path, *buffer);
    sdkBg = engine::CreateAsset<engine::Texture>("SdkLoadingImg");
    if (sdkBg->LoadImage(buffer->Content())) {
        urlBg->SetTexture(sdkBg);
        urlBg->SetEnabled(true);
    }
    return true;
}

void WebGLLoaderView::DestorySdkBg() {
    // The image is switched off before its texture is destroyed, so it doesn't go on drawing with
    // it. sdkBg is emptied as well, so the destructor doesn't destroy the same texture again.
    if (sdkBg && urlBg) urlBg->SetEnabled(false);
    engine::DestroyImmediate(std::exchange(sdkBg, nullptr));
}

}  // namespace QelEngine::WebGL
