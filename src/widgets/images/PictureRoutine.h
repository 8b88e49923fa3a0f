// Fetches a picture by its web address.
#pragma once

#include <functional>
#include <string>

#include "engine/Routine.h"
#include "engine/Texture.h"

// Told once: the picture, or none for what is no picture, or none and why the transfer failed.
using PictureDone = std::function<void(const engine::Ref<engine::Texture>&, const std::string& error)>;

engine::Routine PictureRoutine(std::string url, PictureDone done);
