/*
 * Gathers members into one group per screen canvas and hands out their sorting orders from a frame
 * listener. Joining, leaving and SetGroupCanvasDirty only mark a group; the next Update also marks
 * those whose canvas has changed its order, then refreshes the marked ones. A refresh walks the
 * tree below the canvas and lets each member report how many orders it took, which decides where
 * the next one starts.
 */
#include "widgets/orders/OverrideOrderGroupMgr.h"

#include <algorithm>
#include <unordered_map>

#include "core/NameCache.h"
#include "core/String_Int_Key.h"
#include "engine/Engine.h"
#include "ui/canvas/CanvasScaler.h"

using engine::Ref;

// ---- its run --------------------------------------------------------------------------------------

void OverrideOrderGroupMgr::OnGameStartup() {
    isRunning = true;
    KeepListening();
}
void OverrideOrderGroupMgr::OnGameStop() {
    // Cleared first, because KeepListening adds a listener only while this is set; members that
    // leave later find no group and change nothing.
    isRunning = false;
    groups.clear();
    Kestrel::Scheduler::RemoveFrameListener(std::exchange(updateHandler, nullptr));
}
// Scripts may have cleared the scheduler.
void OverrideOrderGroupMgr::KeepListening() {
    if (isRunning && (!updateHandler || updateHandler->removed))
        updateHandler = Kestrel::Scheduler::AddFrameListener([] { Instance()->Update(); });
}

// ---- members --------------------------------------------------------------------------------------

OverrideOrderGroupMgr::OverrideOrderGroupItem* OverrideOrderGroupMgr::Find(const Ref<Canvas>& groupCanvas) {
    if (!groupCanvas) return nullptr;
    // The result points into the vector, so it holds only until a group is added or erased.
    const auto found = std::ranges::find(groups, groupCanvas, &OverrideOrderGroupItem::groupCanvas);
    return found == groups.end() ? nullptr : &*found;
}

Ref<Canvas> OverrideOrderGroupMgr::AddToGroup(const Ref<IOverrideOrder>& overrideOrder) {
    const Ref<engine::SceneObject> target = overrideOrder ? overrideOrder->GetTarget() : nullptr;
    // The CanvasScaler marks the root of a screen; a target without one at or above it joins no
    // group.
    const Ref<CanvasScaler> scaler = target ? target->GetInParents<CanvasScaler>(true) : nullptr;
    const Ref<Canvas> canvas = scaler ? scaler->Get<Canvas>() : nullptr;
    if (!canvas) return nullptr;
    OverrideOrderGroupItem* group = Find(canvas);
    if (!group) group = &groups.emplace_back(canvas, canvas->SortingOrder());
    if (std::ranges::find(group->members, overrideOrder) == group->members.end())
        group->members.push_back(overrideOrder);
    SetGroupCanvasDirty(canvas);
    return canvas;
}
void OverrideOrderGroupMgr::RemoveFromGroup(const Ref<Canvas>& groupCanvas,
                                            const Ref<IOverrideOrder>& overrideOrder) {
    OverrideOrderGroupItem* group = Find(groupCanvas);
    if (!group) return;
    std::erase(group->members, overrideOrder);
    // The last member takes the group with it, so a canvas that gets members again starts with a
    // new, dirty group.
    if (group->members.empty())
        groups.erase(groups.begin() + (group - groups.data()));
    else
        SetGroupCanvasDirty(groupCanvas);
}
void OverrideOrderGroupMgr::SetGroupCanvasDirty(const Ref<Canvas>& groupCanvas) {
    if (OverrideOrderGroupItem* group = Find(groupCanvas)) group->isDirty = true;
    KeepListening();
}

// ---- orders ---------------------------------------------------------------------------------------

void OverrideOrderGroupMgr::SetGroupCanvasOrderInterval(int32_t value) {
    if (value > 0) groupCanvasOrderInterval = value;
}
void OverrideOrderGroupMgr::SetUIBloomOrder(int16_t lowerBound, int16_t upperBound) {
    for (OverrideOrderGroupItem& group : groups) {
        if (!group.groupCanvas) continue;
        const int64_t order = group.groupCanvas->SortingOrder();
        // The band runs from order + 1 to order + interval - 1: canvas order 100 and interval 60
        // give 101 to 159, and both ends must lie within the bounds. The 64-bit order keeps the
        // sums from overflowing.
        if (order + 1 < lowerBound || order + groupCanvasOrderInterval - 1 > upperBound) continue;
        return SetGroupCanvasDirty(group.groupCanvas);
    }
}

void OverrideOrderGroupMgr::Update() {
    // Goes before the refresh, so that a canvas's new order reaches its members in the same frame.
    ObserveGroupCanvasOrderChange();
    RefreshAllOrder();
}
void OverrideOrderGroupMgr::ObserveGroupCanvasOrderChange() {
    for (OverrideOrderGroupItem& group : groups) {
        if (!group.groupCanvas) continue;
        const int32_t order = group.groupCanvas->SortingOrder();
        if (std::exchange(group.groupOverrideOrder, order) != order) group.isDirty = true;
    }
}
// Members may come and go meanwhile.
void OverrideOrderGroupMgr::RefreshAllOrder() {
    for (size_t i = 0; i < groups.size(); ++i) {
        if (!groups[i].groupCanvas) {
            groups.erase(groups.begin() + int64_t(i));
            return;  // the rest waits for the next frame
        }
        // The flag is cleared before the members are called, so a mark they set meanwhile lasts
        // until the next frame. Canvas and members are passed as copies, because a member that
        // joins or leaves may change `groups` under the running refresh.
        if (std::exchange(groups[i].isDirty, false))
            RefreshOrder(Ref(groups[i].groupCanvas), Members(groups[i].members));
    }
}

// Those that hang below the object, in the order of the tree; one an object.
static void CollectBelow(const engine::SceneObject& object,
                         const std::unordered_map<int32_t, Ref<IOverrideOrder>>& byTarget,
                         std::vector<Ref<IOverrideOrder>>& found) {
    for (const engine::SceneObject* child : object.Children()) {
        // A parent is added before what hangs below it, and siblings follow their order in the
        // tree.
        if (auto member = byTarget.find(child->InstanceId()); member != byTarget.end())
            found.push_back(member->second);
        CollectBelow(*child, byTarget, found);
    }
}
static std::vector<Ref<IOverrideOrder>> SortOrderSet(const engine::SceneObject& root,
                                                     const std::vector<Ref<IOverrideOrder>>& members) {
    std::unordered_map<int32_t, Ref<IOverrideOrder>> byTarget;
    // The first member on an object wins; emplace ignores others with the same target.
    for (const auto& member : members)
        if (const auto target = member ? member->GetTarget() : nullptr)
            byTarget.emplace(target.InstanceId(), member);
    std::vector<Ref<IOverrideOrder>> found;
    if (!byTarget.empty()) CollectBelow(root, byTarget, found);
    return found;
}

void OverrideOrderGroupMgr::RefreshOrder(const Ref<Canvas>& groupCanvas, const Members& members) const {
    groupCanvas->SetOverrideSorting(true);
    const int32_t interval = groupCanvasOrderInterval;
    // Capped so that adding the interval can't overflow. With canvas order 100 and interval 60,
    // maxOrder is 159 and the first member starts at 101; if it reports 2 further orders, the next
    // starts at 104.
    const int32_t groupOrder = std::min(groupCanvas->SortingOrder(), INT32_MAX - interval);
    const int32_t maxOrder = groupOrder + interval - 1;
    int32_t next = groupOrder + 1;
    std::unordered_map<String_Int_Key, int32_t, String_Int_Comparer> shared;  // by name and canvas
    for (const auto& member : SortOrderSet(groupCanvas->Owner(), members)) {
        const Ref<engine::SceneObject> target = member ? member->GetTarget() : nullptr;
        if (!target) continue;
        int32_t order = next;
        bool isRepeat = false;
        if (const auto canvas = member->SharesOrder() ? target->GetInParents<Canvas>(true) : nullptr) {
            // The first of a name on a canvas stores its start, and like-named ones get the same
            // start without moving `next`. Ten equal cells that each report 0 thus use up one
            // order, not ten.
            const auto [first, isNew] = shared.try_emplace(
                {ObjectNameMgr::Instance().GetObjectName(target), canvas.InstanceId()}, next);
            order = first->second;
            isRepeat = !isNew;
        }
        // Starts at 0, so a member that reports nothing still takes one order.
        int32_t incOrder = 0;
        engine::Guarded([&] { member->SetOverrideOrder(order, interval, maxOrder, incOrder); });
        if (!isRepeat) next = std::min(order + incOrder + 1, maxOrder);
    }
}
