#include "platform/WebView.h"

#include "script/Binding.h"

void BindWebView(script::ClassTree& tree) {
    tree.Library("WebView", "Kestrel.WebView").Fn<&Kestrel::WebView::Open>("Open");
}
