// A canvas before a camera on which a pixel is a unit, with fingers to touch it.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/AuthoredData.h"
#include "engine/Input.h"
#include "support/TestEngine.h"
#include "ui/RegisterTypes.h"
#include "ui/canvas/Canvas.h"
#include "ui/events/EventSystem.h"
#include "ui/events/GraphicRaycaster.h"
#include "ui/events/StandaloneInputModule.h"
#include "ui/graphics/Image.h"

namespace test {

class UIWorld {
public:
    using Object = engine::Ref<engine::SceneObject>;

    UIWorld() {
        engine::Engine& engine = world.engine;
        ui::RegisterTypes(engine.types);
        engine.device.screenWidth = 1000;
        engine.device.screenHeight = 500;
        events = engine::SceneObject::Create("EventSystem");
        events->AddComponent<StandaloneInputModule>();
        events->AddComponent<EventSystem>();
        camera = engine::SceneObject::Create("camera")->AddComponent<engine::Camera>();
        camera->orthographic = true;
        camera->orthographicSize = 250;
        camera->Transform().SetPosition({500, 250, -100});
        root = AddCanvas("canvas", nullptr);
    }

    // A canvas with its lower left corner in that of the screen.
    Object AddCanvas(const char* name, const Object& parent) {
        auto object = Place(engine::SceneObject::Create(name, parent), 0, 0, 1000, 500);
        object->AddComponent<Canvas>()->SetWorldCamera(camera);
        object->AddComponent<GraphicRaycaster>();
        return object;
    }
    // An image with its lower left corner there, on the root canvas if no parent is named.
    Object Add(const char* name, float x, float y, float width, float height,
               const Object& parent = nullptr) {
        auto object = Place(engine::SceneObject::Create(name, parent ? parent : root), x, y, width, height);
        object->AddComponent<Image>();
        return object;
    }
    // From a template, onto the root canvas.
    Object Load(const char* tree) {
        return engine::Instantiate(
            engine::ReadTree(nlohmann::json::parse(tree), engine::ResolvePackaged, true), root);
    }
    static Object Place(const Object& object, float x, float y, float width, float height) {
        auto& place = *object->AddComponent<engine::RectTransform>();
        place.SetAnchorMin({0, 0});
        place.SetAnchorMax({0, 0});
        place.SetPivot({0, 0});
        place.SetAnchoredPosition({x, y});
        place.SetSizeDelta({width, height});
        return object;
    }

    // A frame with these fingers.
    void Fingers(std::vector<engine::Touch> touches) {
        world.engine.input->touches = std::move(touches);
        world.Step();
        world.engine.input->touches.clear();
    }
    void Touch(engine::TouchPhase phase, float x, float y, int32_t finger = 0) {
        Fingers({{.fingerId = finger, .position = {x, y}, .phase = phase}});
    }
    void Down(float x, float y) { Touch(engine::TouchPhase::Began, x, y); }
    void Move(float x, float y) { Touch(engine::TouchPhase::Moved, x, y); }
    void Up(float x, float y) { Touch(engine::TouchPhase::Ended, x, y); }
    void Tap(float x, float y) {
        Down(x, y);
        Up(x, y);
    }

    TestEngine world;
    engine::Ref<engine::Camera> camera;
    Object events, root;
};

}  // namespace test
