// A carousel: a few cells that show a list of any length, those around the position that it is scrolled to.
#pragma once

#include "ui/cells/CellBase.h"

namespace CellScroll {

class ScrollViewBase : public engine::Component {
    TYPED(ScrollViewBase, engine::Component, "CellScroll.ScrollViewBase")

    void Fields(engine::FieldVisitor& v) override;

    const std::shared_ptr<K2::Context>& Context() const { return context; }

protected:
    virtual engine::Ref<engine::SceneObject> CellTemplate() const = 0;
    virtual void Initialize() {}  // once, before the first cell is made
    void UpdateContents(int32_t count);
    void Relayout() { Place(currentPosition, false); }
    void Refresh() { Place(currentPosition, true); }  // fills the visible cells again
    void UpdatePosition(float position) { Place(position, false); }
    virtual void OnPlaced() {}  // all visible cells are in their places

    float CellInterval() const { return cellInterval > 0 ? cellInterval : 1; }

    float cellInterval = 0.2f, scrollOffset = 0.5f;  // both parts of the view's length
    bool loop = false;
    engine::Ref<engine::Transform> cellContainer;
    std::vector<engine::Ref<CellBase>> pool;
    int32_t itemCount = 0;

private:
    void Place(float position, bool isRefilled);
    bool FillPool();

    const std::shared_ptr<K2::Context> context = std::make_shared<K2::Context>();
    float currentPosition = 0;
    bool initialized = false;
    uint32_t placing = 0;  // counts the calls, so that one sees when another came in between
};

}  // namespace CellScroll
