// A canvas with rectangles on it that are told by size and place, for tests of layouts and masks.
#pragma once

#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"
#include "ui/canvas/Canvas.h"
#include "widgets/RegisterTypes.h"

namespace test {

class RectWorld {
public:
    RectWorld() {
        ui::RegisterTypes(world.engine.types);
        widgets::RegisterTypes(world.engine.types);
        canvas = Add("Canvas", nullptr, {1000, 1000});
        canvas->AddComponent<Canvas>();
    }
    static engine::Ref<engine::SceneObject> Add(const char* name,
                                                const engine::Ref<engine::SceneObject>& parent,
                                                engine::Vector2 size = {}, engine::Vector2 at = {}) {
        auto object = engine::SceneObject::Create(name, parent);
        auto rect = object->AddComponent<engine::RectTransform>();
        rect->SetSizeDelta(size);
        rect->SetAnchoredPosition(at);
        return object;
    }
    // From the left and the top of what it hangs in.
    static engine::Rect PlaceOf(const engine::Ref<engine::SceneObject>& object) {
        const engine::RectTransform& rect = *object->Transform().AsRect();
        const engine::Rect &own = rect.Rect(), &in = object->Parent()->Transform().AsRect()->Rect();
        const engine::Vector3 at = rect.Place();
        return {at.x + own.x - in.x, in.y + in.height - (at.y + own.y + own.height), own.width, own.height};
    }

    TestEngine world;
    engine::Ref<engine::SceneObject> canvas;
};

}  // namespace test
