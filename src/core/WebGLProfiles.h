// What all profiles of the running client share.
#pragma once

#include <functional>
#include <string>

namespace QelEngine::WebGL {

// The client's host names the reports and sends them.
struct ReportHost {
    using UploadCallback = std::function<void(bool ok, const std::string& info)>;

    std::string (*getReportTitle)() = nullptr;
    void (*uploadFile)(const std::string& fileName, const std::string& content, const std::string& mimeType,
                       const UploadCallback& callback) = nullptr;
};

class WebGLProfiles {
public:
    static inline ReportHost host;  // root/ fills it in

    // Begins the name of every report file. Asked from the host until there is one, then kept.
    static const std::string& GetTitle();
};

}  // namespace QelEngine::WebGL
