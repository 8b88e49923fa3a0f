// Collects the controls whose canvas groups changed, for one look a canvas pass.
#pragma once

class Selectable;

class SelectableMgr {
public:
    static void SetDirtyForCanvasGroup(Selectable& selectable);
    static void Refresh();  // the batch
};
