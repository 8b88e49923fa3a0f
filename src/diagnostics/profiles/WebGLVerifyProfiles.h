// Walks through the game's content, so that its faults come up in the error log.
#pragma once

#include "diagnostics/profiles/SubViewProfile.h"
#include "diagnostics/profiles/VerifyRuns.h"

namespace QelEngine::WebGL {

// A run pauses while the view is closed.
class WebGLVerifyProfiles final : public SubViewProfile {
public:
    static constexpr WebGLProfileType Kind = WebGLProfileType::WebGLVerifyProfiles;
    static void ReceiveHooks();
    WebGLVerifyProfiles() : SubViewProfile(Kind) {}

    void Update() override;
    void SetSceneFocusTransform(const engine::Ref<engine::Transform>& value);

private:
    enum RunKind : size_t { Template, Scene };

    void CreateView() override;
    void OnClick(RunKind kind);
    void Begin(RunKind kind);
    void End(const char* how);

    std::shared_ptr<VerifyRun> run;  // the one that goes, of this kind
    RunKind runKind = Template;
    std::weak_ptr<void> wayBack;  // from the last one, until the player has arrived
    engine::Ref<engine::Transform> focus;
};

}  // namespace QelEngine::WebGL
