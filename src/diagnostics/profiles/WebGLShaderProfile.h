// Lists the shader sources that were noted since the last report.
#pragma once

#include "diagnostics/profiles/ReportingProfile.h"

namespace QelEngine::WebGL {

struct ShaderResource {
    std::string resource, md5;
    int32_t frameIndex = 0;
};

class WebGLShaderProfile final : public ReportingProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLShaderProfiles;
    WebGLShaderProfile() : ReportingProfile(Kind) {}

    void Stop(const Callback& callback) override;

    // Both outlive a restart, as shaders do.
    static inline std::vector<ShaderResource> shaderReourceList;
    static inline int32_t index = 0;  // of the next file
};

}  // namespace QelEngine::WebGL
