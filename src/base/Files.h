// Files that stay whole whenever the process is killed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

namespace base {

// Written beside and renamed, so others see the old content or the new; makes missing folders. Throws
// std::system_error.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> content);

}  // namespace base
