// What all profiles of the running client share.
#pragma once

#include <string>

namespace QelEngine::WebGL {

class WebGLProfiles {
public:
    // Begins the name of every report file. Asked from the host until there is one, then kept.
    static const std::string& GetTitle();
};

}  // namespace QelEngine::WebGL
