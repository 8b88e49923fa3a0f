// The update server's address: a primary one, its backup, and which of them is in use.
#pragma once

#include <functional>
#include <string>

namespace QelEngine::WebGL {

class WebGLUpdateUrl {
public:
    using SetDataCDN = std::function<void(const std::string&)>;  // told the content's address when it changes

    static void Init(const std::string& updateUrl1, const std::string& updateUrl2, SetDataCDN setDataCDNFunc);
    static void Update();  // while on the backup, tries every 10 s whether the primary answers again
    static void OnGameStop();

    // Away from the address that `failUrl` lies under; nothing when that was left already.
    static void SwitchUpdateUrl(const std::string& failUrl);
    static void SetCurUpdateUrl(const std::string& updateUrl);

    static const std::string& UpdateUrl1();
    static const std::string& UpdateUrl2();  // empty: there is no backup
    static const std::string& GetUpdateUrl();
    static const std::string& OtherUrl(const std::string& updateUrl);  // empty when there is none

    // Of the load under way; kept over a restart.
    static void SetAssetVersion(const std::string& version);
    static const std::string& GetAssetVersion();
};

}  // namespace QelEngine::WebGL
