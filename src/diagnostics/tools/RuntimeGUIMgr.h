// The editor's debug interface, as scripts ask for it: here it is never open.
#pragma once

#include "core/Singleton.h"

class RuntimeGUIMgr;

// By which scripts reach the one instance.
class Singleton_RuntimeGUIMgr : public base::Typed, public Kestrel::Singleton<RuntimeGUIMgr> {
    TYPED(Singleton_RuntimeGUIMgr, base::Typed, "Kestrel.Singleton_RuntimeGUIMgr")
};

class RuntimeGUIMgr final : public Singleton_RuntimeGUIMgr {
    TYPED(RuntimeGUIMgr, Singleton_RuntimeGUIMgr, "RuntimeGUIMgr")

    bool IsGUIOpening() const { return false; }
    int32_t GetGameSpeed() const { return -1; }  // the game's own
};
