/*
 * Keeps the canvas from AddToGroup, by which RemoveFromGroup finds the group again. Join leaves
 * the former group first, and a repeated Leave does nothing.
 */
#include "widgets/orders/OrderGroupMember.h"

#include "widgets/orders/OverrideOrderGroupMgr.h"

void OrderGroupMember::Join(const engine::Ref<IOverrideOrder>& member) {
    Leave();
    self = member;
    groupCanvas = OverrideOrderGroupMgr::Instance()->AddToGroup(member);
}
void OrderGroupMember::Leave() {
    OverrideOrderGroupMgr::Instance()->RemoveFromGroup(std::exchange(groupCanvas, nullptr), self);
}
void OrderGroupMember::SetDirty() const {
    OverrideOrderGroupMgr::Instance()->SetGroupCanvasDirty(groupCanvas);
}
