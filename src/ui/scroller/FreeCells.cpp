#include "ui/scroller/FreeCells.h"

#include <algorithm>
#include <cstdlib>

#include "ui/events/BaseInputModule.h"
#include "ui/events/EventSystem.h"

void FreeCells::Add(const Object& cell, const Object& original, int32_t index) {
    all.push_back({cell, original, index});
}

FreeCells::Object FreeCells::Take(const Object& original, int32_t index) {
    std::erase_if(all,
                  [](const Cell& cell) { return !cell.object; });  // a script may destroy what it was shown
    // Otherwise the one from the farthest: the next entries will hardly ask for their own in vain.
    auto rank = [&](const Cell& cell) {
        if (cell.original != original) return int64_t(-1);
        return cell.index == index ? INT64_MAX : std::abs(int64_t(cell.index) - index);
    };
    const auto last = std::ranges::max_element(all.rbegin(), all.rend(), {}, rank);
    if (last == all.rend() || rank(*last) < 0) return nullptr;
    const Cell taken = *last;
    all.erase(std::next(last).base());
    if (taken.index != index)
        if (const auto module = EventSystem::InputModule()) module->DropClicks(*taken.object);
    return taken.object;
}
