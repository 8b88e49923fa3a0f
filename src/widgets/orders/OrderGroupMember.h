// What a component keeps to have its place in the sort-order group of its screen. Who joins also leaves, at
// the latest when it is destroyed.
#pragma once

#include "ui/canvas/Canvas.h"
#include "widgets/orders/IOverrideOrder.h"

class OrderGroupMember {
public:
    // The group of the screen that it hangs in now, in place of the former one.
    void Join(const engine::Ref<IOverrideOrder>& member);
    void Leave();
    void SetDirty() const;  // it needs other orders than it has

    const engine::Ref<Canvas>& GroupCanvas() const { return groupCanvas; }  // the screen's root; null without

private:
    engine::Ref<IOverrideOrder> self;
    engine::Ref<Canvas> groupCanvas;
};
