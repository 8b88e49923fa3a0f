// The follow camera tells it of every frame; marked objects are drawn all the same.
#pragma once

#include "core/Singleton.h"
#include "engine/Component.h"

class CameraCullObjMgr : public Kestrel::Singleton<CameraCullObjMgr> {
public:
    void UpdateCull() {}
};

class CameraCullObj final : public engine::Component {
    TYPED(CameraCullObj, engine::Component, "CameraCullObj")
};
