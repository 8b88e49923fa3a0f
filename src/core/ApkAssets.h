// Reads the files that came with the app package, by their path inside it.
#pragma once

#include <set>
#include <string>

class ApkAssets {
public:
    static std::string ReadAllText(const std::string& filePath);  // ASCII; empty when it can't be read
    static bool Existed(const std::string& filePath);
    static const std::set<std::string>& GetFilesInDir(const std::string& dir);  // listed once
};
