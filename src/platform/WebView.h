// Opens pages in the app's own web view.
#pragma once

#include <string>

namespace Kestrel {

class WebView {
public:
    static void Open(const std::string& url);
};

}  // namespace Kestrel
