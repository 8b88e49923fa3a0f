// Pictures by their web addresses: fetched, shown, and swept once many of them are out of use.
#pragma once

#include <functional>
#include <string>

#include "engine/Routine.h"
#include "engine/Texture.h"
#include "ui/graphics/RawImage.h"

// Told once: the picture, or none for what is no picture, or none and why the transfer failed.
using PictureDone = std::function<void(const engine::Ref<engine::Texture>&, const std::string& error)>;

engine::Routine PictureRoutine(std::string url, PictureDone done);

// In place of what the image shows; none clears it.
void ShowPicture(const engine::Ref<RawImage>& image, const engine::Ref<engine::Texture>& picture);
