// Something that stands between a screen's flat graphics and draws by sorting orders of its own: 3D models,
// effects, canvases.
#pragma once

#include <cstdint>

#include "engine/SceneObject.h"

class IOverrideOrder {
public:
    virtual ~IOverrideOrder() = default;

    virtual engine::Ref<engine::SceneObject> GetTarget() = 0;  // whose place in the screen's tree decides
    // Takes the orders from `order` on, none above `maxOrder`, and tells how many it took beyond the first.
    virtual void SetOverrideOrder(int32_t order, int32_t orderInterval, int32_t maxOrder,
                                  int32_t& incOrder) = 0;
    // The like-named ones on one canvas all get the orders of the first, so that those in the cells of a
    // long list don't use up the screen's.
    virtual bool SharesOrder() const { return false; }
};
