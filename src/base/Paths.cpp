/*
 * Joins a name to a root folder, judging it by its text alone, so the result need not exist.
 */
#include "base/Paths.h"

namespace base {

std::optional<std::filesystem::path> ResolveInside(const std::filesystem::path& root,
                                                   std::string_view relative) {
    if (relative.empty() || relative.find('\0') != relative.npos) return std::nullopt;
    const std::filesystem::path name(relative);
    if (name.is_absolute()) return std::nullopt;
    // Whole components count: "a..b" passes, "a/../b" doesn't.
    for (const auto& part : name)
        if (part == "..") return std::nullopt;
    return root / name;
}

}  // namespace base
