// Whether a list's cells would bring the whole list along: each would be as large as all before it.
#pragma once

#include "engine/Log.h"
#include "ui/controls/ScrollRect.h"

inline bool HoldsList(const engine::SceneObject& cellTemplate, const engine::Component& list) {
    const auto scroll = list.Get<ScrollRect>();
    if (!scroll || !scroll->content || !scroll->content->Owner().IsPartOf(&cellTemplate)) return false;
    engine::LogError("the cell template holds its list: " + list.Name());
    return true;
}
