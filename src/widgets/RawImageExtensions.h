// What the client adds to the UI package's raw images.
#pragma once

#include <string>

#include "script/CallbackTypes.h"
#include "ui/graphics/RawImage.h"

class RawImageExtensions {
public:
    // Shows the picture once it is here; only then `complete` is told. Nothing for an empty address.
    static void LoadUrlImg(const engine::Ref<RawImage>& image, const std::string& url,
                           const Callback_Texture& complete);
};
