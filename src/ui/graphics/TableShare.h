// What a component has in its template's table: taken over before its first use, and once.
#pragma once

#include "engine/FieldVisitor.h"
#include "ui/UIStartup.h"
#include "ui/graphics/UIData.h"

class TableShare {
public:
    void Fields(engine::FieldVisitor& v) {
        v("uiData", uiData);
        v("m_datareaded", m_datareaded);  // a clone keeps what was set since
    }
    UIData* Take() {  // the table, when it is to be read now
        if (m_datareaded || !uiData || !UIStartup::s_IsAssetBunlde) return nullptr;
        m_datareaded = true;
        return uiData.Get();
    }

private:
    engine::Ref<UIData> uiData;
    bool m_datareaded = false;
};
