/*
 * Receives sums of graphics commands from the page, turns them into values per frame and writes
 * them out as graphs. RecordInfo needs two texts to know how many frames a sum covers; after the
 * first, a valid text from a later frame becomes an entry of the list, and its scene and UI counts
 * go on to the hooks. Stop and GenerateReport average that list and build the same four files from
 * it, the latter adding a section to the common report.
 */
#include "diagnostics/profiles/WebGLGLRenderInfoProfile.h"

#include "base/Parse.h"

namespace QelEngine::WebGL {

static constexpr int64_t Mebibyte = 1048576;

void WebGLGLRenderInfoProfile::ReceiveHooks() {
    Receive<&WebGLGLRenderInfoProfile::RecordInfo>(GLRenderInfoHooks::RecordInfo);
}

void WebGLGLRenderInfoProfile::SetProfileGLRenderInfoAction(void (*openProfileAction)(),
                                                            void (*stopProfileAction)()) {
    open = openProfileAction;
    stop = stopProfileAction;
    // The functions may be handed over after Start has run; the page's measuring then has to be
    // opened here.
    if (IsOpen() && open) open();
}

void WebGLGLRenderInfoProfile::Start() {
    GraphProfile::Start();
    // After a restart the first text covers an unknown number of frames, so it only sets the
    // starting point.
    lastFrameCount = 0;
    if (open) open();
}

// Nothing unless the text is what the page should send.
std::optional<WebGLGLRenderInfoProfile::RenderInfo> WebGLGLRenderInfoProfile::Read(std::string_view text,
                                                                                   int32_t frames) {
    RenderInfo info{.time = CurrentSecond()};
    const auto pieces = base::Split(text, '|');
    // There are 17 numbers: two upload sizes, then three measures for each of five shader types.
    // Triangles of the scene, for one, stand at 2 + 1 * 3 + 1 = 6.
    if (pieces.size() != info.values.size()) return {};
    for (size_t i = 0; i < pieces.size(); ++i) {
        const auto number = base::ToInteger<int64_t>(pieces[i]);
        // Nobody draws a tebibyte between two texts, and sums must not overflow.
        if (!number || *number / Mebibyte > Mebibyte || *number / Mebibyte < -Mebibyte) return {};
        // The upload sizes stay sums, while the other values become whole numbers per frame: 630
        // draw calls over 60 frames give 10.
        info.values[i] = i < 2 ? *number : *number / frames;
    }
    return info;
}

void WebGLGLRenderInfoProfile::RecordInfo(std::string_view inforStr) {
    const int32_t frame = QELTime::GetFrameCount();
    // A second text within one frame would leave 0 frames to divide by.
    if (lastFrameCount != 0 && frame <= lastFrameCount) return;
    // The frame is noted before the text is checked, so after a malformed text the next one is
    // still divided by its own frames only.
    const int32_t last = std::exchange(lastFrameCount, frame);
    if (last == 0) return;
    const auto info = Read(inforStr, frame - last);
    if (!info) return;
    renderInfoList.push_back(*info);
    auto of = [&](Measure measure, GLShaderType shader) {
        return base::TruncToInt(double(info->Count(measure, shader)));
    };
    SceneHooks::RecordGLRenderInfo(of(DrawCalls, GLShaderType::Scene), of(Triangles, GLShaderType::Scene));
    UIHooks::RecordGLRenderInfo(of(DrawCalls, GLShaderType::UI));
}

// ---- the report ---------------------------------------------------------------------------------

struct WebGLGLRenderInfoProfile::Graph {
    // Graphs is indexed by Measure, so its rows must keep that order. The summary goes behind the
    // first row of the file, the section into the text of the report.
    const char *suffix, *columns, *summary, *section;
};

// A row for each measure.
const WebGLGLRenderInfoProfile::Graph WebGLGLRenderInfoProfile::Graphs[] = {
    {"dc_graph.csv", "all,scene,role,effect,ui,Event\n",
     "Show{{avgDC all:{0} scene:{1} role:{2} effect:{3} ui:{4}}}",
     "平均DC:{0}, 场景:{1}, 角色:{2}, 特效:{3}, UI:{4}\n"},
    {"triangle_graph.csv", "all(k),scene(k),role(k),effect(k),ui(k),Event\n",
     "Show{{avgTriangle all:{0}k scene:{1}k role:{2}k effect:{3}k ui:{4}k}}",
     "平均面数:{0}k, 场景:{1}k, 角色:{2}k, 特效:{3}k, UI:{4}k\n"},
    {"glcmd_graph.csv", "all,scene,role,effect,ui,Event\n",
     "Show{{avgGLCmd all:{0} scene:{1} role:{2} effect:{3} ui:{4}}}",
     "平均GLCmd:{0}, 场景:{1}, 角色:{2}, 特效:{3}, UI:{4}\n"},
};

// Triangles are told in thousands.
std::string WebGLGLRenderInfoProfile::FormatCounts(const char* pattern, const RenderInfo& info,
                                                   Measure measure) {
    auto of = [&](GLShaderType shader) {
        return info.Count(measure, shader) / (measure == Triangles ? 1000 : 1);
    };
    // The slot of Other holds the values of all shaders together and so fills the column "all".
    return base::Format(pattern, of(GLShaderType::Other), of(GLShaderType::Scene), of(GLShaderType::Role),
                        of(GLShaderType::Effect), of(GLShaderType::UI));
}

WebGLGLRenderInfoProfile::RenderInfo WebGLGLRenderInfoProfile::Averages() const {
    RenderInfo average;
    // An empty list gives zeros and avoids dividing by 0.
    if (renderInfoList.empty()) return average;
    for (size_t i = 0; i < average.values.size(); ++i) {
        // Read keeps values near 2^40 at most, so the sum fits into 64 bits for about eight
        // million entries.
        for (const RenderInfo& info : renderInfoList) average.values[i] += info.values[i];
        average.values[i] /= int64_t(renderInfoList.size());
    }
    return average;
}

// The first row tells the averages, too.
template <class WriteRow>
std::string WebGLGLRenderInfoProfile::WriteGraph(std::string text, const std::string& summary,
                                                 WriteRow writeRow) const {
    for (const RenderInfo& info : renderInfoList) {
        text += writeRow(info);
        events.AppendTo(text, info.time);
        if (&info == &renderInfoList.front()) text += summary;
        text += '\n';
    }
    return text;
}

std::vector<ReportFile> WebGLGLRenderInfoProfile::WriteGraphs(const RenderInfo& average) const {
    // The rows use only the first four of these five values; the summary uses all.
    auto overview = [](const char* pattern, const RenderInfo& info) {
        return base::Format(pattern, info.values[0] / Mebibyte, info.values[1] / Mebibyte,
                            info.Count(DrawCalls, GLShaderType::Other),
                            info.Count(Triangles, GLShaderType::Other) / 1000,
                            info.Count(Commands, GLShaderType::Other));
    };
    std::vector<ReportFile> files;
    auto add = [&](const char* suffix, const char* columns, const std::string& summary, auto writeRow) {
        files.push_back({suffix, WriteGraph(columns, summary, writeRow), "application/txt"});
    };
    add("glrenderinfo_graph.csv", "glBufferDataSize(m),glBufferSubDataSize(m),dc,triangle(k),Event\n",
        overview("Show{{avgBD:{0}m avgSBD:{1}m avgDC:{2} avgTri:{3}k glCmd:{4}}}", average),
        [&](const RenderInfo& info) { return overview("{0},{1},{2},{3},", info); });
    for (const Measure measure : {DrawCalls, Triangles, Commands}) {
        const Graph& graph = Graphs[measure];
        add(graph.suffix, graph.columns, FormatCounts(graph.summary, average, measure),
            [&](const RenderInfo& info) { return FormatCounts("{0},{1},{2},{3},{4},", info, measure); });
    }
    return files;
}

void WebGLGLRenderInfoProfile::Stop(const Callback& callback) {
    Collect(false);
    if (stop) stop();
    Upload(WriteGraphs(Averages()), callback);
}

void WebGLGLRenderInfoProfile::GenerateReport(const std::shared_ptr<std::string>& to,
                                              const Callback& callBack) {
    const RenderInfo average = Averages();
    std::string section =
        "\n【GLRenderInfo】\n" + base::Format("平均每秒显存分配: {0}M,  平均每秒显存数据更新: {1}M\n",
                                              average.values[0] / Mebibyte, average.values[1] / Mebibyte);
    for (const Measure measure : {DrawCalls, Triangles, Commands})
        section += FormatCounts(Graphs[measure].section, average, measure);
    // The section is built beforehand and added when the upload is answered, even if it failed. It
    // has to be in the report before callBack runs, which lets the next profile begin.
    Upload(WriteGraphs(average), [=](bool succ, const std::string& info) {
        *to += section;
        callBack(succ, info);
    });
}

}  // namespace QelEngine::WebGL
