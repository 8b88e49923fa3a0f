// A cell of a carousel: shows now one entry of the list, now another.
#pragma once

#include "engine/SceneObject.h"
#include "ui/cells/Context.h"

namespace CellScroll {

class CellBase : public engine::Component {
    TYPED(CellBase, engine::Component, "CellScroll.CellBase")

    virtual void Initialize() {}  // once, when the carousel has made it
    virtual void UpdateContent(int32_t drawIndex, int32_t poolCount) = 0;  // it shows another entry
    virtual void UpdatePosition(float position) = 0;                       // in the view, from 0 to 1

    bool IsVisible() const { return Owner().IsActiveSelf(); }
    void SetVisible(bool visible) { Owner().SetActive(visible); }

    int32_t Index = -1;
    std::shared_ptr<K2::Context> context;
};

}  // namespace CellScroll
