/*
 * Registers a listed feature with Features under its own settings and takes it out again.
 */
#include "render/BaseScriptableRender.h"

#include "engine/FieldVisitor.h"

namespace QelEngine {

void BaseScriptableRender::Fields(engine::FieldVisitor& v) {
    v("cameraTagFlag", cameraTagFlag);
    v("passEvent", passEvent);
    v("isExecuteInEditMode", isExecuteInEditMode);
    v("attributeFlag", attributeFlag);
}

void BaseScriptableRender::Startup() {
    // Removing first lets Startup be called again after a setting changed, without a second entry.
    Features::Instance().RemoveFeature(this);
    Features::Instance().AddFeature(this, cameraTagFlag, passEvent, isExecuteInEditMode);
}
void BaseScriptableRender::Stop() { Features::Instance().RemoveFeature(this); }

}  // namespace QelEngine
