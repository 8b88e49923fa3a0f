// Components beside a graphic that change what it draws.
#pragma once

#include "engine/Component.h"
#include "engine/Material.h"
#include "ui/graphics/TableShare.h"
#include "ui/graphics/VertexBuilder.h"

class Graphic;
class UIData;

// Asked whether it is enabled or not; it looks for itself.
class IMaterialModifier {
public:
    virtual ~IMaterialModifier() = default;
    virtual engine::Ref<engine::Material> GetModifiedMaterial(const engine::Ref<engine::Material>& base) = 0;
};

// Called on each rebuild of the graphic's mesh, in the order of the components.
class IMeshModifier {
public:
    virtual ~IMeshModifier() = default;
    virtual void ModifyMesh(VertexBuilder& builder) = 0;
};

// Base of the effects that change vertices. Switching one on or off shows at the graphic's next rebuild.
class MeshEffect : public engine::Component, public IMeshModifier {
    TYPED(MeshEffect, engine::Component, "Engine.UI.MeshEffect")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<Graphic> GetGraphic() const;  // beside it

    // What a property's setter leaves alone.
    template <class T>
    static bool IsSame(const T& a, const T& b) {
        return a == b;
    }
    static bool IsSame(const engine::Color& a, const engine::Color& b);  // nearly
    static bool IsSame(const engine::Vector2& a, const engine::Vector2& b);

protected:
    // Takes over what the template's table has for it; before its first use, and once.
    void TryReadData();
    virtual void ReadData(UIData& /*table*/) {}
    void SetVerticesDirty();
    // A property's setter: stores a value that differs, and has the mesh built anew.
    template <class T>
    void Change(T& field, const T& value) {
        if (IsSame(field, value)) return;
        field = value;
        SetVerticesDirty();
    }

private:
    mutable engine::Ref<Graphic> graphic;
    TableShare share;
};
