/*
 * Binds the classes that manage canvas order groups, order overrides and greying.
 */
#include "script/Binding.h"
#include "widgets/orders/Grey.h"
#include "widgets/orders/OverrideOrderGroupMgr.h"
#include "widgets/orders/UIOverrideOrder.h"

void BindSingleton_OverrideOrderGroupMgr(script::ClassTree& tree) {
    // Instance is a member of OverrideOrderGroupMgr but is registered on the singleton class.
    // Scripts ask that class for the manager and then call the functions bound below on the
    // result.
    tree.Class<Singleton_OverrideOrderGroupMgr>().Get<&OverrideOrderGroupMgr::Instance>("Instance");
}
void BindOverrideOrderGroupMgr(script::ClassTree& tree) {
    using M = OverrideOrderGroupMgr;
    tree.Class<M>()
        .Fn<&M::OnGameStop>("OnGameStop")
        .Fn<&M::SetUIBloomOrder>("SetUIBloomOrder")
        .Fn<&M::SetGroupCanvasOrderInterval>("SetGroupCanvasOrderInterval")
        .Fn<&M::SetGroupCanvasDirty>("SetGroupCanvasDirty")
        .Fn<&M::Update>("Update");
}
void BindUIOverrideOrder(script::ClassTree& tree) {
    tree.Class<UIOverrideOrder>().Fn<&UIOverrideOrder::GetTarget>("GetTarget");
}
void BindUIGrey(script::ClassTree& tree) {
    tree.Class<UIGrey>().Fn<&UIGrey::GetIsGrey>("GetIsGrey").Fn<&UIGrey::SetIsGrey>("SetIsGrey");
}
