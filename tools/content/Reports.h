// The reports that clients send as forms of files, kept in a folder for people to read and clients to fetch.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "content/HttpServer.h"

namespace content {

class Reports {
public:
    explicit Reports(std::filesystem::path folder) : folder(std::move(folder)) {}

    // False for a call that isn't such a form, a name that is more than a file's plain name, and a file that
    // can't be written.
    bool Keep(const HttpCall& call) const;
    std::optional<std::string> Find(std::string_view name) const;

private:
    std::optional<std::filesystem::path> PathOf(std::string_view name) const;
    void KeepEarlier(const std::string& name) const;

    const std::filesystem::path folder;
};

}  // namespace content
