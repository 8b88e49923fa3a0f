/*
 * Each frame lists anew what the tools ask for: Draw empties `drawn` and raises `users`, whose
 * calls append items through Add, shifted by the corner of the innermost Area.
 */
#include "engine/Gui.h"

#include "engine/Engine.h"
#include "engine/Input.h"

namespace engine {

static bool IsReleasedIn(const Rect& place) {
    const auto isInside = [&](Vector2 pointer) {
        // Pointers count y from the lower edge, places from the upper one: on a screen 1080 high,
        // a pointer at 1000 gets y 80.
        const float y = float(Current().device.screenHeight) - pointer.y;
        return pointer.x >= place.x && pointer.x < place.x + place.width && y >= place.y &&
               y < place.y + place.height;
    };
    const Input& input = *Current().input;
    return (input.mouse.released && isInside(input.mouse.position)) ||
           std::ranges::any_of(input.touches, [&](const Touch& touch) {
               return touch.phase == TouchPhase::Ended && isInside(touch.position);
           });
}

const Rect& Gui::Add(Kind kind, const Rect& place, std::string text) {
    // The reference given back points into `drawn`, so it holds only until the next Add.
    const Rect onScreen{corner.x + place.x, corner.y + place.y, place.width, place.height};
    return drawn.emplace_back(Item{kind, onScreen, std::move(text)}).place;
}

void Gui::Draw() {
    drawn.clear();
    if (users) Guarded([&] { users.Raise(); });
}

bool Gui::Button(const Rect& place, std::string text) {
    return IsReleasedIn(Add(Kind::Button, place, std::move(text)));
}

Gui::Area::Area(Gui& gui, const Rect& place) : owner(gui), before(gui.corner) {
    gui.corner = {before.x + place.x, before.y + place.y};
}

}  // namespace engine
