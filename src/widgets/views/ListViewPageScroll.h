// Turn the pages of a list: a finger by one page, a row of toggles to any.
#pragma once

#include "ui/controls/Toggle.h"
#include "ui/scroller/RecyclingScroller.h"
#include "widgets/views/ListView.h"

// Decides which page to show, from drags, toggles and calls, and leaves the list itself to derived
// classes. They tell its direction, cell count and distances, and carry out the jump. Such a jump
// has to call Leave before it moves the list and Arrive afterwards; otherwise currentPage, the
// toggles and the listeners fall out of step.
class PageScroll : public engine::Component, public IBeginDragHandler, public IEndDragHandler {
    TYPED(PageScroll, engine::Component, "PageScroll")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDisable() override;
    void Update() override;
    // Update tries the same. Whichever runs first after the list is shown again uses up the stored
    // place, and the other finds nothing to do.
    void LateUpdate() override { EndBrokenDrag(); }
    void OnBeginDrag(const PointerEvent& eventData) override;
    void OnEndDrag(const PointerEvent& eventData) override;

    virtual void JumpToPage(int32_t page) = 0;
    virtual void JumpToPageImmidate(int32_t page) = 0;
    // The target of the last jump, which may differ from what is in view during a drag or a jump.
    // GetCurrentPage goes by the position instead.
    int32_t GetNowPage() const { return currentPage; }
    // Awake sets the count to the number of toggles, so a count given before it is lost.
    void SetPageCount(int32_t count) { pageCount = count; }
    void SetPageCellNumBer(int32_t count) {
        // Zero and negative counts are ignored and the former one stays, so pages can't shrink to
        // nothing.
        if (count > 0) pageCellNumber = count;
    }

    base::Event<EventAction> JumpToPageEvent;

protected:
    virtual bool IsHorizontal() const = 0;
    virtual bool CountsFromTop() const = 0;
    virtual int32_t GetCurrentPage() const;
    virtual bool IsJumping() const = 0;
    virtual int32_t CellCount() const = 0;
    virtual float WayTo(int32_t cell) const = 0;  // along the list
    // Asked only at the end of a drag that was long or fast enough to turn the page; jumps by
    // toggle or by call don't ask. The argument is the finger's way in pixels, with its sign.
    virtual bool MayTurn(float /*way*/) const { return true; }
    int32_t FirstCellOf(int32_t page) const;
    void Leave(int32_t page);  // for this one
    void Arrive(int32_t page, bool withToggle);

    engine::Ref<ScrollRect> scrollRect;
    int32_t pageCount = 0, currentPage = 0;  // the one that was jumped to last

private:
    float Along(const PointerEventData& eventData) const;
    int32_t NearestPage() const;
    void ComeToRest(int32_t page);
    void EndBrokenDrag();

    std::vector<engine::Ref<Toggle>> pageToggles;
    int32_t pageCellNumber = 5;
    float touchDelta = 75;   // pixels
    float touchSpeed = 150;  // pixels a second
    // The page whose toggle Arrive is switching on at this moment, or -1.
    int32_t switchedPage = -1;
    DragFinger dragFinger;
    float dragBeginPosition = 0;
    // Kept as double like the engine's clock, from which it is subtracted.
    double dragBeginTime = 0;
    int32_t dragBeginPage = 0;
    // Where the content stood when the screen closed in the middle of a drag, until it is shown again.
    std::optional<engine::Vector2> brokenDrag;
};

// Of the recycling scroller beside it.
class ListViewPageScroll final : public PageScroll {
    TYPED(ListViewPageScroll, PageScroll, "ListViewPageScroll")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    // Drags and toggles come through here too, so they take the set duration as well.
    void JumpToPage(int32_t page) override { Jump(page, duration, true); }
    void JumpToPageImmidate(int32_t page) override { Jump(page, 0, false); }
    void SetChangeAction(const base::Delegate<bool(float)>& check) { m_ChangeFuncCheck = check; }

protected:
    bool IsHorizontal() const override { return scroller && scroller->IsHorizontal(); }
    // The base class turns the vertical position round for this, so that page 0 is at the top,
    // where the normalized position is 1.
    bool CountsFromTop() const override { return true; }
    bool IsJumping() const override { return scroller && scroller->IsJumping(); }
    int32_t CellCount() const override { return scroller ? scroller->Count() : 0; }
    float WayTo(int32_t cell) const override { return scroller ? scroller->WayTo(cell) : 0; }
    int32_t GetCurrentPage() const override;
    bool MayTurn(float way) const override;

private:
    void Jump(int32_t page, float seconds, bool isLimited);

    float duration = 0.2f;
    // Even when this is off, a list at either end has its page worked out from the position; the
    // last jump counts only in between.
    bool needCalcPage = true;  // otherwise it is the last one that was jumped to
    base::Delegate<bool(float)> m_ChangeFuncCheck;
    engine::Ref<ListScroller::UI::RecyclingScroller> scroller;
};

// Of the list view beside it.
class ListViewPageScroll2 final : public PageScroll {
    TYPED(ListViewPageScroll2, PageScroll, "ListViewPageScroll2")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    // The speed is in contents a second, so the time doesn't depend on the list's length alone but
    // on the share of it to cross.
    void JumpToPage(int32_t page) override { Jump(page, 1, !withoutToggle); }
    // A negative speed stands for none, which moves the list at once. The toggle follows here even
    // if withoutToggle is set.
    void JumpToPageImmidate(int32_t page) override { Jump(page, -1, true); }
    // Leaves the toggles as they are, but still raises JumpToPageEvent.
    void JumpToPageImmidateWithoutToggle(int32_t page) { Jump(page, -1, false); }

protected:
    bool IsHorizontal() const override { return scrollRect && scrollRect->horizontal; }
    bool CountsFromTop() const override { return listView && listView->CountsFromTop(); }
    bool IsJumping() const override { return listView && listView->IsJumping(); }
    int32_t CellCount() const override { return listView ? listView->Count() : 0; }
    float WayTo(int32_t cell) const override { return listView ? listView->WayTo(cell) : 0; }

private:
    void Jump(int32_t page, float speed, bool withToggle);

    // Concerns JumpToPage only, and through it the pages turned by finger.
    bool withoutToggle = false;
    engine::Ref<Kestrel::ListView> listView;
};
