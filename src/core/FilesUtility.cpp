/*
 * Answers questions about files through std::filesystem and leaves the writing of whole texts to
 * the base layer.
 */
#include "core/FilesUtility.h"

#include <filesystem>

#include "base/Files.h"

namespace fs = std::filesystem;

namespace QelEngine {

void FilesUtility::InsureDirectory(const std::string& path) {
    const fs::path folder = fs::path(path).parent_path();
    // A bare name such as "a.txt" has an empty parent, and create_directories must not be given an
    // empty path.
    if (!folder.empty()) fs::create_directories(folder);
}

bool FilesUtility::IsFileExists(const std::string& filePath) {
    std::error_code problem;
    return fs::is_regular_file(filePath, problem);
}

float FilesUtility::GetFileSize(const std::string& filePath, std::string_view unit) {
    if (!IsFileExists(filePath)) return 0;
    const uintmax_t size = fs::file_size(filePath);
    // Integer division drops the rest: 1536 bytes give 1 here, while "mb" keeps its fraction.
    if (unit == "kb") return float(size / 1024);
    if (unit == "mb") return float(size) * (1 / 1024.f) * (1 / 1024.f);
    return float(size);
}

void FilesUtility::WriteAllText(const std::string& path, std::string_view contents) {
    base::WriteFile(path, contents);
}

}  // namespace QelEngine
