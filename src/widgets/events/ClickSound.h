// Asks for a sound when its object is clicked.
#pragma once

#include "base/Delegate.h"
#include "core/AssetID.h"
#include "ui/events/Handlers.h"

namespace Kestrel {

class ClickSound final : public engine::Component, public IPointerClickHandler {
    TYPED(ClickSound, engine::Component, "Kestrel.ClickSound")

    using ClickDelegate = base::Delegate<void(const std::string&, const std::string&), struct SoundAsked>;
    static inline ClickDelegate OnClick;  // gets the sound's archive and its name in there

    void Fields(engine::FieldVisitor& v) override {
        engine::Component::Fields(v);
        v("audioAsset", audioAsset);
    }
    void OnPointerClick(const PointerEvent&) override {
        if (!audioAsset.IsEmpty()) OnClick(audioAsset.bundleName, audioAsset.assetName);
    }

private:
    AssetID audioAsset;
};

}  // namespace Kestrel
