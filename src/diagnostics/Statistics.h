// A small panel in the lower left corner: the scripts' memory, a button that cleans it up, and the frame
// rate.
#pragma once

#include "engine/Component.h"

class LuaState;

namespace Kestrel {

class Statistics final : public engine::Component {
    TYPED(Statistics, engine::Component, "Kestrel.Statistics")

    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

    std::weak_ptr<::LuaState> LuaState;  // without one nothing is drawn

private:
    void Draw();

    static constexpr float itemHeight = 30, itemWidth = 120;  // on a screen 768 pixels high

    float timeCount = 0;
    int32_t frameCount = 0, fps = 0;
};

}  // namespace Kestrel
