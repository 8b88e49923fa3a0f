/*
 * Builds and compares immutable target lists held by shared pointers. Each change returns another
 * list and leaves its inputs alone, so a raise under way keeps walking its own snapshot.
 */
#include "base/Delegate.h"

#include <iterator>

namespace base {

using List = std::vector<std::shared_ptr<DelegateTarget>>;

// Turns an empty list into null, so a null test alone tells whether there are targets.
static DelegateTargets Share(List list) {
    return list.empty() ? nullptr : std::make_shared<const List>(std::move(list));
}

DelegateTargets OneTarget(std::shared_ptr<DelegateTarget> target) {
    return target ? Share({std::move(target)}) : nullptr;
}

DelegateTargets Join(const DelegateTargets& a, const DelegateTargets& b) {
    List all;
    for (const DelegateTargets& side : {a, b})
        if (side)
            std::copy_if(side->begin(), side->end(), std::back_inserter(all),
                         [](const auto& target) { return !target->Gone(); });
    return Share(std::move(all));
}

DelegateTargets Without(const DelegateTargets& a, const DelegateTargets& b) {
    if (!a || !b) return a;
    // Taking x from [x, y, x] leaves [y, x]. Reading `front` relies on a non-null list having an
    // entry.
    auto match =
        std::find_if(a->begin(), a->end(), [&](const auto& target) { return target->Same(*b->front()); });
    if (match == a->end()) return a;
    List left(a->begin(), match);
    left.insert(left.end(), match + 1, a->end());
    return Share(std::move(left));
}

bool SameTargets(const DelegateTargets& a, const DelegateTargets& b) {
    if (a == b) return true;
    // Order counts: [x, y] differs from [y, x].
    return a && b && std::equal(a->begin(), a->end(), b->begin(), b->end(), [](const auto& x, const auto& y) {
               return x->Same(*y);
           });
}

}  // namespace base
