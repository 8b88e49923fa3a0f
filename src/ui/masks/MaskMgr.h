// Collects the stencil masks that changed, so that what hangs below each is told once a canvas pass at most.
#pragma once

class Mask;
class MaskableGraphic;

class MaskMgr {
public:
    static void SetDirty(Mask& mask);
    static void SetDirty(const MaskableGraphic& graphic);  // it came or went, and with it a mask beside it
    static void Mask();                                    // the batch
};
