/*
 * Passes an address to the static Java method that opens the web view.
 */
#include "platform/WebView.h"

#include "engine/Engine.h"
#include "engine/JavaBridge.h"

namespace Kestrel {

void WebView::Open(const std::string& url) {
    engine::Current().java->CallStatic("com.kestrel.android.GameWebView", "open", url);
}

}  // namespace Kestrel
