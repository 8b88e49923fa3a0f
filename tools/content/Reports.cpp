#include "content/Reports.h"

#include <system_error>

#include "base/Files.h"
#include "base/Paths.h"

namespace content {

// What stands between the two, the second of which is looked for behind the first.
static std::optional<std::string_view> Between(std::string_view text, std::string_view before,
                                               std::string_view after) {
    const size_t found = text.find(before);
    if (found == text.npos) return std::nullopt;
    text.remove_prefix(found + before.size());
    const size_t end = text.find(after);
    return end == text.npos ? std::nullopt : std::optional(text.substr(0, end));
}

std::optional<std::filesystem::path> Reports::PathOf(std::string_view name) const {
    if (name == "." || name.find_first_of("/\\") != name.npos) return std::nullopt;
    return base::ResolveInside(folder, name);
}

// Each graph of a client's memory begins where its last one ended: the earlier ones get numbers.
void Reports::KeepEarlier(const std::string& name) const {
    constexpr std::string_view Ending = "_mem_graph.csv";
    const auto earlier = name.ends_with(Ending) ? Find(name) : std::nullopt;
    if (!earlier) return;
    const std::string stem = name.substr(0, name.rfind('.'));
    int number = 1;
    while (Find(stem + std::to_string(number) + ".csv")) ++number;
    base::WriteFile(*PathOf(stem + std::to_string(number) + ".csv"), *earlier);
}

// A report is a form of one file.
bool Reports::Keep(const HttpCall& call) const {
    const auto type = call.headers.find("content-type");
    if (type == call.headers.end() || !type->second.starts_with("multipart/form-data")) return false;
    const size_t boundary = type->second.find("boundary=");
    if (boundary == std::string::npos) return false;
    const std::string delimiter =
        "\r\n--" + type->second.substr(boundary + std::string_view("boundary=").size());

    const auto head = Between(call.body, "\r\n", "\r\n\r\n");
    const auto name = head ? Between(*head, "filename=\"", "\"") : std::nullopt;
    const auto content = Between(call.body, "\r\n\r\n", delimiter);
    const auto path = name ? PathOf(*name) : std::nullopt;
    if (!path || !content) return false;
    try {
        KeepEarlier(std::string(*name));
        base::WriteFile(*path, *content);
        return true;
    } catch (const std::system_error&) {
        return false;  // such as a name that is too long
    }
}

std::optional<std::string> Reports::Find(std::string_view name) const {
    const auto path = PathOf(name);
    return path ? base::ReadFile(*path) : std::nullopt;
}

}  // namespace content
