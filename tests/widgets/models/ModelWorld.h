// Things with materials of the tables on a screen on which a unit is a pixel.
#pragma once

#include <cmath>

#include "actors/ActorWorld.h"
#include "assets/MaterialMgr.h"
#include "render/OptimizeShaderKeywordAsset.h"
#include "ui/RegisterTypes.h"
#include "ui/canvas/Canvas.h"
#include "ui/canvas/CanvasScaler.h"
#include "ui/graphics/UIDefaults.h"
#include "widgets/RegisterTypes.h"
#include "widgets/orders/OverrideOrderGroupMgr.h"

namespace test {

// A test places rectangles and renderers on the screen made here, calls Sort and then reads what
// the renderers' materials hold, with Value and ClipRect.
class ModelWorld : public ActorWorld {
protected:
    using Object = engine::Ref<engine::SceneObject>;
    // The same bits as the masks of the keywords read in the constructor, so they can be added: 3
    // is gray and clipped.
    enum PostEffect { Gray = 1, Clipped = 2 };

    ModelWorld() {
        ui::RegisterTypes(world.engine.types);
        widgets::RegisterTypes(world.engine.types);
        keywords =
            engine::ReadAsset(nlohmann::json::parse(R"({"type":"OptimizeShaderKeywordAsset","name":"keywords",
                "keywords":[{"mask":1,"key":"NormalGray"},{"mask":2,"key":"Mask_ClipRect"}]})"),
                              engine::ResolvePackaged);
        screen = AddScreen("screen", 1000);
    }
    ~ModelWorld() override {
        // Both managers outlive the fixture, so what they hold of this world is dropped before the
        // next test.
        OverrideOrderGroupMgr::Instance()->OnGameStop();
        MaterialMgr::OnGameStop();
    }

    // With its camera, which looks at it alone.
    Object AddScreen(const char* name, int32_t order) {
        const engine::Device& device = world.engine.device;
        const float width = float(device.screenWidth), height = float(device.screenHeight);
        // Replaces the member, so after a second screen uiCamera is the camera of that one; the
        // first canvas keeps the camera it was given.
        uiCamera = engine::SceneObject::Create("uiCamera")->AddComponent<engine::Camera>();
        uiCamera->orthographic = true;
        // Half the height in units, which makes one unit one pixel. With the camera over the
        // middle of the screen, its lower left corner lies at 0, 0: on a device of 1000 x 500, x
        // runs from 0 to 1000 and y from 0 to 500.
        uiCamera->orthographicSize = height / 2;
        uiCamera->Transform().SetPosition({width / 2, height / 2, -100});
        const Object made = AddRect(name, nullptr, {width, height}, {width / 2, height / 2});
        const auto canvas = made->AddComponent<Canvas>();
        canvas->SetWorldCamera(uiCamera);
        canvas->SetSortingOrder(order);
        made->AddComponent<CanvasScaler>();
        return made;
    }
    // From the middle of its parent.
    static Object AddRect(const char* name, const Object& parent, engine::Vector2 size = {100, 100},
                          engine::Vector2 at = {}) {
        const Object made = engine::SceneObject::Create(name, parent);
        const auto place = made->AddComponent<engine::RectTransform>();
        place->SetSizeDelta(size);
        place->SetAnchoredPosition(at);
        return made;
    }
    template <class R>
    engine::Ref<engine::Renderer> AddRenderer(const char* name, const Object& parent, int32_t order) {
        const engine::Ref<R> renderer = engine::SceneObject::Create(name, parent)->AddComponent<R>();
        renderer->sortingOrder = order;
        // The four properties are set to 0 before the renderer gets the material, so that a value
        // read later doesn't stem from the tables.
        const Material shared = MaterialDatas::GetSharedMaterial(steel);
        for (const char* property : {"_PostEffectType", "_ColorMask", "_Stencil", "_StencilComp"})
            shared->SetFloat(engine::Shader::PropertyToID(property), 0);
        renderer->SetSharedMaterial(shared);
        return renderer;
    }
    static float Value(const engine::Ref<engine::Renderer>& of, const char* property) {
        // Asks for the renderer's material at the time of the call, so it also sees one that was
        // exchanged after AddRenderer.
        return of->SharedMaterial()->GetFloat(engine::Shader::PropertyToID(property));
    }
    // In whole pixels.
    static engine::Vector4 ClipRect(const engine::Ref<engine::Renderer>& of) {
        // The corners come out of float arithmetic; rounded, they can be compared exactly with
        // whole numbers.
        const engine::Vector4 r = of->SharedMaterial()->GetVector(engine::Shader::PropertyToID("_ClipRect"));
        return {std::round(r.x), std::round(r.y), std::round(r.z), std::round(r.w)};
    }
    // Runs the manager's update directly, so that a test decides when it happens without stepping
    // the whole world.
    void Sort() { OverrideOrderGroupMgr::Instance()->Update(); }

    engine::Ref<engine::Asset> keywords;
    engine::Ref<engine::Camera> uiCamera;
    Object screen;
};

}  // namespace test
