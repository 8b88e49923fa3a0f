// A long list of which only the visible cells exist: its owner hands them out and takes them back.
//
// One of three machines for long lists. What serves each of them:
//   ListView (GridView, LinearView, PageView): PageViewSimpleDelegate, plain objects, ListViewPageScroll2.
//   RecyclingScroller: ListViewSimpleDelegate or ListViewDelegate, ListViewCell, ListViewPageScroll.
//   The carousels ScrollView and CommonScrollView: Cell and CommonCell; their Scroller selects whole cells.
#pragma once

#include "engine/SceneObject.h"
#include "script/CallbackTypes.h"
#include "ui/controls/ScrollRect.h"
#include "ui/events/DragFinger.h"

namespace Kestrel {

class ListView : public engine::Component, public IBeginDragHandler, public IEndDragHandler {
    TYPED(ListView, engine::Component, "Kestrel.ListView")

    using Object = engine::Ref<engine::SceneObject>;
    using GetCellDelegate = base::Delegate<Object(int32_t)>;
    using CellCountDelegate = base::Delegate<int32_t()>;
    using RecycleCellDelegate = base::Delegate<void(int32_t, const Object&)>;

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void LateUpdate() override;
    void OnBeginDrag(const PointerEvent& eventData) override { dragFinger.Begin(eventData); }
    void OnEndDrag(const PointerEvent& eventData) override {
        eventData ? void(dragFinger.End(eventData)) : dragFinger.Forget();  // scripts may end it, too
    }

    // Both take effect within the frame, and replace what was asked for before.
    void Reload(const Callback& callback);
    void JumpToIndex(int32_t index, float offset, float speed);  // contents a second; without: at once
    bool IsJumping() const { return jumpIndex >= 0; }

    float WayTo(int32_t index);  // that a jump there would go, along the list
    int32_t Count() const { return CellCount; }

    std::vector<Object> ActiveCells() const;  // by index
    // Rows are counted from the top; otherwise from the bottom, as columns are from the left.
    virtual bool CountsFromTop() const { return false; }

    GetCellDelegate GetCellDel;
    CellCountDelegate CellCountDel;
    RecycleCellDelegate RecycleCellDel;
    GetCellSizeDelegate GetCellSizeDel;  // of lists whose cells differ

protected:
    struct Range {
        int32_t start = 0, end = 0;
        bool operator==(const Range&) const = default;
    };
    virtual int Axis() const = 0;                        // along which it scrolls
    virtual void MeasureCells(int32_t /*cellCount*/) {}  // asks for what the rest needs to know of them
    virtual engine::Vector2 CalculateContentSize(int32_t cellCount) const = 0;
    virtual Range CalculateCurrentActiveCellRange() const = 0;
    virtual bool HasCell(int32_t /*index*/) const { return true; }
    virtual void LayoutCell(engine::RectTransform& cell, int32_t index) const = 0;
    virtual engine::Vector2 GetCellPositionAtIndex(int32_t index) const = 0;
    virtual void UpdateCell(engine::RectTransform& /*cell*/) const {}  // whenever the list has moved
    virtual void UpdateSnapping() {}

    bool IsReady();  // there is something to scroll; nothing below may be asked before
    const engine::RectTransform& View() const { return *scrollRect->View(); }
    float ViewLength(int axis) const;
    float ContentLength(int axis) const;
    float Hidden(int axis) const { return ContentLength(axis) - ViewLength(axis); }
    // How much of the content stands before the view, at the end that the cells are counted from.
    float Offset(int axis) const;
    void MoveTo(int axis, float offset);
    void Approach(int axis, float offset, float speed);  // a step a frame

    int32_t CellCount = 0;

private:
    struct CellData {
        Object Cell;
        int32_t Index;
    };

    void DoRefreshSize();
    void Arrange();
    void FollowView();
    void DoRefresh();
    void RefreshData();
    void RefreshActive();
    void ResetVisibleCells(Range range);
    void AddCell(int32_t index);
    void UpdateCells();
    void UpdateJumping();
    float Target(int axis, int32_t index, float further) const;
    Range VisibleRange() const;
    void OnScrollRectValueChanged(engine::Vector2) { refreshActive = true; }

    engine::Ref<::ScrollRect> scrollRect;
    bool refreshSize = false, refreshData = false;
    bool refreshActive = false;  // the content has moved
    Callback refreshCallback;
    std::vector<CellData> activeCells;  // in the order in which they came
    Range activeRange;
    engine::Ref<engine::RectTransform> arranged;  // the content that is as long as the list
    engine::Vector2 viewSize;                     // for which it is
    DragFinger dragFinger;
    int32_t jumpIndex = -1;
    float jumpOffset = 0, jumpSpeed = -1;
};

}  // namespace Kestrel
