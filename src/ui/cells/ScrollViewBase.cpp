/*
 * Shows a list with a small pool of cells that are reused as the position moves. Changes of count,
 * content and position all end in Place, which has FillPool make missing cells, then gives each
 * cell its entry and its place or hides it. Cells may call back into the carousel while they are
 * filled, so Place checks after each one whether a later call has taken over.
 */
#include "ui/cells/ScrollViewBase.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/AuthoredData.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "ui/events/BaseInputModule.h"
#include "ui/events/EventSystem.h"

namespace CellScroll {

void ScrollViewBase::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("cellInterval", cellInterval);
    v("scrollOffset", scrollOffset);
    v("loop", loop);
    v("cellContainer", cellContainer);
}

void ScrollViewBase::UpdateContents(int32_t count) {
    itemCount = std::max(count, 0);
    Refresh();
}

bool ScrollViewBase::FillPool() {
    // The flag is set before the call, so Initialize may itself scroll without being run twice.
    if (!std::exchange(initialized, true)) Initialize();
    const auto original = CellTemplate();
    std::erase(pool, nullptr);  // a script may destroy what it was shown
    // One more than the intervals that fit: at 0.25 that is five cells, since one at 0 and one at
    // 1 can both be seen.
    const auto wanted = size_t(base::TruncToInt(std::ceil(1 / CellInterval()))) + 1;
    while (pool.size() < wanted) {
        auto parent = cellContainer ? &cellContainer->Owner() : &Owner();
        auto object = original ? engine::Instantiate(original, parent) : nullptr;
        auto cell = object ? object->Get<CellBase>() : nullptr;
        if (!cell) {
            engine::LogError("no cell template: " + Name());
            engine::Destroy(object);
            return false;
        }
        cell->context = context;
        cell->Initialize();
        cell->SetVisible(false);
        pool.push_back(cell);
    }
    return true;
}

// Filling a cell runs scripts, which may send the carousel elsewhere: then that call has done all there is.
void ScrollViewBase::Place(float position, bool isRefilled) {
    const uint32_t mine = ++placing;
    currentPosition = position;
    // An empty list makes no cells, but those already there must still be hidden below.
    if (itemCount == 0 && pool.empty()) return;
    if (!FillPool() || placing != mine) return;
    // With position 3, offset 0.5 and interval 0.25 this is 1: entry 1 stands at 0 and entry 3 at
    // 0.5.
    const float before = position - scrollOffset / CellInterval();  // at the view's beginning
    const int32_t first = base::TruncToInt(std::ceil(before));
    const auto count = int32_t(pool.size());
    for (int32_t i = 0; i < count; ++i) {
        int32_t index = first + i;
        const float at = (float(first) - before + float(i)) * CellInterval();
        // Chosen before the index is wrapped for looping, so neighbours get different cells even
        // when the list is shorter than the pool. The second remainder is for negative indices: -1
        // among five cells gives 4.
        const engine::Ref<CellBase> cell = pool[size_t((index % count + count) % count)];
        if (loop && itemCount > 0) index = (index % itemCount + itemCount) % itemCount;
        if (!cell) continue;
        if (index < 0 || index >= itemCount || at > 1) {
            cell->SetVisible(false);
        } else {
            const bool isFilled = cell->Index == index && cell->IsVisible() && !isRefilled;
            // Index still holds the old entry here, so this must come before it is overwritten.
            if (const auto module = EventSystem::InputModule(); module && cell->Index != index)
                module->DropClicks(cell->Owner());
            cell->Index = index;
            cell->SetVisible(true);
            if (!isFilled && cell) cell->UpdateContent(i, count);
            if (placing == mine && cell) cell->UpdatePosition(at);
        }
        if (placing != mine) return;
    }
    OnPlaced();
}

}  // namespace CellScroll
