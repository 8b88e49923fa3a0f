// Fills the raw image beside it with a picture from a file or the web.
#pragma once

#include "ui/graphics/RawImage.h"

namespace Kestrel {

class LoadRawImageURL final : public engine::Component {
    TYPED(LoadRawImageURL, engine::Component, "Kestrel.LoadRawImageURL")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

    const std::string& URL() const { return url; }
    void SetURL(const std::string& value);  // the last one set wins
    void ChangeURL(const std::string& from);

    bool autoFitNativeSize = false;      // the image takes on the picture's size
    bool autoUpdateAspectRatio = false;  // and the fitter beside it its proportions
    bool autoDisable = true;             // not shown while there is no picture

private:
    void Show(const engine::Ref<engine::Texture>& picture);

    std::string url;
    engine::Ref<RawImage> rawImage;
};

}  // namespace Kestrel
