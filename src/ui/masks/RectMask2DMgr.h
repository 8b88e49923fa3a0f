// Collects what changed for the rectangle masks, and has them cut once a canvas pass.
#pragma once

class IClippable;
class RectMask2D;

class RectMask2DMgr {
public:
    static void SetDirty(RectMask2D& mask);    // all below it look for their masks anew
    static void SetDirty(IClippable& target);  // so does this one
    static void Cull();                        // the batch
};
