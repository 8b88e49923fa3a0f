// What others ask of the cut-scene that their object belongs to; its controller stands on the same object.
#pragma once

struct ICutScene {
    virtual ~ICutScene() = default;
    virtual float CurDirectorTime() const = 0;  // seconds; 0 without a director
};
