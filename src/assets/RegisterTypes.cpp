#include "assets/RegisterTypes.h"

#include "assets/WebGLXinshouAssets.h"

void RegisterAssetTypes(engine::Types& types) { types.Add<QelEngine::WebGL::WebGLXinshouAssets>(); }
