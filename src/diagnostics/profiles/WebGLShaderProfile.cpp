/*
 * Writes the noted shader sources to a text file, a line each, and empties the shared list so that
 * the next stop reports only newer ones.
 */
#include "diagnostics/profiles/WebGLShaderProfile.h"

#include "base/Format.h"

namespace QelEngine::WebGL {

void WebGLShaderProfile::Stop(const Callback& callback) {
    Collect(false);
    std::string text;
    for (ShaderResource& item : std::exchange(shaderReourceList, {})) {
        // Line breaks go too, which keeps a record on one line.
        std::erase_if(item.resource, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
        text += base::Format("{0}|#|{1}|#|{2}\n", item.frameIndex, item.md5, item.resource);
    }
    Upload({{base::Format("{0}_shaderresource.txt", index++), std::move(text), "application/txt"}}, callback);
}

}  // namespace QelEngine::WebGL
