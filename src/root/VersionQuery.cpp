/*
 * Asks a query server which update address, package and content version to use, and passes each
 * result on to the load steps. Start chooses the first address, RequestQueryUrl fetches and
 * parses, and OnQueryAnswer checks the answer, then the package, then sets up the update addresses
 * and picks the version. If the answer names no version, or the update address is overridden, the
 * version comes from version.txt on the update server instead. The parsed answer in
 * queryContentTab is shared by the later methods, which must run only after a successful parse.
 * Callbacks first ask whether the loading still goes on.
 */
#include "root/VersionQuery.h"

#include <charconv>
#include <memory>
#include <optional>
#include <random>
#include <stdexcept>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "core/JsonConvert.h"
#include "delivery/DecodeUtility.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "platform/DeviceTool.h"
#include "platform/WebGLPlayerPrefs.h"

using namespace Json::Analysis;

namespace QelEngine::WebGL {

using Step = LoadSteps::LoadStepType;

// For whoever reads the answer, null is the same as nothing.
static void DropNulls(JsonElement* element) {
    auto isNull = [](const JsonElementPtr& value) { return dynamic_cast<const JsonNull*>(value.get()); };
    if (auto* object = dynamic_cast<JsonObject*>(element)) {
        // The keys are gathered first and removed afterwards, since removing one inside the loop
        // would disturb the iteration over the same object.
        std::vector<std::string> nulls;
        for (const auto& [key, value] : *object) {
            if (isNull(value))
                nulls.push_back(key);
            else
                DropNulls(value.get());
        }
        for (const std::string& key : nulls) object->Remove(key);
    } else if (auto* array = dynamic_cast<JsonArray*>(element)) {
        // Runs from the back, so a removal doesn't shift the elements still to be visited. In
        // [null, 5, null] index 2 goes, index 1 stays, index 0 goes, and [5] remains.
        for (size_t i = array->Count(); i-- > 0;) {
            if (isNull((*array)[i]))
                array->RemoveAt(i);
            else
                DropNulls((*array)[i].get());
        }
    }
}

// Null when the text is no JSON object.
static std::shared_ptr<JsonObject> ParseObject(const std::string& text) {
    try {
        // Valid JSON of another kind, such as an array, makes the cast yield null; DropNulls
        // ignores a null pointer, and the caller gets null just as for a syntax error.
        auto object = std::dynamic_pointer_cast<JsonObject>(JsonConvert::AnalysisJson(text));
        DropNulls(object.get());
        return object;
    } catch (const JsonAnalysisException&) {
        return nullptr;
    }
}

// ---- the request --------------------------------------------------------------------------------

static constexpr int32_t QueryTryCount = 8;

void VersionQuery::Start() {
    // Index -1 stands for the audit address, which takes precedence when it is set; 0 and up point
    // into queryUrls.
    curQueryUrlIndex = loadParams.auditQueryUrl.empty() ? 0 : -1;
    RequestQueryUrl(QueryTryCount);
}

// Hands the text over and leaves an empty one behind, so a second call gets nothing until another
// answer arrives.
std::string VersionQuery::GetQueryContent() { return std::exchange(queryContent, {}); }

void VersionQuery::RequestQueryUrl(int32_t tryCount) {
    const bool isAudit = curQueryUrlIndex < 0;
    if (!isAudit && loadParams.queryUrls.empty()) return steps.OnLoadFail(Step::QueryUrl, "连接服务器失败");
    const std::string url =
        isAudit ? loadParams.auditQueryUrl : loadParams.queryUrls[size_t(curQueryUrlIndex)];
    // The step is reported as started only with the full count, so a repeat after an unreadable
    // answer doesn't report it again; a change to the next address does.
    if (tryCount == QueryTryCount) steps.OnLoadStepStart(Step::QueryUrl);
    WebGLPlayerPrefs::SetInt("CS_START_REQUIRE_QUERY_FLAG_KEY", 1);
    // Captures the address and the count by value, because the answer arrives after this call has
    // returned. The object itself is captured as a pointer and must still exist then.
    auto complete = [=, this](bool ok, const std::string& content) {
        if (!steps.IsLoading()) return;
        if (!ok) return OnQueryFail(url, "连接服务器失败");
        queryContent = DecodeQueryContent(content);
        queryContentTab = ParseObject(queryContent);
        if (queryContentTab) return OnQueryAnswer(url);
        // Such as the login page of a public network.
        if (tryCount > 1) return RequestQueryUrl(tryCount - 1);
        // Reached after the last try: with counts from 8 down to 1, the eighth unreadable answer
        // from one address gives up on it.
        OnQueryFail(url, "Query解析失败");
    };
    // With three addresses this holds for index 0 and 1 but not for 2. The audit address has no
    // successor.
    const bool hasNext = !isAudit && size_t(curQueryUrlIndex) + 1 < loadParams.queryUrls.size();
    WebGLLoadUtility::RequestGet(url, complete, tryCount, 15, 1 << 20, hasNext);
}

void VersionQuery::OnQueryFail(const std::string& queryUrl, const std::string& reason) {
    // Moves on to the next ordinary address with a fresh count. The audit address never falls back
    // to the ordinary list, because its index is negative.
    if (curQueryUrlIndex >= 0 && size_t(curQueryUrlIndex) + 1 < loadParams.queryUrls.size()) {
        ++curQueryUrlIndex;
        return RequestQueryUrl(QueryTryCount);
    }
    // A short loss of the network isn't held against the servers: the whole query begins again
    // from its first address instead of failing.
    if (WebGLLoadUtility::IsBrieflyOffline(LoadSteps::OfflinePatience)) return Start();
    engine::LogError(base::Format("[WebGLLoader] RequestQueryUrl Fail {0}", queryUrl));
    steps.OnLoadFail(Step::QueryUrl, reason);
}

// The order matters: the answer must be valid before its package part is read, and the update
// addresses must be set before a version is chosen, since ChooseVersion may have to fetch from
// them.
void VersionQuery::OnQueryAnswer(const std::string& queryUrl) {
    if (std::string reason; !CheckQueryDataIsValid(reason)) return steps.OnLoadFail(Step::QueryUrl, reason);
    steps.OnLoadStepSuccess(Step::QueryUrl);
    const int32_t update = CheckPkgVertion();
    if (update < 0) return steps.OnLoadFail(Step::ApkUpdate, "执行换包失败");
    steps.OnLoadStepSuccess(Step::ApkUpdate);
    if (update > 0) return;  // the new package takes this one's place
    InitUpdateUrls(queryUrl);
    ChooseVersion(queryUrl);
}

// ---- the answer ---------------------------------------------------------------------------------

std::string VersionQuery::DecodeQueryContent(const std::string& content) const {
    // Only the audit server's answers are encoded; ordinary ones are taken as they come.
    if (curQueryUrlIndex >= 0) return content;
    if (loadParams.auditQueryKey.empty())
        engine::LogError("[WebGLLoader] the settings record has no auditQueryKey");
    return DecodeUtility::UrlDecode(DecodeUtility::DecodeBase64(content, loadParams.auditQueryKey));
}

// A missing value and an empty one both come back as empty text; callers that must tell them apart
// ask GetValue themselves.
std::string VersionQuery::QueryText(std::initializer_list<std::string_view> path) const {
    const JsonElementPtr value = queryContentTab->GetValue(path);
    return value ? value->ToString() : std::string();
}

// A block is looked for first, with the address named before the device. Otherwise the answer only
// has to contain an update_url; its text isn't examined here.
bool VersionQuery::CheckQueryDataIsValid(std::string& invalidReason) {
    if (QueryText({"ret"}) == "login block") {
        if (const std::string ip = QueryText({"msg", "ip"}); !ip.empty())
            invalidReason = base::Format("IP已被封禁：{0}", ip);
        else if (const std::string device = QueryText({"msg", "device"}); !device.empty())
            invalidReason = base::Format("您的设备已被封禁,设备为:{0}", device);
        else
            invalidReason = "您的设备已被封禁";
        return false;
    }
    if (queryContentTab->GetValue({"param_list", "update_url"})) return true;
    invalidReason = base::Format("更新url获取失败：{0}", queryContent);
    return false;
}

// ---- the package --------------------------------------------------------------------------------

// "1.2.10" counts as 1210.
static int32_t PackageNumber(std::string version) {
    std::erase(version, '.');
    int32_t number = 0;
    const char* end = version.data() + version.size();
    // Both conditions are needed: "1.2b" becomes "12b", which parses as 12 without an error but
    // stops before the "b". An empty text or a number beyond 32 bits sets the error code.
    if (auto read = std::from_chars(version.data(), end, number); read.ec != std::errc() || read.ptr != end)
        throw std::runtime_error("no package version: " + version);
    return number;
}

// Returns 1 when the update was handed to the device, 0 when the start goes on with the present
// package, and -1 when the device refused the update. Faulty package data is logged and counts as
// 0, so it can't block the start.
int32_t VersionQuery::CheckPkgVertion() const {
    auto isOn = std::dynamic_pointer_cast<JsonBoolean>(
        queryContentTab->GetValue({"param_list", "switch_list", "update_package"}));
    if (!isOn || !isOn->Value) return 0;
    auto text = [&](std::string_view key) { return QueryText({"version_info", "package_info", key}); };
    // For the fields without which no update is possible: unlike text, it throws when the field is
    // absent, and the handler below turns that into 0.
    auto needed = [&](std::string_view key) {
        if (!queryContentTab->GetValue({"version_info", "package_info", key}))
            throw std::runtime_error("the package has no " + std::string(key));
        return text(key);
    };
    try {
        // Read leniently on purpose of the check below: an answer without a version means no
        // update, not an error.
        const std::string newest = text("version");
        if (newest.empty() || PackageNumber(engine::Current().device.appVersion) >= PackageNumber(newest))
            return 0;
        auto size = std::dynamic_pointer_cast<JsonNumber>(
            queryContentTab->GetValue({"version_info", "package_info", "size"}));
        if (!size) throw std::runtime_error("the package's size is no number");
        // The answer's texts still carry their escapes, so they go into the new record as they stand.
        const std::string data = base::Format(
            R"({{"ApkUrl":"{0}","ApkMD5":"{1}","ApkVersion":"{2}","ApkName":"{3}","ApkDesc":"{4}","ApkSize":{5},)"
            R"("Msg":"{6}","ClearCache":false}})",
            needed("url"), needed("md5"), newest, text("name"), text("desc"), base::TruncToInt(size->Value),
            text("msg"));
        return Kestrel::DeviceTool::UpdateApk(data) ? 1 : -1;
    } catch (const std::exception& e) {
        engine::LogError(base::Format("Upgrade APK Error!!!!：{0}", e.what()));
        return 0;
    }
}

// ---- the update server --------------------------------------------------------------------------

std::string VersionQuery::UpdateUrlFormat(std::string updateUrl) const {
    if (updateUrl.empty()) return updateUrl;
    // Takes off a single slash so that the endings below match. "x/Web/" becomes "x/Web/Mobile" or
    // "x/Web/PC"; with useDxt it becomes "x/Web/dxt", which no longer ends in "/Web" and gets no
    // further part.
    if (updateUrl.ends_with('/')) updateUrl.pop_back();
    if (loadParams.useDxt) updateUrl += "/dxt";
    if (updateUrl.ends_with("/Web")) updateUrl += loadParams.isMobileWeb ? "/Mobile" : "/PC";
    return updateUrl;
}

void VersionQuery::InitUpdateUrls(const std::string& queryUrl) {
    std::string updateUrl = QueryText({"param_list", "update_url"});
    std::string updateUrl2 = QueryText({"param_list", "update_url2"});
    // The texts still carry their JSON escapes, so an address written as "a\/b" has to lose the
    // backslash to become "a/b".
    for (std::string* url : {&updateUrl, &updateUrl2}) std::erase(*url, '\\');
    if (!loadParams.overrideUpdateUrl.empty()) {
        engine::LogError(base::Format("[WebGLLoader] 注意! 当前正在使用OverrideUpdateUrl, {0}",
                                      loadParams.overrideUpdateUrl));
        updateUrl = loadParams.overrideUpdateUrl;
        // The second address is dropped as well, or a switch of servers could lead away from the
        // override.
        updateUrl2.clear();
    }
    updateUrl = UpdateUrlFormat(updateUrl);
    updateUrl2 = UpdateUrlFormat(updateUrl2);
    WebGLUpdateUrl::Init(updateUrl, updateUrl2, loadParams.setDataCDNFunc);
    WebGLAssetBundleManifest::Clear();
    WebGLLoadCache::Initialize();
    WebGLLoadUtility::Initialize(QueryText({"param_list", "client_ip"}));
    if (loadParams.saveFallbackUrlCallback)
        loadParams.saveFallbackUrlCallback(queryContentTab->GetArrayValue({"param_list", "fallback_url"}));
    engine::LogInfo(base::Format(
        "[WebGLLoader] RequestQueryUrl Success {0}, UpdateUrl = {1}, UpdateUrl2 = {2}, version = {3}",
        queryUrl, updateUrl, updateUrl2, QueryText({"version_info", "assets_info", "version"})));
}

// ---- the content's version ----------------------------------------------------------------------

// One of the texts between the "|".
static std::optional<std::string> Alternative(std::string_view all, int index) {
    // In "7_a|8_b" index 0 gives "7_a", index 1 gives "8_b" and index 2 gives nothing. Index 0 has
    // a value even for an empty text, which is why callers dereference it unchecked.
    for (; index > 0; --index) {
        const size_t end = all.find('|');
        if (end == all.npos) return std::nullopt;
        all.remove_prefix(end + 1);
    }
    return std::string(all.substr(0, all.find('|')));
}

// Demands an underscore with something before it: "12_x" passes, "12" and "_x" don't.
static bool HasVersion(const std::string& text) {
    const size_t end = text.find('_');
    return end != text.npos && end > 0;
}

bool VersionQuery::UseVersion(const std::string& alternative) {
    // Keeps what precedes the underscore, so "12_x" gives "12". Without an underscore the whole
    // text is taken, so whoever needs the stricter form asks HasVersion first.
    const std::string version = alternative.substr(0, alternative.find('_'));
    if (version.empty()) return false;
    assetVersion = version;
    WebGLUpdateUrl::SetAssetVersion(assetVersion);
    return true;
}

void VersionQuery::ChooseVersion(const std::string& queryUrl) {
    const std::string all = QueryText({"version_info", "assets_info", "version"});
    if (all.empty() || !loadParams.overrideUpdateUrl.empty()) return LoadVersionTxt();
    auto refuse = [&] {
        engine::LogError(
            base::Format("[WebGLLoader] RequestQueryUrl Fail, version is Invalid {0}  {1}", queryUrl, all));
        steps.OnLoadFail(Step::QueryUrl, "version is Invalid: " + all);
    };
    if (!HasVersion(all)) return refuse();
    struct Choice {
        bool isWanted;
        int index;
        const char* missing;
    };
    // The first alternative is the default; it stays in force when the wanted one is missing,
    // which is logged but doesn't stop the start.
    std::string chosen = *Alternative(all, 0);
    // Only the first wanted choice counts, as the loop ends after it: DXT goes before mobile web,
    // and that before WebGL2. With "7_a|8_b" and only isUseWebGL2 set, index 2 is missing and
    // "7_a" is kept.
    for (const Choice& choice : {
             Choice{loadParams.useDxt, 1,
                    "[WebGLLoader] RequestQueryUrl Fail，使用了DXT格式，却没有指定版本号 {0} {1}"},
             Choice{loadParams.isMobileWeb, 1,
                    "[WebGLLoader] RequestQueryUrl Fail，mobileWeb取不到版本号 {0} {1}"},
             Choice{loadParams.isUseWebGL2, 2,
                    "[WebGLLoader] RequestQueryUrl Fail，使用了WebGL2，却没有指定版本号 {0} {1}"},
         }) {
        if (!choice.isWanted) continue;
        if (auto wanted = Alternative(all, choice.index))
            chosen = *wanted;
        else
            engine::LogError(base::Format(choice.missing, queryUrl, all));
        break;
    }
    if (!UseVersion(chosen)) return refuse();
    engine::LogInfo(base::Format("[WebGLLoader] useVersion = {0}", assetVersion));
    steps.OnLoadStepSuccess(Step::VersionTxt);
}

void VersionQuery::LoadVersionTxt() {
    // Without asset bundles no content version is needed, so the step succeeds with none set.
    if (!loadParams.isLoadAssetBundle) return steps.OnLoadStepSuccess(Step::VersionTxt);
    WebGLLoadUtility::DelDiskCacheFile("version.txt");
    const std::string updateUrl = WebGLUpdateUrl::GetUpdateUrl();
    // A new address each time, so that nothing on the way answers from a cache.
    const int32_t unique = std::uniform_int_distribution(1, 999999)(engine::Current().random);
    const std::string url = base::Format("{0}/version.txt?version={1}", updateUrl, unique);
    steps.OnLoadStepStart(Step::VersionTxt);
    auto complete = [=, this](bool ok, const std::string& text) {
        if (!steps.IsLoading()) return;
        if (ok) return OnVersionTxt(url, text);
        // The address asked is passed along, not the current one. When the switch succeeds, the
        // new call reads GetUpdateUrl again and so asks the other server.
        if (steps.failedUrls->SwitchFrom(updateUrl)) return LoadVersionTxt();
        engine::LogError(base::Format("[WebGLLoader] LoadVersionTxt Fail {0}", url));
        steps.OnLoadFail(Step::VersionTxt, "");
    };
    WebGLLoadUtility::RequestGet(url, complete, 8, 60, 1 << 20, steps.failedUrls->HasNext(updateUrl));
}

void VersionQuery::OnVersionTxt(const std::string& url, const std::string& text) {
    std::string version = *Alternative(text, 0);
    // Of the choices made in ChooseVersion only DXT is heeded here; mobile web and WebGL2 use the
    // first alternative of this file.
    if (loadParams.useDxt) {
        if (auto wanted = Alternative(text, 1))
            version = *wanted;
        else
            engine::LogError(base::Format(
                "[WebGLLoader] LoadVersionTxt 失败，使用了DXT格式，却没有指定版本号, {0}", text));
    }
    // HasVersion keeps out an answer that isn't a version list: UseVersion alone would accept a
    // text without an underscore and set it as the version.
    if (HasVersion(version) && UseVersion(version)) return steps.OnLoadStepSuccess(Step::VersionTxt);
    engine::LogError(
        base::Format("[WebGLLoader] LoadVersionTxt Fail, version is Invalid {0}  {1}", url, version));
    steps.OnLoadFail(Step::VersionTxt, "");
}

}  // namespace QelEngine::WebGL
