/*
 * Keeps integers, floats and strings by key in memory and carries them to and from one JSON file.
 * Load fills the map, the getters read it, and the setters and DeleteKey alter it and raise
 * `changed`, without which Save does nothing. A value keeps the type that it was stored with, so
 * asking for it as another type gives the fallback.
 */
#include "engine/Preferences.h"

#include <nlohmann/json.hpp>

#include "base/Files.h"
#include "base/Format.h"
#include "engine/Log.h"

namespace engine {

using nlohmann::json;

Preferences::Preferences(std::filesystem::path f) : file(std::move(f)) {}
Preferences::~Preferences() = default;

void Preferences::Load() {
    const auto text = base::ReadFile(file);
    std::error_code problem;
    // No file at all ends quietly here; one that exists but can't be read goes on to the parser.
    if (!text && !std::filesystem::exists(file, problem)) return;
    // With exceptions turned off, malformed text gives a discarded value, which isn't an object
    // and so takes the branch below.
    json data = json::parse(text.value_or(""), nullptr, false);
    if (!data.is_object()) {
        std::filesystem::path aside = file;
        aside += ".broken";
        std::filesystem::rename(file, aside, problem);
        return LogError("The preferences are unreadable; they are kept in " + aside.string());
    }
    // Other kinds, such as true or null, match none of the tests and are left out.
    for (auto& [key, value] : data.items()) {
        if (value.is_number_integer()) values[key] = value.get<int32_t>();
        if (value.is_number_float()) values[key] = value.get<float>();
        if (value.is_string()) values[key] = value.get<std::string>();
    }
}

void Preferences::Save() {
    if (!changed) return;
    json data = json::object();
    // Each value is written in the type it holds: a float 2 becomes 2.0 and so comes back as a
    // float.
    for (const auto& [key, value] : values)
        std::visit([&, &key = key](const auto& plain) { data[key] = plain; }, value);
    try {
        // Scripts may store any bytes; only UTF-8 can be written.
        base::WriteFile(file, data.dump(1, ' ', false, json::error_handler_t::replace));
        // Lowered only once nothing has thrown, so that after a failure the next Save tries again.
        changed = false;
    } catch (const std::exception& e) {
        LogError(base::Format("The preferences can't be written: {0}", e.what()));
    }
}

template <class T>
static const T* Find(const auto& values, const std::string& key) {
    auto found = values.find(key);
    return found == values.end() ? nullptr : std::get_if<T>(&found->second);
}

int32_t Preferences::GetInt(const std::string& key, int32_t fallback) const {
    const int32_t* value = Find<int32_t>(values, key);
    return value ? *value : fallback;
}
float Preferences::GetFloat(const std::string& key, float fallback) const {
    const float* value = Find<float>(values, key);
    return value ? *value : fallback;
}
std::string Preferences::GetString(const std::string& key, const std::string& fallback) const {
    const std::string* value = Find<std::string>(values, key);
    return value ? *value : fallback;
}

void Preferences::Set(const std::string& key, Value value) {
    auto [at, isNew] = values.try_emplace(key);
    // A new key already holds the variant's default, the integer 0. Without `isNew`, setting a new
    // key to 0 would look like no change and never reach the file.
    if (!isNew && at->second == value) return;
    at->second = std::move(value);
    changed = true;
}
void Preferences::SetInt(const std::string& key, int32_t value) { Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Set(key, value); }
void Preferences::SetString(const std::string& key, std::string value) { Set(key, std::move(value)); }

bool Preferences::HasKey(const std::string& key) const { return values.contains(key); }
void Preferences::DeleteKey(const std::string& key) { changed |= values.erase(key) > 0; }

}  // namespace engine
