// Sorts what draws by orders of its own into the flat graphics of its screen. Each screen root has a band of
// orders above its own; its members get them in the order of the tree.
#pragma once

#include <vector>

#include "core/Scheduler.h"
#include "core/Singleton.h"
#include "ui/canvas/Canvas.h"
#include "widgets/orders/IOverrideOrder.h"

class OverrideOrderGroupMgr;

// By which scripts reach the one instance.
class Singleton_OverrideOrderGroupMgr : public base::Typed, public Kestrel::Singleton<OverrideOrderGroupMgr> {
    TYPED(Singleton_OverrideOrderGroupMgr, base::Typed, "Kestrel.Singleton_OverrideOrderGroupMgr")
};

class OverrideOrderGroupMgr final : public Singleton_OverrideOrderGroupMgr {
    TYPED(OverrideOrderGroupMgr, Singleton_OverrideOrderGroupMgr, "OverrideOrderGroupMgr")

    void OnGameStartup();
    void OnGameStop();
    void Update();  // what has changed; once a frame by itself

    // The canvas of its group, to be handed back when it leaves; null when it hangs in no screen.
    engine::Ref<Canvas> AddToGroup(const engine::Ref<IOverrideOrder>& overrideOrder);
    void RemoveFromGroup(const engine::Ref<Canvas>& groupCanvas,
                         const engine::Ref<IOverrideOrder>& overrideOrder);
    void SetGroupCanvasDirty(const engine::Ref<Canvas>& groupCanvas);

    int32_t GroupCanvasOrderInterval() const { return groupCanvasOrderInterval; }  // the width of each band
    void SetGroupCanvasOrderInterval(int32_t value);
    // The first group whose band lies within the bounds gets its orders anew.
    void SetUIBloomOrder(int16_t lowerBound, int16_t upperBound);

private:
    using Members = std::vector<engine::Ref<IOverrideOrder>>;
    struct OverrideOrderGroupItem {
        engine::Ref<Canvas> groupCanvas;
        int32_t groupOverrideOrder = 0;  // the canvas's, when it was last seen
        Members members;
        bool isDirty = true;
    };

    OverrideOrderGroupItem* Find(const engine::Ref<Canvas>& groupCanvas);
    void KeepListening();
    void ObserveGroupCanvasOrderChange();
    void RefreshAllOrder();
    void RefreshOrder(const engine::Ref<Canvas>& groupCanvas, const Members& members) const;

    std::vector<OverrideOrderGroupItem> groups;  // in the order in which they came
    int32_t groupCanvasOrderInterval = 60;
    bool isRunning = false;
    Kestrel::Scheduler::ListenerHandle updateHandler;
};
