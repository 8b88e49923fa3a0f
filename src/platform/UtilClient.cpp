/*
 * Sends web requests for the scripts and keeps values for them in one map. Each kind of request
 * logs itself without its query, fills in an HttpRequest and hands it to Start, which runs
 * Exchange as a routine of the engine core. Exchange waits for the answer and calls back, unless
 * another run has begun meanwhile. The picture and floor helpers share no state with the rest.
 */
#include "platform/UtilClient.h"

#include <map>

#include "base/Base64.h"
#include "base/Format.h"
#include "base/Parse.h"
#include "core/QELEngine.h"
#include "core/RunNumber.h"
#include "core/WebGLLoginLog.h"
#include "engine/Engine.h"

using engine::HttpRequest;
using QelEngine::WebGL::WebGLLoginLog;

// ---- values for the scripts ---------------------------------------------------------------------

static std::map<std::string, ScriptValue> cacheDataDic;

void UtilClient::CacheData(const std::string& key, const ScriptValue& value) {
    // An empty map means that no hook is waiting, since single values are never removed. So the
    // hook is added once, with the first value, and the scripts' values are let go when the engine
    // quits, not at the end of the process.
    if (cacheDataDic.empty()) engine::Current().onQuit.push_back([] { cacheDataDic.clear(); });
    cacheDataDic[key] = value;
}
ScriptValue UtilClient::GetCacheData(const std::string& key) {
    // Looks up with find, because the index operator would add an entry for a missing key. An
    // unknown key gives an empty ScriptValue.
    auto found = cacheDataDic.find(key);
    return found == cacheDataDic.end() ? ScriptValue() : found->second;
}

// ---- requests -----------------------------------------------------------------------------------

static engine::Routine Exchange(HttpRequest request, Callback_bool_string complete) {
    // Taken before the wait and compared after it: an answer that arrives in a later run must not
    // reach a callback of the earlier one. The routine takes its parameters by value, since
    // references could dangle once it has been suspended.
    const int32_t run = RunNumber::Current();
    engine::Fetch fetch(std::move(request));
    co_await fetch;
    if (run != RunNumber::Current()) co_return;  // the host goes only with the next frame
    const engine::HttpResponse& response = fetch.Response();
    // The callback's text is the body on success and the error's text otherwise.
    complete(response.Ok(), response.Ok() ? response.Text() : response.error);
}

static void Start(HttpRequest request, const Callback_bool_string& complete) {
    QelEngine::QELEngine::ExecuteStartRoutine(Exchange(std::move(request), complete));
}

// What is sent may be secret: the log tells only where to, and how much was posted.
static void LogRequest(const std::string& url) {
    // Asked first, so that no text is put together while the log is off.
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogWWW(base::Format("[UtilClient] WWW : {0}", base::WithoutQuery(url)), 0);
}
static void LogPost(const std::string& url, const std::string& what) {
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogWWW(base::Format("[UtilClient] WWW : {0}, {1}", base::WithoutQuery(url), what), 0);
}

// Encodes the text as one form value, so '=' and '&' are encoded too. A space counts as plain at
// first and becomes '+' only at the end, when a plus sign of the text itself has already been
// percent-encoded and can't be confused with it. "a b!" turns into "a b%21" and then "a+b%21".
static std::string FormEncoded(std::string_view text) {
    auto isPlain = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
               std::string_view("-_.* ").find(c) != std::string_view::npos;
    };
    return base::ReplaceAll(base::PercentEncode(text, isPlain), " ", "+");
}

void UtilClient::RequestGet(const std::string& url, const Callback_bool_string& complete, int32_t timeout) {
    LogRequest(url);
    Start({.url = url, .timeoutSeconds = timeout}, complete);
}
void UtilClient::RequestPost(const std::string& url, const std::string& postData,
                             const Callback_bool_string& complete, int32_t timeout) {
    // Counts the bytes before the encoding, so the body sent can be longer.
    LogPost(url, base::Format("{0} bytes", postData.size()));
    Start({.url = url, .timeoutSeconds = timeout, .isPost = true, .body = FormEncoded(postData)}, complete);
}
void UtilClient::RequestPostForm(const std::string& url, std::vector<engine::HttpFile> form,
                                 const Callback_bool_string& complete, int32_t timeout) {
    // Must come before the form is moved into the request, which may leave the vector empty.
    LogPost(url, base::Format("a form of {0} files", form.size()));
    Start({.url = url, .timeoutSeconds = timeout, .isPost = true, .files = std::move(form)}, complete);
}

void UtilClient::Download(const std::string& url, const std::string&, const Callback_bool_string&, int32_t) {
    LogRequest(url);
    engine::LogError(base::Format("[Util3D]Download不支持, {0}", base::WithoutQuery(url)));
}
bool UtilClient::Upload(const std::string& url, const std::string&, const Callback_bool_string&, int32_t) {
    engine::LogError(base::Format("[Util3D]Upload不支持, {0}", base::WithoutQuery(url)));
    return false;
}

// ---- pictures and floors ------------------------------------------------------------------------

static void RemoveAll(std::string& text, std::string_view part) {
    // The search goes on from the cut itself, since the rest of the text has moved up to that
    // place.
    for (size_t at = 0; (at = text.find(part, at)) != text.npos;) text.erase(at, part.size());
}

engine::Ref<engine::Texture> UtilClient::Base64StringToTexture(std::string base64Str, int32_t width,
                                                               int32_t height) {
    // A text without such a prefix passes unchanged. The prefixes can't match inside the picture's
    // data, because Base64 has no colon, semicolon or comma.
    for (const char* prefix : {"data:image/png;base64,", "data:image/jpg;base64,", "data:image/jpeg;base64,"})
        RemoveAll(base64Str, prefix);
    try {
        const std::string bytes = base::DecodeBase64(base64Str);
        auto texture = engine::CreateAsset<engine::Texture>();
        // Set before the load, so that a decoded picture can replace them with its own size.
        texture->width = width;
        texture->height = height;
        texture->LoadImage({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        return texture;
    } catch (const std::exception& e) {
        engine::LogError(base::Format("[Base64StringToTexture] Fail {0}", e.what()));
        return nullptr;
    }
}

engine::Vector3 UtilClient::GetFloorY(engine::Vector3 basePos, float height) {
    const engine::Vector3 up{0, 1, 0};
    // The ray starts half the height above the position and goes down the full height: for y = 10
    // and a height of 4 it covers 12 down to 8. The result is the whole point hit, not just its y.
    auto hit = engine::Current().physics.Raycast(basePos + up * (height / 2), up * -1, height);
    return hit ? hit->point : engine::Vector3();
}
