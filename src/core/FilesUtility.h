// Small helpers over the file system. Names are whole paths; failures of the file system throw.
#pragma once

#include <string>
#include <string_view>

namespace QelEngine {

class FilesUtility {
public:
    static void InsureDirectory(const std::string& path);  // the folder that the named file goes into
    static bool IsFileExists(const std::string& filePath);
    // In "kb" (whole), "mb" or bytes; 0 for a missing file.
    static float GetFileSize(const std::string& filePath, std::string_view unit);
    static void WriteAllText(const std::string& path, std::string_view contents);
};

}  // namespace QelEngine
