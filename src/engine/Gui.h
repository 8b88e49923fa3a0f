// The immediate-mode interface of developer tools: what they name when asked is there for this frame. Like
// the graphics device it records; presses are real ones, by mouse or finger.
#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "engine/Math.h"

namespace engine {

// Places count in pixels from the upper left corner of the screen, or of the innermost area.
class Gui {
public:
    void Draw();  // asks them, once a frame
    base::Event<base::Delegate<void()>> users;

    void Label(const Rect& place, std::string text) { Add(Kind::Label, place, std::move(text)); }
    void Box(const Rect& place) { Add(Kind::Box, place, {}); }
    bool Button(const Rect& place, std::string text);  // whether it was pressed in this frame

    // Ends with its scope.
    class Area {
    public:
        Area(Gui& gui, const Rect& place);
        ~Area() { owner.corner = before; }
        Area(const Area&) = delete;

    private:
        Gui& owner;
        const Vector2 before;
    };

    enum class Kind { Label, Box, Button };
    struct Item {
        Kind kind;
        Rect place;  // on the screen
        std::string text;
    };
    std::vector<Item> drawn;  // in this frame

private:
    const Rect& Add(Kind kind, const Rect& place, std::string text);

    Vector2 corner;
};

}  // namespace engine
