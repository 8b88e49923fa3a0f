// What graphics draw with unless they are told otherwise.
#pragma once

#include "engine/Material.h"
#include "engine/SceneObject.h"

class UIDefaults {
public:
    enum Kind { Default, White, WhiteFont, WhiteMask, Count };

    static engine::Ref<engine::Material> Material(Kind kind);  // made on first use
    static engine::Ref<engine::SceneObject> CanvasTemplate();
    static void SetCanvasTemplate(const engine::Ref<engine::SceneObject>& canvas);
    static void Clear();  // before the engine ends
};
