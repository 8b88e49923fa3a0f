#include "core/WebGLProfiles.h"

namespace QelEngine::WebGL {

const std::string& WebGLProfiles::GetTitle() {
    static std::string fileTitle;
    if (fileTitle.empty() && host.getReportTitle) fileTitle = host.getReportTitle();
    return fileTitle;
}

}  // namespace QelEngine::WebGL
