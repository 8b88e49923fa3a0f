/*
 * Holds controls in a set until Refresh, which leaves the decision to the HandleCanvasGroup of
 * each of them.
 */
#include "ui/controls/SelectableMgr.h"

#include "ui/DirtySet.h"
#include "ui/controls/Selectable.h"

static DirtySet<Selectable, 128> dirtyForCanvasGroups;

void SelectableMgr::SetDirtyForCanvasGroup(Selectable& selectable) { dirtyForCanvasGroups.Add(selectable); }
void SelectableMgr::Refresh() {
    dirtyForCanvasGroups.Take([](Selectable& selectable) { selectable.HandleCanvasGroup(); });
}
