/*
 * Lays a list out along one axis and keeps views just for the entries in sight. Reload merely sets
 * flags; LateUpdate then collects the sizes from the owner, moves a running jump on, exchanges the
 * cells and reports movement. `cells` has the place of each entry, `active` the views shown and
 * `recycled` those waiting for reuse. The owner's answers can change all this, so the state is
 * tested again after them.
 */
#include "ui/scroller/RecyclingScroller.h"

#include <algorithm>
#include <cmath>

#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "ui/layout/ILayoutElement.h"

using engine::Ref;
using engine::SceneObject;
using engine::Vector2;

namespace ListScroller::UI {

void RecyclingScroller::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("scrollDirection", scrollDirection);
    v("spacing", spacing);
}

// After the scroll rect's.
void RecyclingScroller::LateUpdate() {
    // The order matters: a jump aims at the starts just measured, and the cells are chosen for the
    // offset that it leaves.
    Measure();
    StepJump(engine::Current().time.unscaledDelta);
    ShowCells();
    TellMovement();
}

// The owner may have destroyed the scroller or what it scrolls.
bool RecyclingScroller::IsReady() {
    if (!scrollRect) scrollRect = Get<ScrollRect>();
    return life == engine::Life::Alive && scrollRect && scrollRect->content && scrollRect->View();
}
// A component comes back in a shared pointer that owns nothing, so that both kinds are called
// alike. The other kind stays alive while the caller holds the result.
std::shared_ptr<IScrollerDelegate> RecyclingScroller::Source() const {
    if (auto* object = std::get_if<1>(&source)) return object->lock();
    // The engine keeps what is destroyed until the frame's end.
    return {std::shared_ptr<void>(), std::get<0>(source).Get()};
}

// ---- where it stands ------------------------------------------------------------------------------

float RecyclingScroller::ViewLength() const {
    const engine::Rect& view = scrollRect->View()->Rect();
    return Axis() ? view.height : view.width;
}
float RecyclingScroller::Offset() const {
    const Vector2 place = scrollRect->content->AnchoredPosition();
    // Scrolling on moves the content up, where y grows, or left, where x falls: x = -30 is an
    // offset of 30.
    return Axis() ? place.y : -place.x;
}
void RecyclingScroller::MoveTo(float offset) {
    const Vector2 now = scrollRect->content->AnchoredPosition();
    scrollRect->Put(WithAlong(now, Axis(), Axis() ? offset : -offset));
}
float RecyclingScroller::Limited(float offset) const {
    const float length = cells.empty() ? 0 : cells.back().End();
    return std::clamp(offset, 0.0f, std::max(0.0f, length - ViewLength()));
}

// Needs at least one cell, as clamping to 0..-1 is undefined; callers test that first.
float RecyclingScroller::StartOf(int32_t dataIndex) const {
    return cells[size_t(std::clamp(dataIndex, 0, Count() - 1))].start;
}
float RecyclingScroller::WayTo(int32_t dataIndex) {
    return IsReady() && !cells.empty() ? std::fabs(Limited(StartOf(dataIndex)) - Offset()) : 0;
}

void RecyclingScroller::JumpToDataIndex(int32_t dataIndex, float seconds, bool isLimited,
                                        std::function<void()> arrived) {
    if (!IsReady()) return arrived ? arrived() : void();
    jump = {dataIndex, seconds, isLimited, std::move(arrived)};
    // A timed jump is left to LateUpdate. One that the owner asks for amid measuring waits for the
    // StepJump after it, as `cells` is still the old list.
    if (seconds > 0 || isMeasuring) return;
    Measure();
    StepJump(0);
}

// Covers as much of the remaining way as the step takes of the remaining time: from 100 to 400
// with 0.5 s left, 0.25 s leads to 250, and the next such step arrives.
void RecyclingScroller::StepJump(float seconds) {
    if (!jump || !IsReady()) return;
    const bool isThere = cells.empty() || !(seconds < jump->secondsLeft);
    if (!cells.empty()) {
        const float start = StartOf(jump->dataIndex);
        const float to = jump->isLimited ? Limited(start) : start;
        // From where it is now: a reload may have moved it.
        MoveTo(isThere ? to : Offset() + (to - Offset()) * seconds / jump->secondsLeft);
        scrollRect->StopMovement();
    }
    jump->secondsLeft -= seconds;
    if (!isThere) return;
    // Taken out, and the jump cleared, before the call: the callback may start another jump, which
    // must not be wiped.
    const auto arrived = std::move(jump->arrived);
    jump.reset();
    if (arrived) engine::Guarded(arrived);
}

void RecyclingScroller::TellMovement() {
    if (!IsReady()) return;
    const float before = std::exchange(lastOffset, Offset());
    const bool moves = scrollRect->IsDragging() || jump || lastOffset != before;
    if (std::exchange(isScrolling, moves) != moves) scrollingChanged(this, moves);
}

// ---- its cells ------------------------------------------------------------------------------------

void RecyclingScroller::Measure() {
    if (!measureAsked || isMeasuring || !IsReady()) return;
    // Cleared before the owner is asked, so that a Reload from inside its answers is kept for next
    // time.
    measureAsked = false;
    isMeasuring = true;
    std::vector<Cell> found;
    bool isComplete = false;
    engine::Guarded([&] {
        const auto owner = Source();
        const int32_t count = owner ? owner->GetNumberOfCells(this) : 0;
        float start = 0;
        for (int32_t i = 0; i < count && IsReady(); ++i) {
            found.push_back({start, std::max(0.0f, owner->GetCellViewSize(this, i))});
            // Sizes 40, 0 and 30 with a spacing of 10 start at 0, 50 and 60. The floor of 0 keeps
            // starts from falling under a negative spacing.
            start += std::max(0.0f, found.back().size + spacing);
        }
        isComplete = true;
    });
    isMeasuring = false;
    if (!IsReady() || !isComplete) return;
    // How far it is pulled past an end stays: the scroll rect brings it back.
    const float pulled = std::max(0.0f, Offset() - Limited(Offset()));
    cells = std::move(found);

    engine::RectTransform& content = *scrollRect->content;
    // 1 is the top of a vertical list, 0 the left of a horizontal one. With both anchors at that
    // one point, the size delta is the length itself.
    const auto edge = float(Axis());
    const bool isNew = prepared != scrollRect->content;
    prepared = scrollRect->content;
    content.SetAnchorMin(WithAlong(content.AnchorMin(), Axis(), edge));
    content.SetAnchorMax(WithAlong(content.AnchorMax(), Axis(), edge));
    content.SetPivot(WithAlong(content.Pivot(), Axis(), edge));
    content.SetSizeDelta(WithAlong(content.SizeDelta(), Axis(), cells.empty() ? 0 : cells.back().End()));
    // Standing at 320 where 300 was the limit is a pull of 20; if the limit falls to 200, it goes
    // to 220. An offset that still fits is kept.
    MoveTo(isNew ? 0 : std::min(Offset(), Limited(Offset()) + pulled));
}

// The range is half-open and holds what overlaps the view: of three cells of 100 without spacing,
// a view of 150 at offset 100 shows 1 and 2, as cell 0 ends right at its edge.
void RecyclingScroller::ShowCells() {
    if (!IsReady()) return;
    const float from = Offset(), to = from + ViewLength();
    const auto first = std::ranges::partition_point(cells, [=](const Cell& c) { return c.End() <= from; });
    const auto last = std::ranges::partition_point(cells, [=](const Cell& c) { return c.start < to; });
    const auto start = int32_t(first - cells.begin()), end = int32_t(last - cells.begin());
    const bool isRefilled = std::exchange(refillAsked, false);
    if (!isRefilled && start == activeStart && end == activeEnd) return;
    activeStart = start;
    activeEnd = end;

    std::vector<Ref<CellView>> leaving;
    // Sorted out first, recycled afterwards: switching a cell off may run scripts that come back
    // here, and `active` must be settled by then.
    std::erase_if(active, [&](const Ref<CellView>& view) {
        const bool stays = view && !isRefilled && view->dataIndex >= start && view->dataIndex < end;
        if (view && !stays) leaving.push_back(view);
        return !stays;
    });
    for (const Ref<CellView>& view : leaving) Recycle(view);
    const auto owner = Source();
    for (int32_t i = start; i < end && owner; ++i) AddCell(*owner, i);
}

void RecyclingScroller::Recycle(const Ref<CellView>& view) {
    if (!view) return;
    recycled.Add(&view->Owner(), view->original, view->dataIndex);
    view->Owner().SetActive(false);
}

// The list may have become another one since the last cell.
void RecyclingScroller::AddCell(IScrollerDelegate& owner, int32_t index) {
    auto shows = [index](const Ref<CellView>& view) { return view && view->dataIndex == index; };
    if (!IsReady() || size_t(index) >= cells.size() || !(cells[size_t(index)].size > 0) ||
        std::ranges::any_of(active, shows))
        return;
    handedOut = nullptr;
    Ref<CellView> view;
    engine::Guarded([&] { view = owner.GetCellView(this, index, index); });
    // What GetCellView gave out meanwhile. If the owner returns no view after all, this cell goes
    // back to the free ones.
    const Ref<CellView> taken = std::exchange(handedOut, nullptr);
    if (!view || !IsReady() || size_t(index) >= cells.size()) return Recycle(taken);
    // Set after the owner's GetCellView, so during that call both still have their former values.
    view->dataIndex = view->cellIndex = index;
    if (engine::RectTransform* rect = view->Transform().AsRect()) Place(*rect, cells[size_t(index)]);
    active.push_back(view);
}

// Across the axis it is as wide as the content.
void RecyclingScroller::Place(engine::RectTransform& rect, const Cell& cell) const {
    // Along the axis the anchors meet at the content's beginning. y grows upwards, so a vertical
    // cell starting at 50 stands at y = -50.
    const int axis = Axis();
    const auto edge = float(axis);
    rect.SetAnchorMin(WithAlong({0, 0}, axis, edge));
    rect.SetAnchorMax(WithAlong({1, 1}, axis, edge));
    rect.SetPivot(WithAlong({0.5f, 0.5f}, axis, edge));
    rect.SetAnchoredPosition(WithAlong({}, axis, axis ? -cell.start : cell.start));
    rect.SetSizeDelta(WithAlong({}, axis, cell.size));
}

Ref<CellView> RecyclingScroller::GetCellView(const Ref<CellView>& original, int32_t dataIndex) {
    if (!original || !IsReady()) return nullptr;
    Ref<SceneObject> cell = recycled.Take(&original->Owner(), dataIndex);
    if (!cell) cell = engine::Instantiate(&original->Owner(), &scrollRect->content->Owner());
    const auto view = cell ? cell->Get<CellView>() : nullptr;
    if (!view) return nullptr;
    view->original = &original->Owner();
    handedOut = view;
    view->Owner().SetActive(true);
    return view;
}

void RecyclingScroller::RefreshActiveCellViews() {
    // Runs over a copy, as a refresh may change `active`; views that have left it meanwhile are
    // skipped.
    for (const Ref<CellView>& view : std::vector(active))
        if (view && std::ranges::find(active, view) != active.end())
            engine::Guarded([&] { view->RefreshCellView(); });
}

}  // namespace ListScroller::UI
