// A bench for power and load: hides parts of the picture, loads the device, and times how far the battery
// drops.
#pragma once

#include "diagnostics/profiles/SubViewProfile.h"

namespace QelEngine::WebGL {

class WebGLPowerProfile final : public SubViewProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLPowerProfile;
    WebGLPowerProfile() : SubViewProfile(Kind) {}

    void Update() override;

private:
    using Self = WebGLPowerProfile;

    enum ButtonId : size_t {
        Scene,
        Effect,
        Role,
        UI,
        PixelRatio,
        CameraScale,
        OverrideMaterial,
        OverdrawMaterial,
        LuaGC,
        Download,
        Load,
        Testing,
        ButtonCount
    };
    // A click flips a switch; the other buttons have an action.
    struct ButtonRow {
        const char *label, *flippedLabel = nullptr;
        void (*flip)(Self&, bool isFlipped) = nullptr;
        void (Self::*click)() = nullptr;
    };
    static const ButtonRow Buttons[ButtonCount];

    // Up and down between 0.1 and 1.
    struct Stepper {
        void Step(float by);
        float value = 1;
        int32_t direction = -1;
    };

    enum class TestingState { None, Testing, Uploading, UploadFail };
    struct Moment {
        float time = 0;
        std::string clock;
        int64_t power = 0;
    };
    struct RecordItem {
        Moment start, end;
        std::string desc;
    };
    struct DownloadTest;

    void CreateView() override;
    void OnClick(ButtonId button);
    void OnClickPixelRationBtn();
    void OnClickCameraScaleBtn();
    void OnClickTestingBtn();
    void SwitchDownload(bool isDownloading);

    void AskBattery(std::function<void(int32_t level)> then);
    void StopAndReport();
    void Report();
    std::string Describe() const;
    std::string WriteRecords() const;

    bool isFlipped[ButtonCount]{};
    float defaultPixelRatio = 0;
    Stepper pixelRatioScale, cameraScale;
    std::shared_ptr<DownloadTest> downloads;  // while it runs
    TestingState testingState = TestingState::None;
    std::vector<RecordItem> recordList;
};

}  // namespace QelEngine::WebGL
