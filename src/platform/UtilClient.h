// Plain web requests, a store of values and a few helpers that scripts call directly.
#pragma once

#include <string>
#include <vector>

#include "engine/Http.h"
#include "engine/Texture.h"
#include "script/CallbackTypes.h"

class UtilClient {
public:
    // The values stay for the whole process.
    static void CacheData(const std::string& key, const ScriptValue& value);
    static ScriptValue GetCacheData(const std::string& key);

    // The engine core hosts them: what is under way when it stops never calls back. `timeout` in seconds.
    static void RequestGet(const std::string& url, const Callback_bool_string& complete = {},
                           int32_t timeout = 60);
    static void RequestPost(const std::string& url, const std::string& postData,
                            const Callback_bool_string& complete = {}, int32_t timeout = 60);
    static void RequestPostForm(const std::string& url, std::vector<engine::HttpFile> form,
                                const Callback_bool_string& complete = {}, int32_t timeout = 60);
    // Not supported: both only tell the log.
    static void Download(const std::string& url, const std::string& path,
                         const Callback_bool_string& complete = {}, int32_t timeout = 60);
    static bool Upload(const std::string& url, const std::string& path,
                       const Callback_bool_string& complete = {}, int32_t timeout = 60);

    // The picture's own size counts, once it could be decoded. Null, with an error in the log, for a text
    // that is no Base64.
    static engine::Ref<engine::Texture> Base64StringToTexture(std::string base64Str, int32_t width,
                                                              int32_t height);
    // The floor within half of `height` above and below the position; the origin when there is none.
    static engine::Vector3 GetFloorY(engine::Vector3 basePos, float height);
};
