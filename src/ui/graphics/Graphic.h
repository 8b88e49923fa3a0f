// Base of everything that the UI draws.
#pragma once

#include "engine/Component.h"
#include "engine/Material.h"

class Canvas;

class Graphic : public engine::Component {
    TYPED(Graphic, engine::Component, "Engine.UI.Graphic")

    void Fields(engine::FieldVisitor& v) override;

    // Not drawn, though it is enabled: while what it shows is still loading.
    void SetIsForceRenderingOff(bool isForceRenderingOff) { forceRenderingOff = isForceRenderingOff; }
    bool IsForceRenderingOff() const { return forceRenderingOff; }

    void SetAllDirty() { isDirty = true; }  // to be built anew before it is drawn next
    bool IsDirty() const { return isDirty; }

    engine::Ref<engine::Material> material;  // null: the UI's default one

    // Told of every canvas that is made to sort a graphic apart from its own canvas.
    static inline void (*createOverrideCanvasCallback)(const engine::Ref<Canvas>& canvas) = nullptr;

protected:
    void SetSize(float width, float height);  // whatever its parent's is

private:
    bool forceRenderingOff = false;
    bool isDirty = true;
};
