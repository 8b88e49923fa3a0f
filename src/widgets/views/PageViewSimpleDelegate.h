// Fills the list view beside it with clones of a template, which scripts put in order and which are used
// again.
#pragma once

#include "ui/scroller/FreeCells.h"
#include "widgets/views/PageView.h"

class PageViewSimpleDelegate final : public engine::Component,
                                     public IBeginDragHandler,
                                     public IEndDragHandler {
    TYPED(PageViewSimpleDelegate, engine::Component, "PageViewSimpleDelegate")

    static inline int32_t MaxFreeObjCount = 100;

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnDisable() override;
    void OnBeginDrag(const PointerEvent& eventData) override;
    void OnEndDrag(const PointerEvent& eventData) override;

    PageNumberOfCellsDelegate NumberOfCellsDel;
    PageCellRefreshDelegate CellRefreshDel;

private:
    using Object = engine::Ref<engine::SceneObject>;
    int32_t CellCount() { return NumberOfCellsDel(); }
    Object GetCell(int32_t index);
    void RecycleCell(int32_t index, const Object& object);
    Object Spawn(int32_t index);

    Object cellTemplate;
    bool highSensitivity = false;  // a quick finger turns one page, however short its way
    engine::Ref<Kestrel::ListView> listView;
    FreeCells freeObjList;
    DragFinger dragFinger;
};
