// What a client holds once a pack has been downloaded.
#pragma once

#include "content/Packs.h"
#include "delivery/WebGLSharedBuffers.h"

namespace test {

inline QelEngine::WebGL::BufferHandle Downloaded(content::Bytes pack) {
    return QelEngine::WebGL::WebGLSharedBuffers::Wrap(std::make_shared<content::Bytes>(std::move(pack)),
                                                      "download");
}

inline content::Bytes BytesOf(std::string_view text) { return {text.begin(), text.end()}; }

}  // namespace test
