// How long a scene is kept back for small textures and urgent meshes. What comes later is used all the same.
#pragma once

namespace QelEngine::WebGL {

constexpr float MaxBaseAssetsWait = 60;  // seconds

}  // namespace QelEngine::WebGL
