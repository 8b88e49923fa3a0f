// Small values that outlive the process, kept in one file of the persistent folder.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <variant>

namespace engine {

class Preferences {
public:
    explicit Preferences(std::filesystem::path file);
    ~Preferences();
    void Load();  // once the log works: an unreadable file is logged and kept aside

    int32_t GetInt(const std::string& key, int32_t fallback = 0) const;
    float GetFloat(const std::string& key, float fallback = 0) const;
    std::string GetString(const std::string& key, const std::string& fallback = {}) const;
    void SetInt(const std::string& key, int32_t value);
    void SetFloat(const std::string& key, float value);
    void SetString(const std::string& key, std::string value);
    bool HasKey(const std::string& key) const;
    void DeleteKey(const std::string& key);
    void Save();  // also at pause and quit; written beside and renamed

private:
    using Value = std::variant<int32_t, float, std::string>;
    void Set(const std::string& key, Value value);

    std::filesystem::path file;
    std::map<std::string, Value> values;
    bool changed = false;
};

}  // namespace engine
