/*
 * Hands out one static string, so a reference taken while it is empty shows the title later.
 */
#include "diagnostics/WebGLProfiles.h"

#include "delivery/WebGLLoadUtility.h"

namespace QelEngine::WebGL {

const std::string& WebGLProfiles::GetTitle() {
    static std::string fileTitle;
    if (const auto& host = WebGLLoadUtility::WebGlLoadInterface(); fileTitle.empty() && host)
        fileTitle = host->GetReportTitle();
    return fileTitle;
}

}  // namespace QelEngine::WebGL
