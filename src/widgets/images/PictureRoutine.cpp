#include "widgets/images/PictureRoutine.h"

#include "engine/Http.h"

engine::Routine PictureRoutine(std::string url, PictureDone done) {
    engine::Fetch fetch({.url = url, .timeoutSeconds = 0});
    co_await fetch;
    const engine::HttpResponse& response = fetch.Response();
    if (!response.Ok()) {
        done(nullptr, response.error);
        co_return;
    }
    auto texture = engine::CreateAsset<engine::Texture>(url);
    if (!texture->LoadImage(*response.body)) {
        engine::DestroyImmediate(texture);
        texture = nullptr;
    }
    done(texture, "");
}
