/*
 * Fills the registry with a factory for each profile class and connects their hooks and the
 * combined report. ConnectProfiles calls Add per class, and Add takes the kind and, where there is
 * one, ReceiveHooks from the class itself. No profile is made here: that is left to the factory,
 * when it is called.
 */
#include "diagnostics/profiles/Profiles.h"

#include "diagnostics/profiles/WebGLABProfile.h"
#include "diagnostics/profiles/WebGLAssetProfile.h"
#include "diagnostics/profiles/WebGLCpuProfile.h"
#include "diagnostics/profiles/WebGLDownloadProfile.h"
#include "diagnostics/profiles/WebGLEffectProfile.h"
#include "diagnostics/profiles/WebGLErrorLogProfile.h"
#include "diagnostics/profiles/WebGLFpsProfile.h"
#include "diagnostics/profiles/WebGLFrameDebugProfile.h"
#include "diagnostics/profiles/WebGLGLRenderInfoProfile.h"
#include "diagnostics/profiles/WebGLGenerateReports.h"
#include "diagnostics/profiles/WebGLGoProfile.h"
#include "diagnostics/profiles/WebGLLoadProfile.h"
#include "diagnostics/profiles/WebGLLoginProfile.h"
#include "diagnostics/profiles/WebGLLuaProfile.h"
#include "diagnostics/profiles/WebGLMemoryProfile.h"
#include "diagnostics/profiles/WebGLParticleSystemProfile.h"
#include "diagnostics/profiles/WebGLPowerProfile.h"
#include "diagnostics/profiles/WebGLSceneProfile.h"
#include "diagnostics/profiles/WebGLShaderProfile.h"
#include "diagnostics/profiles/WebGLSkinProfile.h"
#include "diagnostics/profiles/WebGLSocketProfile.h"
#include "diagnostics/profiles/WebGLUIProfile.h"
#include "diagnostics/profiles/WebGLVerifyProfiles.h"

using namespace QelEngine::WebGL;

template <class P>
static void Add() {
    // Made by make_shared because profiles derived from ReportingProfile use shared_from_this,
    // which needs a shared owner.
    WebGLProfiles::SetFactory(P::Kind, [] { return WebGLProfiles::Profile(std::make_shared<P>()); });
    // A class without hooks needs no empty function. In return, a ReceiveHooks that is misspelt or
    // private is passed over without an error.
    if constexpr (requires { P::ReceiveHooks(); }) P::ReceiveHooks();
}

void diagnostics::ConnectProfiles() {
    // A new profile needs its include above and a line here; declaring its Kind alone registers
    // nothing.
    Add<WebGLDownloadProfile>();
    Add<WebGLLoadProfile>();
    Add<WebGLAssetProfile>();
    Add<WebGLGoProfile>();
    Add<WebGLABProfile>();
    Add<WebGLLoginProfile>();
    Add<WebGLParticleSystemProfile>();
    Add<WebGLSkinProfile>();
    Add<WebGLEffectProfile>();
    Add<WebGLErrorLogProfile>();
    Add<WebGLLuaProfile>();
    Add<WebGLPowerProfile>();
    Add<WebGLSceneProfile>();
    Add<WebGLUIProfile>();
    Add<WebGLVerifyProfiles>();
    Add<WebGLCpuProfile>();
    Add<WebGLFpsProfile>();
    Add<WebGLFrameDebugProfile>();
    Add<WebGLGLRenderInfoProfile>();
    Add<WebGLMemoryProfile>();
    Add<WebGLShaderProfile>();
    Add<WebGLSocketProfile>();
    // Assigned as a whole, so whatever combinedReport held before is replaced.
    WebGLProfiles::combinedReport = {.Update = &WebGLGenerateReports::Update,
                                     .OnEnterGameScene = &WebGLGenerateReports::OnEnterGameScene,
                                     .OnGameStop = &WebGLGenerateReports::OnGameStop};
}
