// What the page that hosts a web build measures of its graphics commands, as graphs over time.
#pragma once

#include <array>
#include <optional>

#include "diagnostics/profiles/GraphProfile.h"

namespace QelEngine::WebGL {

enum class GLShaderType : int32_t { Other, Scene, Role, Effect, UI, MaxCount };

class WebGLGLRenderInfoProfile final : public GraphProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLGLRenderInfoProfile;
    static void ReceiveHooks();
    WebGLGLRenderInfoProfile() : GraphProfile(Kind) {}

    // Have the page begin and end its measuring.
    void SetProfileGLRenderInfoAction(void (*openProfileAction)(), void (*stopProfileAction)());

    void Start() override;
    void Stop(const Callback& callback) override;
    void GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) override;

    void RecordInfo(std::string_view inforStr);  // 17 sums since the last ones: "number|number|…"

private:
    enum Measure { DrawCalls, Triangles, Commands, Measures };
    // As the page sends them: bytes uploaded as buffers and into buffers, then the measures of a frame, of
    // all shaders and of each GLShaderType after the first.
    struct RenderInfo {
        int64_t Count(Measure measure, GLShaderType shader) const {
            return values[2 + size_t(shader) * Measures + measure];
        }
        std::array<int64_t, 17> values{};
        int32_t time = 0;
    };
    struct Graph;
    static const Graph Graphs[Measures];

    static std::optional<RenderInfo> Read(std::string_view text, int32_t frames);
    static std::string FormatCounts(const char* pattern, const RenderInfo& info, Measure measure);
    RenderInfo Averages() const;
    template <class WriteRow>
    std::string WriteGraph(std::string columns, const std::string& summary, WriteRow writeRow) const;
    std::vector<ReportFile> WriteGraphs(const RenderInfo& average) const;

    void (*open)() = nullptr;
    void (*stop)() = nullptr;
    std::vector<RenderInfo> renderInfoList;
    int32_t lastFrameCount = 0;  // at the last text of the page; 0: the next one is the first
};

}  // namespace QelEngine::WebGL
