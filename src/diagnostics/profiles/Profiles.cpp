#include "diagnostics/profiles/Profiles.h"

#include "diagnostics/profiles/WebGLCpuProfile.h"
#include "diagnostics/profiles/WebGLFpsProfile.h"
#include "diagnostics/profiles/WebGLFrameDebugProfile.h"
#include "diagnostics/profiles/WebGLGLRenderInfoProfile.h"
#include "diagnostics/profiles/WebGLGenerateReports.h"
#include "diagnostics/profiles/WebGLLoginProfile.h"
#include "diagnostics/profiles/WebGLMemoryProfile.h"
#include "diagnostics/profiles/WebGLShaderProfile.h"
#include "diagnostics/profiles/WebGLSocketProfile.h"

using namespace QelEngine::WebGL;

template <class P>
static void Add() {
    WebGLProfiles::SetFactory(P::Kind, [] { return WebGLProfiles::Profile(std::make_shared<P>()); });
    if constexpr (requires { P::ReceiveHooks(); }) P::ReceiveHooks();
}

void diagnostics::ConnectProfiles() {
    Add<WebGLLoginProfile>();
    Add<WebGLCpuProfile>();
    Add<WebGLFpsProfile>();
    Add<WebGLFrameDebugProfile>();
    Add<WebGLGLRenderInfoProfile>();
    Add<WebGLMemoryProfile>();
    Add<WebGLShaderProfile>();
    Add<WebGLSocketProfile>();
    WebGLProfiles::combinedReport = {.Update = &WebGLGenerateReports::Update,
                                     .OnEnterGameScene = &WebGLGenerateReports::OnEnterGameScene,
                                     .OnGameStop = &WebGLGenerateReports::OnGameStop};
}
