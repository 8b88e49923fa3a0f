// File names that came from outside.
#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace base {

// The file `relative` names below `root`; nothing for an empty or absolute name and for any that steps up.
std::optional<std::filesystem::path> ResolveInside(const std::filesystem::path& root,
                                                   std::string_view relative);

}  // namespace base
