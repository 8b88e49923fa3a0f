/*
 * Turns a graphics trace into an indented report. Sort splits each trace line into a buffer name
 * and an action, drops what isn't worth showing, and files the rest under the latest camera and a
 * group for the buffer. Add merges equal lines and counts draws, and DescribeFrame prints the
 * result in the order of the trace.
 */
#include "app/FrameTrace.h"

#include <algorithm>
#include <string_view>

#include "base/Format.h"

namespace app {

namespace {

struct Line {
    std::string text;
    int count = 0;
};
struct Group {  // what one buffer, or one walk over the renderers, did
    std::string name;
    std::vector<Line> lines;
    int draws = 0;
};
struct Camera {
    std::string name;
    std::vector<Group> groups;
};

}  // namespace

static bool IsOfRenderers(std::string_view buffer) { return buffer == "draw" || buffer == "shadow"; }

static bool IsDraw(std::string_view buffer, std::string_view what) {
    return IsOfRenderers(buffer) || what.starts_with("blit ") || what.starts_with("mesh ");
}
static bool IsShown(std::string_view buffer, std::string_view what) {
    return IsDraw(buffer, what) || what.starts_with("target ") || what.starts_with("clear ") ||
           what.starts_with("viewport ") || what.starts_with("compute ");
}

// Without what most targets do: keep what was there, and what is drawn.
static std::string Shorten(const std::string& text) { return base::ReplaceAll(text, " (load, store)"); }

// Equal lines needn't be neighbours: a, b, a becomes a x 2, then b. A new line starts at 0 and is
// raised to 1 at the end.
static void Add(Group& group, const std::string& what, bool isDraw) {
    group.draws += isDraw;
    auto same = std::find_if(group.lines.begin(), group.lines.end(),
                             [&](const Line& line) { return line.text == what; });
    if (same == group.lines.end()) same = group.lines.insert(same, {what});
    ++same->count;
}

static std::vector<Camera> Sort(const std::vector<std::string>& trace) {
    // Takes what comes before the first camera line, so `cameras.back()` is valid from the start;
    // it is taken out again if it stayed empty.
    std::vector<Camera> cameras{{"before the cameras", {}}};
    for (const std::string& line : trace) {
        const size_t colon = line.find(": ");
        // "camera: Main" gives the buffer "camera" and the action "Main". Both are views into the
        // trace line, hence the copies wherever something is kept.
        const std::string_view all = line, buffer = all.substr(0, colon), what = all.substr(colon + 2);
        if (buffer == "camera") {
            cameras.push_back({"camera " + std::string(what), {}});
            continue;
        }
        if (!IsShown(buffer, what)) continue;
        auto& groups = cameras.back().groups;
        // Only the last group is compared, so a buffer that comes back after another gets a new
        // group.
        if (groups.empty() || groups.back().name != buffer) groups.push_back({std::string(buffer), {}});
        Add(groups.back(), Shorten(std::string(what)), IsDraw(buffer, what));
    }
    if (cameras.front().groups.empty()) cameras.erase(cameras.begin());
    return cameras;
}

static std::string Draws(int count) { return base::Format(count == 1 ? "{0} draw" : "{0} draws", count); }

std::string DescribeFrame(const std::vector<std::string>& trace) {
    std::string text;
    for (const Camera& camera : Sort(trace)) {
        int draws = 0;
        for (const Group& group : camera.groups) draws += group.draws;
        text += base::Format("{0}: {1}\n", camera.name, Draws(draws));
        for (const Group& group : camera.groups) {
            text += "  " + group.name + (group.draws ? ": " + Draws(group.draws) : "") + "\n";
            for (const Line& line : group.lines)
                text +=
                    "    " + line.text + (line.count > 1 ? base::Format(" x {0}", line.count) : "") + "\n";
        }
    }
    return text;
}

}  // namespace app
