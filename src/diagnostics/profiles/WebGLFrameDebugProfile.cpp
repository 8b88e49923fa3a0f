/*
 * Lets the page record graphics commands, puts marks among them while rendering, and turns the
 * recorded list into a text with counts for each frame. Start and Stop call the page's functions;
 * the commands come back later through OnCaptureFrameDebugCmdData, which runs them through an
 * Analysis and uploads the result. Until then the callbacks of Stop wait in a list, and Update
 * answers them with a failure when the page takes too long. Marks and commands arrive in one list
 * as numbers, so their order decides which frame a command is counted in.
 */
#include "diagnostics/profiles/WebGLFrameDebugProfile.h"

#include "base/Format.h"
#include "base/Parse.h"
#include "diagnostics/profiles/WebGLGLRenderInfoProfile.h"
#include "engine/Engine.h"
#include "platform/JsToGame.h"
#include "render/Cameras.h"

namespace QelEngine::WebGL {

// Add looks for marks before it looks up a command name, so these numbers must stay above the ids
// of the commands, which are places in the list of names and start at 0.
enum class WebGLFrameDebugProfile::FrameTag : int32_t {
    MonitorRenderBegin = 1000,
    MainCamera,
    UICamera,
    UISceneCamera,
    DefaultCamera,
    MonitorRenderEnd,
    FrameStart = 10000
};

static constexpr double PageTimeout = 120;

void WebGLFrameDebugProfile::ReceiveHooks() {
    using Self = WebGLFrameDebugProfile;
    using Hooks = FrameDebugHooks;
    Receive<&Self::OnPipelineMonitorRenderBegin>(Hooks::OnPipelineMonitorRenderBegin);
    Receive<&Self::OnPipelineMonitorRenderEnd>(Hooks::OnPipelineMonitorRenderEnd);
    Receive<&Self::OnCameraRenderBegin>(Hooks::OnCameraRenderBegin);
    Receive<&Self::SetFrameDebugGLCmdNames>(Hooks::SetFrameDebugGLCmdNames);
    Receive<&Self::OnCaptureFrameDebugCmdData>(Hooks::OnCaptureFrameDebugCmdData);
}

void WebGLFrameDebugProfile::SetFrameDebugAction(void (*startAction)(), void (*stopAction)(),
                                                 void (*addFrameTagAction)(int32_t)) {
    start = startAction;
    stop = stopAction;
    addFrameTag = addFrameTagAction;
}

// ---- marks --------------------------------------------------------------------------------------

void WebGLFrameDebugProfile::AddFrameTag(FrameTag tag) const {
    // Until SetFrameDebugAction has supplied the function, marks are dropped.
    if (addFrameTag) addFrameTag(int32_t(tag));
}

void WebGLFrameDebugProfile::OnPipelineMonitorRenderBegin() { AddFrameTag(FrameTag::MonitorRenderBegin); }
void WebGLFrameDebugProfile::OnPipelineMonitorRenderEnd() { AddFrameTag(FrameTag::MonitorRenderEnd); }

void WebGLFrameDebugProfile::OnCameraRenderBegin(const engine::Ref<engine::Camera>& camera) {
    if (!camera) return;
    switch (Cameras::GetCameraTag(camera)) {
        case CameraTag::MainCamera:
            return AddFrameTag(FrameTag::MainCamera);
        case CameraTag::UICamera:
            return AddFrameTag(FrameTag::UICamera);
        case CameraTag::UISceneCamera:
            return AddFrameTag(FrameTag::UISceneCamera);
        default:
            return AddFrameTag(FrameTag::DefaultCamera);
    }
}

// ---- from start to answer -----------------------------------------------------------------------

void WebGLFrameDebugProfile::Start() {
    ReportingProfile::Start();
    if (start) start();
}

void WebGLFrameDebugProfile::Stop(const Callback& callback) {
    Collect(false);
    // The callback has to be in the list before stop() runs, because the page's answer takes
    // whatever is waiting at that moment.
    waiting.push_back(callback);
    // A further Stop moves the limit for all who wait: called at 50 and again at 80 seconds, it
    // lies at 200.
    giveUpAt = engine::Current().time.clock() + PageTimeout;
    if (stop) stop();
    if (!JsToGame::InstanceExisted()) GiveUp("没有宿主网页");
}

void WebGLFrameDebugProfile::Update() {
    if (IsOpen()) AddFrameTag(FrameTag::FrameStart);
    // Checked whether the profile is open or not, since waiting begins only after Stop has ended
    // the collecting.
    if (!waiting.empty() && engine::Current().time.clock() >= giveUpAt) GiveUp("宿主网页没有回应");
}

void WebGLFrameDebugProfile::GiveUp(const std::string& why) {
    // The list is emptied before anyone is answered, so a callback that calls Stop again enters a
    // new list.
    AnswerAll(std::exchange(waiting, {}), false, why);
}

void WebGLFrameDebugProfile::SetFrameDebugGLCmdNames(std::string_view glCmdNames) {
    const auto names = base::Split(glCmdNames, ' ');
    cmdNames.assign(names.begin(), names.end());
}

// ---- the report ---------------------------------------------------------------------------------

class WebGLFrameDebugProfile::Analysis {
public:
    explicit Analysis(const std::vector<std::string>& names) : cmdNames(names) {}

    void Add(int32_t id, std::string_view parameter) {
        switch (FrameTag(id)) {
            case FrameTag::MonitorRenderBegin:
                return BeginFrame();
            case FrameTag::MainCamera:
                return AddLine("【MainCamera】");
            case FrameTag::UICamera:
                return AddLine("【UICamera】");
            case FrameTag::UISceneCamera:
                return AddLine("【UISceneCamera】");
            case FrameTag::DefaultCamera:
                return AddLine("【DefautlCamera】");
            case FrameTag::MonitorRenderEnd:
                return EndFrame();
            default:
                return AddCommand(id, parameter);
        }
    }
    std::string Text() const { return summary + "\n\n" + detail; }

private:
    static constexpr const char* ShaderNames[] = {"Shader/Unknown", "Shader/Scene", "Shader/Role",
                                                  "Shader/Effect", "Shader/UI"};
    static constexpr int32_t Shaders = int32_t(GLShaderType::MaxCount);
    static_assert(std::size(ShaderNames) == Shaders);

    bool IsKnownShader() const { return shader >= 0 && shader < Shaders; }
    void AddLine(std::string_view line) { (detail += line) += '\n'; }

    void BeginFrame() {
        AddLine(base::Format("########第{0}帧开始######## ", frame));
        work = {};
        commands = 0;
    }
    void EndFrame() {
        AddLine(base::Format("########第{0}帧结束########  \n\n", frame));
        summary += base::Format("第{0}帧, 指令总数:{1}\n", frame, commands);
        for (size_t i = 0; i < work.size(); ++i)
            summary += base::Format("{0}:{1}     ", ShaderNames[i], work[i]);
        summary += "\n\n";
        ++frame;
    }
    void AddCommand(int32_t id, std::string_view parameter) {
        const bool isNamed = id >= 0 && size_t(id) < cmdNames.size();
        const std::string_view name = isNamed ? std::string_view(cmdNames[size_t(id)]) : "UnknowCmdName";
        const bool isUse = name == "_glUseProgram", isDraw = name == "_glDrawElements";
        // A parameter that is no number leaves the last shader in force.
        if (isUse) shader = base::ToInteger<int32_t>(parameter).value_or(shader);
        ++commands;
        ++commandsSinceDraw;
        // A number beyond the known shaders is written as Shader/Unknown. Before the first use
        // there is no shader, and the bare name is written.
        if ((isUse || isDraw) && shader >= 0)
            AddLine(base::Format("{0} {1}", name, ShaderNames[IsKnownShader() ? shader : 0]));
        else
            AddLine(name);
        if (!isDraw) return;
        // The draw itself counts, too: right after an earlier draw, the use of shader 3, one other
        // command and a draw add 3 to Shader/Effect. With a shader out of range the commands are
        // left out of this split but stay in the frame's total.
        if (IsKnownShader()) work[size_t(shader)] += commandsSinceDraw;
        commandsSinceDraw = 0;
    }

    const std::vector<std::string>& cmdNames;
    std::string summary = "【FrameDebug汇总分析】\n", detail;
    int32_t frame = 1, commands = 0;
    std::array<int32_t, Shaders> work{};  // commands of this frame that led to draws, by shader
    // These two go on from frame to frame.
    int32_t commandsSinceDraw = 0, shader = -1;
};

void WebGLFrameDebugProfile::OnCaptureFrameDebugCmdData(std::string_view frameCmdData) {
    Analysis analysis(cmdNames);
    for (const std::string_view entry : base::Split(frameCmdData, ';')) {
        const auto parts = base::Split(entry, ',');
        if (parts[0].empty()) continue;
        // An unreadable id becomes -1, which is still listed and counted, as UnknowCmdName.
        analysis.Add(base::ToInteger<int32_t>(parts[0]).value_or(-1),
                     parts.size() == 2 ? parts[1] : std::string_view());
    }
    // Taken before the upload, so a Stop during it waits for its own commands. After a timeout the
    // list may be empty: the text is uploaded, but nobody is answered.
    auto done = [asked = std::exchange(waiting, {})](bool succ, const std::string& info) {
        AnswerAll(asked, succ, info);
    };
    Upload({{"framedebug.txt", analysis.Text(), "application/txt"}}, done);
}

}  // namespace QelEngine::WebGL
