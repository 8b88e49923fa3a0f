#include "platform/UtilClient.h"

#include "script/Binding.h"

// The time-out may follow at once when there is no callback.
static void Get(const std::string& url, int32_t timeout) { UtilClient::RequestGet(url, {}, timeout); }
static void Post(const std::string& url, const std::string& postData, int32_t timeout) {
    UtilClient::RequestPost(url, postData, {}, timeout);
}

void BindUtilClient(script::ClassTree& tree) {
    using script::none;
    using script::Opt;
    tree.Library("UtilClient")
        .Fn<&UtilClient::CacheData>("CacheData")
        .Fn<&UtilClient::GetCacheData>("GetCacheData")
        .Fn<&Get, Opt<&UtilClient::RequestGet, none, 60>>("RequestGet")
        .Fn<&Post, Opt<&UtilClient::RequestPost, none, 60>>("RequestPost")
        .Fn<Opt<&UtilClient::Download, 60>>("Download")
        .Fn<Opt<&UtilClient::Upload, 60>>("Upload")
        .Fn<&UtilClient::Base64StringToTexture>("Base64StringToTexture")
        .Fn<&UtilClient::GetFloorY>("GetFloorY");
}
