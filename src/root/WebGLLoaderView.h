// The loading screen while the client starts: its progress bar, its background, and the box that tells a
// failed start.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/SceneObject.h"
#include "engine/Texture.h"
#include "engine/Tween.h"
#include "root/WebGLLoader.h"

class Button;
class RawImage;
class Slider;
class Text;

namespace QelEngine::WebGL {

class WebGLLoaderView {
public:
    // Throws when the screen lacks one of the elements that its name table must have.
    explicit WebGLLoaderView(const engine::Ref<engine::SceneObject>& loadingScreen);
    ~WebGLLoaderView();
    WebGLLoaderView(const WebGLLoaderView&) = delete;

    void OnLoadProgress(WebGLLoader::LoadStepType step, float progress);
    void OnLoadComplete(bool isSucc, const std::string& reason);
    void ShowMessageBox(const std::string& reason);  // its button restarts the client
    void DestorySdkBg();                             // the channel's own background

private:
    void SetProgress(float percent);
    void FlushPanel();
    void FlushBg();
    bool TryLoadSdkBgFromHost(const std::string& path);
    void OnClickMessageBoxBtn();

    engine::Ref<Text> progressTxt, boxTtileTxt, boxContentTxt, btnNameTxt;
    engine::Ref<Slider> slider;
    engine::Ref<Button> boxBtn;
    engine::Ref<engine::SceneObject> messageBox;
    engine::Ref<RawImage> bg, urlBg;  // the default one, and the channel's

    std::array<int32_t, size_t(WebGLLoader::LoadStepType::Max)> costs{};  // of each step's budget
    float lastProgress = 0;                                               // percent shown by the tween
    std::shared_ptr<engine::Tween> sliderTweener;
    std::optional<bool> isIOSAudit;  // unset until the query has answered
    std::function<void()> clickCallback;
    engine::Ref<engine::Texture> sdkBg;
};

}  // namespace QelEngine::WebGL
