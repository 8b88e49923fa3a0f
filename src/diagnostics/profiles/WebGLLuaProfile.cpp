/*
 * Drives the scripts' profiler through the functions in lua and uploads what it returns. A button,
 * the automatic start or the check in Update starts and stops a measurement; the text then goes
 * through Report, which queues an upload that depends on the kind of measurement. A summary is
 * also merged into a table of all devices once its own upload has succeeded. running tells what is
 * being measured now, while profileType keeps the last kind started, even after it has stopped.
 */
#include "diagnostics/profiles/WebGLLuaProfile.h"

#include "base/Format.h"
#include "core/QELTime.h"

namespace QelEngine::WebGL {

using Type = LuaProfileType;

// Only one kind can start by itself, so memory wins over CPU and CPU over the summary: with isCpu
// and isMem both set, Memory starts. CreateView reads the choice, so it has to be made before
// that.
void WebGLLuaProfile::SetIsAutoLuaProfile(bool isCpu, bool isSummary, bool isMem) {
    autoStart = isMem       ? std::optional(Type::Memory)
                : isCpu     ? std::optional(Type::CPU)
                : isSummary ? std::optional(Type::Summary)
                            : std::nullopt;
}

// ---- the buttons --------------------------------------------------------------------------------

struct LuaButton {
    LuaProfileType type;
    const char *startLabel, *stopLabel;
};
// The order here is the order in which CreateView adds the buttons, and ShowLabel uses the same
// index to relabel them.
static constexpr LuaButton Buttons[] = {{Type::CPU, "开始Cpu", "结束Cpu"},
                                        {Type::Memory, "开始Mem", "结束Mem"},
                                        {Type::Summary, "开始监测", "结束监测"}};

void WebGLLuaProfile::CreateView() {
    for (const LuaButton& button : Buttons)
        AddButton(button.startLabel, [this, type = button.type] { OnClick(type); });
    if (autoStart) OnClick(*autoStart);
}

void WebGLLuaProfile::ShowLabel(Type type) {
    for (size_t i = 0; i < std::size(Buttons); ++i)
        if (Buttons[i].type == type)
            SetButtonLabel(i, running == type ? Buttons[i].stopLabel : Buttons[i].startLabel);
}

// Only one of them runs at a time.
void WebGLLuaProfile::OnClick(Type type) {
    // running is emptied first so that ShowLabel gives the old button its start label again.
    // Pressing CPU during CPU just stops it; pressing Memory during CPU reports the CPU trace and
    // then starts Memory.
    const auto before = std::exchange(running, std::nullopt);
    if (before) {
        ShowLabel(*before);
        StopAndReport();
        if (before == type) return;
    }
    // profileType may change only after StopAndReport, because Report reads it to know what kind
    // of text it was given.
    running = profileType = type;
    lua.start(int32_t(type));
    ShowLabel(type);
}

void WebGLLuaProfile::StopAndReport() {
    const std::string content = lua.stop();
    ShowOnConsole("正在上传，请稍候...");
    Report(content, [this](bool succ, const std::string& info) {
        ShowOnConsole(succ ? "上传成功" : base::Format("上传失败，原因：{0}", info));
    });
}

void WebGLLuaProfile::Update() {
    const float now = QELTime::GetFrameTime();
    if (!IsOpen() || !running || now <= nextCheckAutoReportTime) return;
    // The scripts are asked at most once a second whether the measurement is complete.
    nextCheckAutoReportTime = now + 1;
    if (!lua.isNeedComplete()) return;
    StopAndReport();
    // The same kind starts again at once; running stays set throughout, so the button keeps its
    // stop label.
    lua.start(int32_t(profileType));
}

void WebGLLuaProfile::OnEnterGameScene() {
    if (running != Type::Summary) return;
    // The text that stop returns is dropped, so the summary covers only the time from here on.
    lua.stop();
    lua.start(int32_t(profileType));
}

// ---- reports ------------------------------------------------------------------------------------

// A function in the table of all devices.
struct WebGLLuaProfile::LuaRecordItem {
    // Tag, name and the five figures; reportTimes is an eighth field that may be absent.
    static constexpr size_t FewestFields = 7;

    static LuaRecordItem Read(const std::vector<std::string_view>& fields) {
        LuaRecordItem item{std::string(fields[0]), std::string(fields[1])};
        // Figures begin at field 2, after tag and name. One that cannot be read as an integer
        // counts as 0.
        for (size_t i = 0; i < item.figures.size(); ++i)
            item.figures[i] = base::ToInteger<int32_t>(fields[i + 2]).value_or(0);
        if (fields.size() > 7) item.reportTimes = base::ToInteger<int32_t>(fields[7]).value_or(0);
        return item;
    }
    std::string Write() const {
        std::string line = base::Format("{0},{1}", tag, name);
        for (const int32_t figure : figures) line += base::Format(",{0}", figure);
        return line + base::Format(",{0}", reportTimes);
    }
    std::string Key() const { return base::Format("{0},{1}", tag, name); }
    const std::string& Name() const { return name; }
    const std::string& Mark() const { return tag; }
    void Add(const LuaRecordItem& newer) {
        // Each figure keeps its own maximum, so one line can combine several reports: a stored 12
        // against a newer 9 stays 12, while reportTimes goes from 3 to 4.
        for (size_t i = 0; i < figures.size(); ++i) figures[i] = std::max(figures[i], newer.figures[i]);
        ++reportTimes;
    }

    std::string tag, name;
    std::array<int32_t, 5> figures{};  // costTime, totalCostTime, costMem, totalCostMem, totalCount
    int32_t reportTimes = 0;
};

static constexpr AllDeviceTable AllDevices{
    "alldevice_lua",
    "tag, name, costTime(ms), totalCostTime(ms), costMem, totalCostMem(ms), totalCount, reportTimes",
    "ignoreFunction"};

void WebGLLuaProfile::Report(const std::string& content, const Callback& callBack) {
    // The kind and the text are copied into the task, so a button pressed later cannot change how
    // this report is uploaded.
    turns.Add(
        shared_from_this(),
        [this, type = profileType, content](const Callback& done) { UploadReport(type, content, done); },
        callBack);
}

void WebGLLuaProfile::UploadReport(Type type, const std::string& content, const Callback& callBack) {
    switch (type) {
        case Type::CPU:
            return Upload({{base::Format("luacpu{0}.json", fileCount++), content, "application/json"}},
                          callBack);
        case Type::Memory:
            return Upload({{"luamem.csv",
                            "tag, name, costMem(kb), totalCostmem(kb), selfCostMem(kb), "
                            "selfTotalCostmem(kb), totalCount\n" +
                                content + "\n"}},
                          callBack);
        case Type::Summary:
            return UploadSummary(content, callBack);
    }
}

void WebGLLuaProfile::UploadSummary(const std::string& content, const Callback& callBack) {
    const auto lines = base::Split(content, '\n');
    summaryCount = int32_t(lines.size());
    std::vector<LuaRecordItem> fresh;
    for (const std::string_view line : lines) {
        const auto fields = base::Split(line, ',');
        // Shorter lines are skipped because Read takes fields 0 to 6 without checking. They still
        // count in summaryCount.
        if (fields.size() < LuaRecordItem::FewestFields) continue;
        fresh.push_back(LuaRecordItem::Read(fields));
        // Each function read here starts with one report, its own.
        fresh.back().reportTimes = 1;
    }
    Upload({{"luasummary.csv",
             "tag, name, costTime(ms), totalCostTime(ms), costMem(kb), totalCostMem(kb), totalCount\n" +
                 content + "\n"}},
           [callBack, fresh = std::move(fresh)](bool succ, const std::string& info) {
               // Without the summary's own upload the shared table stays untouched; otherwise the
               // caller gets its answer from the table's update.
               if (!succ) return callBack(false, info);
               AllDevices.Update([fresh](AllDeviceLines& lines) { MergeRecords(lines, fresh); }, callBack);
           });
}

void WebGLLuaProfile::GenerateReport(const std::shared_ptr<std::string>& to, const Callback& callBack) {
    if (!running) return callBack(true, "");
    // getInfo is used instead of stop, so the measurement goes on. The text is added in the
    // callback because summaryCount is set only while the summary is uploaded.
    Report(lua.getInfo(), [this, to, callBack](bool succ, const std::string& info) {
        *to += "\n【LuaSummaryProfile】\n";
        if (profileType == Type::Summary) *to += base::Format("热点函数个数：{0}, \n", summaryCount);
        callBack(succ, info);
    });
}

}  // namespace QelEngine::WebGL
