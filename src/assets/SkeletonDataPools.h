// The pool of flat, boned figures; an asset goes together with its bones and pictures.
#pragma once

#include "assets/TypedPools.h"
#include "engine/SkeletonData.h"

namespace QelEngine::WebGL {

class SkeletonDataPools : public TypedPools<SkeletonDataPools, engine::SkeletonData> {
public:
    static void Initialize() { pools.Initialize(engine::SkeletonData::Info, setting); }

    static const WebGLAssetPools::Setting setting;
};

}  // namespace QelEngine::WebGL
