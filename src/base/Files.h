// Whole files at once; written ones stay whole whenever the process is killed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>

namespace base {

// Nothing for what is missing, can't be read or is no file.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Written beside and renamed, so others see the old content or the new; makes missing folders. Throws
// std::system_error.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> content);

}  // namespace base
