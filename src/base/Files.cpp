/*
 * Reads a whole file into a buffer sized beforehand, and writes through a neighbouring ".new" file
 * renamed over the target. A failed read gives nothing, while a failed write throws.
 */
#include "base/Files.h"

#include <cerrno>
#include <fstream>
#include <system_error>

namespace base {

template <class Content>
static std::optional<Content> Read(const std::filesystem::path& path) {
    std::error_code problem;
    const uintmax_t size = std::filesystem::file_size(path, problem);  // a folder has none
    if (problem) return std::nullopt;
    Content content(size, 0);
    std::ifstream file(path, std::ios::binary);
    // A file that shrank since it was measured falls short here and gives nothing, not a tail of
    // zeros.
    if (!file.read(reinterpret_cast<char*>(content.data()), std::streamsize(size))) return std::nullopt;
    return content;
}

std::optional<std::string> ReadFile(const std::filesystem::path& path) { return Read<std::string>(path); }
std::optional<std::vector<uint8_t>> ReadBytes(const std::filesystem::path& path) {
    return Read<std::vector<uint8_t>>(path);
}

void WriteFile(const std::filesystem::path& path, std::string_view text) {
    WriteFile(path, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> content) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    // In the same folder, so the rename needn't cross file systems.
    std::filesystem::path fresh = path;
    fresh += ".new";
    std::ofstream out(fresh, std::ios::binary);
    out.write(reinterpret_cast<const char*>(content.data()), std::streamsize(content.size()));
    // Closing flushes the buffer, so a full disk may show only now; testing `out` earlier could
    // let a cut-off file replace the good one.
    out.close();
    if (!out) {
        std::error_code problem(errno, std::generic_category()), ignored;
        std::filesystem::remove(fresh, ignored);
        throw std::filesystem::filesystem_error("cannot write", path, problem);
    }
    std::filesystem::rename(fresh, path);
}

}  // namespace base
