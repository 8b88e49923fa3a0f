// Fit screens and pictures to whatever shape the device's screen has.
#pragma once

#include "ui/graphics/RawImage.h"

// On a root canvas: it agrees in width with the resolution that it was designed for, on a wider screen in
// height, so that all of it can be seen.
class ResolutionAdapter final : public engine::Component {
    TYPED(ResolutionAdapter, engine::Component, "ResolutionAdapter")

    void Start() override;
};

// Scales its object until that covers what it hangs in.
class ResolutionAdapterFixHeight final : public engine::Component {
    TYPED(ResolutionAdapterFixHeight, engine::Component, "ResolutionAdapterFixHeight")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override { Update(); }
    void Update() override;

private:
    bool is_limit_scale = false;  // no larger than it must be: it may shrink, too
};

// Scales a picture until it covers this object, which fills what it hangs in.
class ResolutionImageAdapter final : public engine::Component {
    TYPED(ResolutionImageAdapter, engine::Component, "ResolutionImageAdapter")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void LateUpdate() override;

private:
    engine::Ref<RawImage> rawimage;
    bool is_limit_scale = false;
};
