#include "diagnostics/profiles/Profiles.h"

#include "diagnostics/profiles/WebGLGenerateReports.h"
#include "diagnostics/profiles/WebGLLoginProfile.h"

using namespace QelEngine::WebGL;

template <class P>
static void Add() {
    WebGLProfiles::SetFactory(P::Kind, [] { return WebGLProfiles::Profile(std::make_shared<P>()); });
    if constexpr (requires { P::ReceiveHooks(); }) P::ReceiveHooks();
}

void diagnostics::ConnectProfiles() {
    Add<WebGLLoginProfile>();
    WebGLProfiles::combinedReport = {.Update = &WebGLGenerateReports::Update,
                                     .OnEnterGameScene = &WebGLGenerateReports::OnEnterGameScene,
                                     .OnGameStop = &WebGLGenerateReports::OnGameStop};
}
