// Fills the content of the scroll rect beside it with the visible cells of a long list, each as long as its
// owner says, and uses those that leave the view again.
#pragma once

#include <optional>
#include <variant>

#include "script/CallbackTypes.h"
#include "ui/controls/ScrollRect.h"
#include "ui/scroller/CellView.h"
#include "ui/scroller/FreeCells.h"

namespace ListScroller::UI {

class RecyclingScroller;
using ScrollerRef = engine::Ref<RecyclingScroller>;

// The owner of the list. It may reload, move or destroy the scroller whenever it is asked.
class IScrollerDelegate {
public:
    virtual ~IScrollerDelegate() = default;
    virtual int32_t GetNumberOfCells(const ScrollerRef& scroller) = 0;
    virtual float GetCellViewSize(const ScrollerRef& scroller, int32_t dataIndex) = 0;
    virtual engine::Ref<CellView> GetCellView(const ScrollerRef& scroller, int32_t dataIndex,
                                              int32_t cellIndex) = 0;
};

class RecyclingScroller final : public engine::Component {
    TYPED(RecyclingScroller, engine::Component, "ListScroller.UI.RecyclingScroller")

    enum class ScrollDirectionEnum : int32_t { Horizontal, Vertical };

    void Fields(engine::FieldVisitor& v) override;
    void LateUpdate() override;

    // Held weakly: a component, or an object of another owner.
    void SetDelegate(const engine::Ref<IScrollerDelegate>& component) { source = component; }
    void SetDelegate(const std::shared_ptr<IScrollerDelegate>& object) { source = std::weak_ptr(object); }

    // Asks for everything again in this frame, and stays where it is.
    void Reload() { measureAsked = refillAsked = true; }
    void RefreshActiveCellViews();
    // For the owner when it is asked for a cell: one that is free, or a new clone.
    engine::Ref<CellView> GetCellView(const engine::Ref<CellView>& original, int32_t dataIndex);

    // Without seconds it is there when the call returns. The next jump replaces this one, whose end is then
    // not told. `isLimited`: no farther than the list can be scrolled.
    void JumpToDataIndex(int32_t dataIndex, float seconds, bool isLimited, std::function<void()> arrived);

    bool IsJumping() const { return jump.has_value(); }
    float WayTo(int32_t dataIndex);  // that a limited jump there would go
    int32_t Count() const { return int32_t(cells.size()); }

    bool IsHorizontal() const { return scrollDirection == ScrollDirectionEnum::Horizontal; }

    ScrollingChangedDelegate scrollingChanged;  // it begins to move, or has come to rest

private:
    struct Cell {
        float start, size;
        float End() const { return start + size; }
    };
    struct Jump {
        int32_t dataIndex;
        float secondsLeft;
        bool isLimited;
        std::function<void()> arrived;
    };

    int Axis() const { return !IsHorizontal(); }
    bool IsReady();
    std::shared_ptr<IScrollerDelegate> Source() const;
    float ViewLength() const;
    float Offset() const;  // from the left, or from the top
    void MoveTo(float offset);
    float Limited(float offset) const;
    float StartOf(int32_t dataIndex) const;  // the nearest one's that there is

    void Measure();
    void StepJump(float seconds);
    void ShowCells();
    void AddCell(IScrollerDelegate& owner, int32_t index);
    void Recycle(const engine::Ref<CellView>& view);
    void Place(engine::RectTransform& rect, const Cell& cell) const;
    void TellMovement();

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Vertical;
    float spacing = 0;

    std::variant<engine::Ref<IScrollerDelegate>, std::weak_ptr<IScrollerDelegate>> source;
    engine::Ref<ScrollRect> scrollRect;
    engine::Ref<engine::RectTransform> prepared;  // the content whose anchors are set
    std::vector<Cell> cells;
    std::vector<engine::Ref<CellView>> active;
    FreeCells recycled;
    engine::Ref<CellView> handedOut;  // to the owner, who is asked for a cell
    int32_t activeStart = 0, activeEnd = 0;
    bool measureAsked = true, refillAsked = true, isMeasuring = false;
    std::optional<Jump> jump;
    float lastOffset = 0;
    bool isScrolling = false;
};

}  // namespace ListScroller::UI
