// A component that loads an actor's animations by itself, as urgently as it is told.
#pragma once

#include "core/LoadTypes.h"

namespace QelEngine::WebGL {

class IAnimControllerAttach {
public:
    virtual ~IAnimControllerAttach() = default;
    virtual void SetLoadPriority(LoadPriority loadPriority) = 0;
};

}  // namespace QelEngine::WebGL
