/*
 * Supplies the list view on the same object with clones of a template and keeps those it returns
 * for later use. Awake binds the three callbacks through which the list asks for the count,
 * fetches a cell and gives it back. A script fills each cell before the list receives it. Apart
 * from that, a quick sideways drag can turn a PageView by one page.
 */
#include "widgets/views/PageViewSimpleDelegate.h"

#include "base/Format.h"
#include "engine/AuthoredData.h"
#include "engine/Bind.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "widgets/views/HoldsList.h"

using Kestrel::PageView;

void PageViewSimpleDelegate::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("cellTemplate", cellTemplate);
    v("highSensitivity", highSensitivity);
}

void PageViewSimpleDelegate::Awake() {
    if (!cellTemplate) engine::LogError("no cell template: " + Name());
    // Dropped if it contains this list, since a clone would then hold another list; GetCell
    // returns null from then on.
    if (cellTemplate && HoldsList(*cellTemplate, *this)) cellTemplate = nullptr;
    listView = Get<Kestrel::ListView>();
    if (!listView) return;
    listView->CellCountDel = engine::Bind<&PageViewSimpleDelegate::CellCount>(this);
    listView->GetCellDel = engine::Bind<&PageViewSimpleDelegate::GetCell>(this);
    listView->RecycleCellDel = engine::Bind<&PageViewSimpleDelegate::RecycleCell>(this);
}

PageViewSimpleDelegate::Object PageViewSimpleDelegate::GetCell(int32_t index) {
    if (!cellTemplate) return nullptr;
    const Object cell = Spawn(index);
    engine::Guarded([&] { CellRefreshDel(index, cell); });
    // Checked after the callback, because the script may have done away with this component in the
    // meantime.
    if (life == engine::Life::Alive) return cell;
    engine::Destroy(cell);  // the script has destroyed the list, which would have taken it
    return nullptr;
}

PageViewSimpleDelegate::Object PageViewSimpleDelegate::Spawn(int32_t index) {
    Object object = freeObjList.Take(cellTemplate, index);
    if (!object) object = engine::Instantiate(cellTemplate);
    // Reused cells were switched off by RecycleCell, and a clone takes over the state of its
    // template.
    object->SetActive(true);
    return object;
}

void PageViewSimpleDelegate::RecycleCell(int32_t index, const Object& object) {
    if (!object) return;
    // Judged before the cell is added, so at most MaxFreeObjCount are kept; one more is destroyed
    // and logged.
    const bool hasRoom = int32_t(freeObjList.Count()) < MaxFreeObjCount;
    if (hasRoom) freeObjList.Add(object, cellTemplate, index);
    object->SetActive(false);
    if (hasRoom) return;
    engine::Destroy(object);
    engine::LogError(
        base::Format("PageViewSimpleDelegate: MaxFreeObjCount {0} needs to be expanded", MaxFreeObjCount));
}

void PageViewSimpleDelegate::OnBeginDrag(const PointerEvent& eventData) { dragFinger.Begin(eventData); }
void PageViewSimpleDelegate::OnDisable() { dragFinger.Forget(); }
void PageViewSimpleDelegate::OnEndDrag(const PointerEvent& eventData) {
    if (!dragFinger.End(eventData)) return;
    const auto pages = engine::Cast<PageView>(listView);
    const auto scrollRect = Get<ScrollRect>();
    // A jump that is already under way, such as one begun by a script, is left to finish.
    if (!highSensitivity || !pages || !scrollRect || pages->IsJumping()) return;
    const float speed = scrollRect->velocity.x;
    // Content moving right brings the page before: at a speed of 12 with page 3 in the middle, the
    // jump goes to page 2. Speeds from -5 to 5 turn nothing.
    if (speed > 5) pages->JumpToIndex(pages->ActiveCellsMiddleIndex() - 1, 0, 1);
    if (speed < -5) pages->JumpToIndex(pages->ActiveCellsMiddleIndex() + 1, 0, 1);
}
