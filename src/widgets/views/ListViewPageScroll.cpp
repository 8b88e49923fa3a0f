/*
 * Turns a list page by page, by finger or by toggle. A drag notes its place, time and page when it
 * begins; its end picks that page or a neighbour and passes it, clamped, to JumpToPage. The Jump
 * of each derived class then calls Leave, moves its list and has Arrive switch the toggle and
 * raise the event. Over the recycling scroller Arrive waits for the scroller's callback, over a
 * list view it follows at once. A drag cut short by OnDisable is finished by the next Update or
 * LateUpdate, if nothing has moved the content since.
 */
#include "widgets/views/ListViewPageScroll.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

using engine::Ref;

// ---- what both share ------------------------------------------------------------------------------

void PageScroll::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("pageToggles", pageToggles);
    v("pageCellNumber", pageCellNumber);
    v("touchDelta", touchDelta);
    v("touchSpeed", touchSpeed);
}

void PageScroll::Awake() {
    scrollRect = Get<ScrollRect>();
    pageCount = int32_t(pageToggles.size());
    // Each handler keeps its own page number and a reference that it checks before use, since a
    // toggle may outlive this component. A toggle going off is ignored.
    for (int32_t page = 0; page < pageCount; ++page)
        if (const auto& toggle = pageToggles[size_t(page)])
            toggle->onValueChanged.own += EventAction_bool([at = Ref<PageScroll>(this), page](bool isOn) {
                if (isOn && at && at->switchedPage != page) at->JumpToPage(page);
            });
}

int32_t PageScroll::FirstCellOf(int32_t page) const {
    // Multiplied as double, so that a large page number can't overflow int32_t. With 5 cells a
    // page, page 3 begins at cell 15.
    return base::TruncToInt(double(page) * pageCellNumber);
}

void PageScroll::Leave(int32_t page) {
    // Set before the list has moved, so during a jump this is already the page it is heading for.
    // Any jump also cancels a broken drag that still waits to be finished.
    currentPage = page;
    brokenDrag.reset();
}
void PageScroll::Arrive(int32_t page, bool withToggle) {
    if (withToggle && page >= 0 && size_t(page) < pageToggles.size())
        if (const auto toggle = pageToggles[size_t(page)]) {
            // Switching the toggle on runs the handler from Awake, which skips the page named
            // here. The former value is put back afterwards, so nested arrivals don't clear each
            // other's mark.
            const int32_t before = std::exchange(switchedPage, page);  // it isn't to jump once more
            engine::Guarded([&] { toggle->SetIsOn(true); });
            switchedPage = before;
        }
    const auto event = JumpToPageEvent;  // a listener may destroy this
    event.Raise();
}

// A last page that isn't full can't be scrolled to where it begins: the list ends before.
int32_t PageScroll::NearestPage() const {
    // The caller has made sure that pageCount is above 0, without which the clamp would have
    // crossed bounds. The strict comparison below lets the current page win a tie.
    int32_t nearest = std::clamp(currentPage, 0, pageCount - 1);
    for (int32_t page = 0; page < pageCount && FirstCellOf(page) < CellCount(); ++page)
        if (WayTo(FirstCellOf(page)) < WayTo(FirstCellOf(nearest))) nearest = page;
    return nearest;
}

int32_t PageScroll::GetCurrentPage() const {
    if (!scrollRect || pageCount <= 0) return 0;
    // With 4 pages of 5 cells, 18 cells are fewer than 20, so the distances decide. With 20 or
    // more, the position is cut into equal parts: 0.34 * 4 gives page 1, and the very end, 1 * 4,
    // is clamped to page 3.
    if (CellCount() < FirstCellOf(pageCount)) return NearestPage();
    const engine::Vector2 at = scrollRect->NormalizedPosition();
    const float part = IsHorizontal() ? at.x : CountsFromTop() ? 1 - at.y : at.y;
    return std::clamp(base::TruncToInt(part * float(pageCount)), 0, pageCount - 1);
}

float PageScroll::Along(const PointerEventData& eventData) const {
    return IsHorizontal() ? eventData.position.x : eventData.position.y;
}
void PageScroll::OnBeginDrag(const PointerEvent& eventData) {
    if (!dragFinger.Begin(eventData)) return;
    dragBeginPosition = Along(*eventData);
    dragBeginTime = engine::Current().time.clock();
    dragBeginPage = GetCurrentPage();
}
void PageScroll::OnEndDrag(const PointerEvent& eventData) {
    if (!dragFinger.End(eventData)) return;
    const float way = Along(*eventData) - dragBeginPosition;
    const double seconds = engine::Current().time.clock() - dragBeginTime;
    int32_t page = dragBeginPage;
    // Far enough or fast enough will do. By the default values 30 pixels in 0.1 seconds turn the
    // page, as 30 > 15, while 60 pixels in a whole second don't.
    if (std::fabs(way) > touchDelta || std::fabs(way) > touchSpeed * seconds) {
        // The finger takes the pages with it: what lies on the side that it came from is shown next.
        const bool isForward = !IsHorizontal() && CountsFromTop() ? way > 0 : way < 0;
        if (MayTurn(way)) page += isForward ? 1 : -1;
    }
    // Also reached when no page is turned: the list then goes back to the page on which the drag
    // began.
    ComeToRest(page);
}
// The pages may have become fewer since the drag began.
void PageScroll::ComeToRest(int32_t page) {
    if (pageCount > 0) JumpToPage(std::clamp(page, 0, pageCount - 1));
}

void PageScroll::Update() {
    EndBrokenDrag();
    // The cell that handed the drag on may be gone before the finger lifts: nobody has told its end.
    if (dragFinger && !dragFinger.IsDown()) OnEndDrag(dragFinger.Event());
}

void PageScroll::OnDisable() {
    if (dragFinger && scrollRect && scrollRect->content) brokenDrag = scrollRect->content->AnchoredPosition();
    dragFinger.Forget();
}
// Before the list moves by itself: whoever has moved it since, or is about to, wants it elsewhere.
void PageScroll::EndBrokenDrag() {
    // The place is taken out whatever follows, so a broken drag gets one attempt only. Content
    // that stands elsewhere by now, or a running jump, ends it without a move.
    const auto place = std::exchange(brokenDrag, {});
    if (!place || !scrollRect || !scrollRect->content || IsJumping() ||
        scrollRect->content->AnchoredPosition() != *place)
        return;
    ComeToRest(dragBeginPage);
}

// ---- over the recycling scroller ------------------------------------------------------------------

void ListViewPageScroll::Fields(engine::FieldVisitor& v) {
    PageScroll::Fields(v);
    v("duration", duration);
    v("needCalcPage", needCalcPage);
}
void ListViewPageScroll::Awake() {
    PageScroll::Awake();
    scroller = Get<ListScroller::UI::RecyclingScroller>();
}
void ListViewPageScroll::Jump(int32_t page, float seconds, bool isLimited) {
    if (!scroller || page >= pageCount) return;
    Leave(page);
    // The callback may come after this component is gone, hence the checked reference.
    scroller->JumpToDataIndex(FirstCellOf(page), seconds, isLimited,
                              [at = Ref<ListViewPageScroll>(this), page] {
                                  if (at) at->Arrive(page, true);
                              });
}
int32_t ListViewPageScroll::GetCurrentPage() const {
    const int32_t page = PageScroll::GetCurrentPage();
    if (needCalcPage || !scrollRect) return page;
    const engine::Vector2 at = scrollRect->NormalizedPosition();
    // Only the two ends matter here, so the vertical position needs no turning round as in the
    // base class.
    const float part = IsHorizontal() ? at.x : at.y;
    return part > 0 && part < 1 ? currentPage : page;
}
bool ListViewPageScroll::MayTurn(float way) const {
    // No check means yes. With one set the answer starts as no, so a check that throws doesn't let
    // the page turn.
    bool isAllowed = !m_ChangeFuncCheck;
    if (!isAllowed) engine::Guarded([&] { isAllowed = m_ChangeFuncCheck(way); });
    return isAllowed;
}

// ---- over a list view -----------------------------------------------------------------------------

void ListViewPageScroll2::Fields(engine::FieldVisitor& v) {
    PageScroll::Fields(v);
    v("withoutToggle", withoutToggle);
}
void ListViewPageScroll2::Awake() {
    PageScroll::Awake();
    listView = Get<Kestrel::ListView>();
}
void ListViewPageScroll2::Jump(int32_t page, float speed, bool withToggle) {
    if (!listView || page >= pageCount) return;
    Leave(page);
    listView->JumpToIndex(FirstCellOf(page), 0, speed);
    // Called without waiting for the list to get there: with a speed, the toggle and the event
    // come while it still moves. It stands last because a listener may destroy this component.
    Arrive(page, withToggle);
}
