/*
 * Keeps cells only for the part of a list that is in view. Reload and JumpToIndex just note what
 * is wanted; Update and LateUpdate carry it out in a fixed order: first the size, with the cells
 * counted and measured and the content arranged, then jumps, then the cells themselves. Subclasses
 * supply the measuring and placing. Since the calls for cells may ask for another reload or
 * destroy the list, flags are cleared before them and IsReady is asked again after them.
 */
#include "widgets/views/ListView.h"

#include <algorithm>
#include <cmath>

#include "engine/Bind.h"
#include "engine/Engine.h"
#include "ui/layout/ILayoutElement.h"

using engine::RectTransform;
using engine::Vector2;

namespace Kestrel {

// The scripts that are asked for cells may destroy the list or what it scrolls.
bool ListView::IsReady() {
    if (!scrollRect) scrollRect = Get<::ScrollRect>();
    return life == engine::Life::Alive && scrollRect && scrollRect->content && scrollRect->View();
}

void ListView::OnEnable() {
    if (!scrollRect) scrollRect = Get<::ScrollRect>();
    if (scrollRect) {
        scrollRect->onValueChanged.own += engine::Bind<&ListView::OnScrollRectValueChanged>(this);
        scrollRect->beforeMoving = engine::Bind<&ListView::FollowView>(this);
    }
    refreshActive = true;
}
void ListView::OnDisable() {
    dragFinger.Forget();
    if (!scrollRect) return;
    scrollRect->onValueChanged.own -= engine::Bind<&ListView::OnScrollRectValueChanged>(this);
    scrollRect->beforeMoving = {};
}

void ListView::Reload(const Callback& callback) {
    refreshCallback = callback;
    // Several reloads before the next update become one, and the last callback counts.
    refreshSize = refreshData = true;
}
void ListView::JumpToIndex(int32_t index, float offset, float speed) {
    jumpIndex = index;
    jumpOffset = offset;
    jumpSpeed = speed;
}

void ListView::Update() {
    FollowView();
    DoRefreshSize();
    if (!IsReady()) return;
    // The cell under the finger may be gone before its drag ends.
    if (!dragFinger.IsDown()) dragFinger.Forget();
    if (IsJumping()) {
        // A jump with a speed waits here until there are cells.
        if (CellCount > 0) UpdateJumping();
    } else if (!dragFinger) {
        UpdateSnapping();
    }
    DoRefresh();
}

// After the scroll rect's, and after all that asked for something in this frame.
void ListView::LateUpdate() {
    DoRefreshSize();
    if (!IsReady()) return;
    // A jump without speed that was asked for after Update still lands in this frame; one with
    // speed moves only in Update, so it doesn't step twice.
    if (IsJumping() && !(jumpSpeed > 0)) UpdateJumping();
    DoRefresh();
}

// ---- where it stands ------------------------------------------------------------------------------

static float Length(const RectTransform& rect, int axis) {
    return axis ? rect.Rect().height : rect.Rect().width;
}
float ListView::ViewLength(int axis) const { return Length(View(), axis); }
float ListView::ContentLength(int axis) const { return Length(*scrollRect->content, axis); }

// The content hangs by its middle in that of the view.
float ListView::Offset(int axis) const {
    const float moved = Along(scrollRect->content->AnchoredPosition(), axis);
    // With 300 hidden, the content's middle position means offset 150. Moving it 150 to the left
    // gives 300, and 150 to the right gives 0; in a list counted from the top the offset grows as
    // the content moves up.
    return Hidden(axis) / 2 + (axis && CountsFromTop() ? moved : -moved);
}
void ListView::MoveTo(int axis, float offset) {
    const float moved = offset - Hidden(axis) / 2;
    const Vector2 now = scrollRect->content->AnchoredPosition(),
                  to = WithAlong(now, axis, axis && CountsFromTop() ? moved : -moved);
    if (now == to) return;
    scrollRect->Put(to);
    refreshActive = true;
}
void ListView::Approach(int axis, float offset, float speed) {
    const float now = Offset(axis), way = offset - now;
    const float part = std::clamp(engine::Current().time.delta * speed, 0.0f, 1.0f);
    // Each frame covers a part of the way left: speed 5 and 0.02 seconds make a tenth. Within 0.15
    // of the goal the place is set exactly, as the shrinking steps alone would not arrive.
    MoveTo(axis, std::fabs(way) > speed * 0.03f ? now + way * part : offset);
}

// Past an end the scroll rect would pull against it for ever.
float ListView::Target(int axis, int32_t index, float further) const {
    return std::clamp(Along(GetCellPositionAtIndex(index), axis) + further, 0.0f, Hidden(axis));
}
float ListView::WayTo(int32_t index) {
    if (!IsReady() || CellCount <= 0) return 0;
    return std::fabs(Target(Axis(), std::clamp(index, 0, CellCount - 1), 0) - Offset(Axis()));
}

void ListView::UpdateJumping() {
    if (CellCount <= 0) {
        jumpIndex = -1;
        return;
    }
    jumpIndex = std::min(jumpIndex, CellCount - 1);
    auto target = [this](int axis) { return Target(axis, jumpIndex, jumpOffset); };
    scrollRect->StopMovement();
    if (Hidden(0) > 0 && jumpSpeed > 0) {
        const float now = Offset(0), way = target(0) - now;
        // Speed 1 crosses the whole hidden width in one second.
        const float step = engine::Current().time.delta * jumpSpeed * Hidden(0);
        // The jump stays open until the rest is no longer than a step; then the exact place is set
        // below.
        if (step < std::fabs(way)) return MoveTo(0, now + std::copysign(step, way));
    }
    for (const int axis : {0, 1})
        if (Hidden(axis) > 0) MoveTo(axis, target(axis));
    jumpIndex = -1;
}

// ---- its cells ------------------------------------------------------------------------------------

// Whoever is asked here may ask for the next reload: what was asked is taken before.
void ListView::DoRefreshSize() {
    if (!refreshSize || !IsReady()) return;
    refreshSize = false;
    try {
        CellCount = std::max(CellCountDel(), 0);
        MeasureCells(CellCount);
    } catch (...) {
        // Asked for again, so the next update tries anew instead of keeping a half measured list.
        refreshSize = true;
        throw;
    }
    if (IsReady()) Arrange();
}

// The place seen stays, unless the list ends before it. How far a finger pulls it past an end stays, too: the
// scroll rect brings it back.
void ListView::Arrange() {
    RectTransform& content = *scrollRect->content;
    const int axis = Axis();
    float offset = 0, pulled = 0;
    if (arranged == scrollRect->content) {
        const float before = Along(viewSize, axis);  // in the middle of which it still hangs
        // Offset already reckons with the new view, while the content still hangs as in the old
        // one. If the view grew from 200 to 300, adding 50 gives the offset from before.
        offset = Offset(axis) + (ViewLength(axis) - before) / 2;
        // What lies beyond the old end: with content of 500, a view of 200 and offset 320, it is
        // 20.
        pulled = std::max(0.0f, offset - (ContentLength(axis) - before));
    }
    const Vector2 size = CalculateContentSize(CellCount);
    arranged = scrollRect->content;
    viewSize = {ViewLength(0), ViewLength(1)};
    content.SetAnchorMin({0.5f, 0.5f});
    content.SetAnchorMax({0.5f, 0.5f});
    content.SetPivot({0.5f, 0.5f});
    content.SetSizeDelta({std::max(size.x, viewSize.x), std::max(size.y, viewSize.y)});
    MoveTo(axis, std::min(offset, Hidden(axis) + pulled));
}

// Where its cells stand hangs by the size of the view, too.
void ListView::FollowView() {
    // A pending size refresh arranges everything anyway, and before the first one there is nothing
    // to adapt.
    if (refreshSize || !IsReady() || arranged != scrollRect->content ||
        viewSize == Vector2{ViewLength(0), ViewLength(1)})
        return;
    Arrange();
    refreshActive = true;
    if (refreshData) return;  // all of them are placed anew
    for (const CellData& active : activeCells)
        if (RectTransform* rect = active.Cell ? active.Cell->Transform().AsRect() : nullptr)
            LayoutCell(*rect, active.Index);
}

void ListView::DoRefresh() {
    if (refreshData) {
        refreshData = refreshActive = false;
        const Callback done = std::exchange(refreshCallback, {});
        try {
            RefreshData();
        } catch (...) {
            refreshData = true;
            if (!refreshCallback) refreshCallback = done;
            throw;
        }
        // A reload that a cell asked for is told of; one that comes from the callback itself isn't.
        const Callback next = std::exchange(refreshCallback, {});
        engine::Guarded([&] { done(); });
        refreshCallback = next;
    } else if (std::exchange(refreshActive, false)) {
        RefreshActive();
    }
}

ListView::Range ListView::VisibleRange() const {
    const Range range = CalculateCurrentActiveCellRange();
    // A subclass may count whole lines: 3 lines of 3 give 9, cut to 7 if there are 7 cells.
    return {std::clamp(range.start, 0, CellCount), std::clamp(range.end, 0, CellCount)};
}

void ListView::RefreshData() {
    const Range range = VisibleRange();
    // The member is emptied before the recycling calls, so the loop runs over a list that they
    // can't change.
    for (const CellData& old : std::exchange(activeCells, {})) RecycleCellDel(old.Index, old.Cell);
    for (int32_t i = range.start; i < range.end; ++i) AddCell(i);
    activeRange = range;
    UpdateCells();
}
void ListView::RefreshActive() {
    const Range range = VisibleRange();
    if (range != activeRange) ResetVisibleCells(range);
    UpdateCells();
}

void ListView::ResetVisibleCells(Range range) {
    auto leaves = [range](const CellData& cell) {
        return !cell.Cell || cell.Index < range.start || cell.Index >= range.end;
    };
    // When the range goes from 0-5 to 2-7, ends excluded, cells 0 and 1 leave, 5 and 6 come and
    // the rest stay. Those that leave are recycled first, so a pool could hand them out again.
    std::vector<CellData> left;
    std::copy_if(activeCells.begin(), activeCells.end(), std::back_inserter(left), leaves);
    std::erase_if(activeCells, leaves);
    for (const CellData& old : left) {
        if (!old.Cell) continue;  // a script has destroyed it
        engine::Transform& place = old.Cell->Transform();
        // Whatever moved the cell is undone before it is handed back.
        place.SetPlace({});
        place.SetLocalRotation({});
        place.SetLocalScale({1, 1, 1});
        RecycleCellDel(old.Index, old.Cell);
    }
    for (int32_t i = range.start; i < range.end; ++i)
        if (std::ranges::find(activeCells, i, &CellData::Index) == activeCells.end()) AddCell(i);
    activeRange = range;
}

void ListView::AddCell(int32_t index) {
    if (!IsReady() || !HasCell(index)) return;
    const Object cell = GetCellDel(index);
    if (!cell) return;
    // The cell was fetched already, so it is handed back rather than left without an owner.
    if (!IsReady()) return RecycleCellDel(index, cell);
    cell->SetParent(&scrollRect->content->Owner(), false);
    // Changing the parent may have ended the cell or the list.
    if (!cell || !IsReady()) return;
    if (RectTransform* rect = cell->Transform().AsRect()) LayoutCell(*rect, index);
    activeCells.push_back({cell, index});
}
void ListView::UpdateCells() {
    if (!IsReady()) return;
    for (const CellData& active : activeCells)
        if (RectTransform* rect = active.Cell ? active.Cell->Transform().AsRect() : nullptr)
            UpdateCell(*rect);
}

std::vector<ListView::Object> ListView::ActiveCells() const {
    // Scrolling back appends lower indexes after higher ones, so a copy is sorted; destroyed cells
    // appear as null.
    std::vector<CellData> sorted = activeCells;
    std::ranges::sort(sorted, {}, &CellData::Index);
    std::vector<Object> cells;
    for (const CellData& active : sorted) cells.push_back(active.Cell);
    return cells;
}

}  // namespace Kestrel
