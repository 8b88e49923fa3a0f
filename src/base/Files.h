// Whole files at once; written ones stay whole whenever the process is killed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace base {

// Nothing for what is missing, can't be read or is no file.
std::optional<std::string> ReadFile(const std::filesystem::path& path);
std::optional<std::vector<uint8_t>> ReadBytes(const std::filesystem::path& path);

// Written beside and renamed, so others see the old content or the new; makes missing folders. Throws
// std::system_error.
void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> content);
void WriteFile(const std::filesystem::path& path, std::string_view text);

}  // namespace base
