// Has the page that hosts a web build record its graphics commands, and reports them frame by frame.
#pragma once

#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

class WebGLFrameDebugProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLFrameDebugProfile;
    static void ReceiveHooks();
    WebGLFrameDebugProfile() : ReportingProfile(Kind) {}

    // What the page does: begins, ends, and puts a mark among the commands.
    void SetFrameDebugAction(void (*startAction)(), void (*stopAction)(), void (*addFrameTagAction)(int32_t));

    void Start() override;
    void Stop(const Callback& callback) override;  // the report follows when the page sends the commands
    void Update() override;

    void OnPipelineMonitorRenderBegin();
    void OnPipelineMonitorRenderEnd();
    void OnCameraRenderBegin(const engine::Ref<engine::Camera>& camera);

    // From the page: "name name …", a command's id being its place; and "id;id,parameter;…".
    void SetFrameDebugGLCmdNames(std::string_view glCmdNames);
    void OnCaptureFrameDebugCmdData(std::string_view frameCmdData);

private:
    enum class FrameTag : int32_t;
    void AddFrameTag(FrameTag tag) const;
    void GiveUp(const std::string& why);

    class Analysis;

    void (*start)() = nullptr;
    void (*stop)() = nullptr;
    void (*addFrameTag)(int32_t) = nullptr;
    std::vector<std::string> cmdNames;
    Waiting waiting;      // for the page
    double giveUpAt = 0;  // seconds on the engine's clock
};

}  // namespace QelEngine::WebGL
