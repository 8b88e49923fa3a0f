// The first steps of a start: who serves the content, whether the package is current, and which version of
// the content this client gets.
#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "root/LoadSteps.h"

namespace Json::Analysis {
class JsonObject;
}

namespace QelEngine::WebGL {

class VersionQuery {
public:
    VersionQuery(const LoadParams& params, LoadSteps& loadSteps) : loadParams(params), steps(loadSteps) {}

    void Start();
    std::string GetQueryContent();  // once; empty from then on
    // Null until the query has answered.
    const std::shared_ptr<Json::Analysis::JsonObject>& GetQueryContentTab() const { return queryContentTab; }

    std::string assetVersion;

private:
    void RequestQueryUrl(int32_t tryCount);
    void OnQueryFail(const std::string& queryUrl, const std::string& reason);
    void OnQueryAnswer(const std::string& queryUrl);
    std::string DecodeQueryContent(const std::string& content) const;
    bool CheckQueryDataIsValid(std::string& invalidReason);
    std::string QueryText(std::initializer_list<std::string_view> path) const;  // empty when it is missing
    int32_t CheckPkgVertion() const;  // 0: no update; 1: handed over; -1: refused
    void InitUpdateUrls(const std::string& queryUrl);
    std::string UpdateUrlFormat(std::string updateUrl) const;
    void ChooseVersion(const std::string& queryUrl);
    void LoadVersionTxt();
    void OnVersionTxt(const std::string& url, const std::string& text);
    bool UseVersion(const std::string& alternative);  // false when it is none

    const LoadParams& loadParams;
    LoadSteps& steps;
    int32_t curQueryUrlIndex = -1;  // -1: the audit URL
    std::string queryContent;
    std::shared_ptr<Json::Analysis::JsonObject> queryContentTab;
};

}  // namespace QelEngine::WebGL
