// The cells that a list has taken back, to show other entries with them.
#pragma once

#include "engine/SceneObject.h"

class FreeCells {
public:
    using Object = engine::Ref<engine::SceneObject>;

    void Add(const Object& cell, const Object& original, int32_t index);  // that it has shown
    // One that was cloned from the original, or null. The one that showed this entry comes first, so that the
    // finger on it keeps its click when the list is reloaded; on another one it loses it.
    Object Take(const Object& original, int32_t index);
    size_t Count() const { return all.size(); }

private:
    struct Cell {
        Object object, original;
        int32_t index;
    };
    std::vector<Cell> all;
};
