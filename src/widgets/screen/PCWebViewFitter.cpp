/*
 * Keeps one script callback and calls it when a change of size is reported.
 */
#include "widgets/screen/PCWebViewFitter.h"

#include "script/ScriptCall.h"

static ScriptRef screenSizeChange;

void PCWebViewFitter::Initialize(const ScriptRef& luaScreenSizeChange) {
    screenSizeChange = luaScreenSizeChange;
}
void PCWebViewFitter::AdaptResolution(bool change) {
    // Calls a copy, so that the script may replace the callback while it runs.
    if (change) script::Invoke(ScriptRef(screenSizeChange));
}
void PCWebViewFitter::OnGameStop() { screenSizeChange = {}; }
