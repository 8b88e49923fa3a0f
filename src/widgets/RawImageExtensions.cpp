#include "widgets/RawImageExtensions.h"

#include "base/Format.h"
#include "core/Scheduler.h"
#include "engine/Engine.h"
#include "engine/Http.h"

static engine::Routine RoutineLoadUrlImg(engine::Ref<RawImage> image, std::string url,
                                         Callback_Texture complete) {
    engine::Fetch fetch({.url = url, .timeoutSeconds = 0});
    co_await fetch;
    const engine::HttpResponse& response = fetch.Response();
    if (!response.Ok()) {
        engine::LogError(response.error);
        co_return;
    }
    if (!image) co_return;
    auto texture = engine::CreateAsset<engine::Texture>(url);
    if (!texture->LoadImage(*response.body)) {
        engine::DestroyImmediate(texture);
        engine::LogError(base::Format("LoadSprite {0} for RawIamge is not a image.", url));
        co_return;
    }
    image->SetTexture(texture);
    image->SetEnabled(true);
    complete(texture);
}

void RawImageExtensions::LoadUrlImg(const engine::Ref<RawImage>& image, const std::string& url,
                                    const Callback_Texture& complete) {
    if (!url.empty()) Kestrel::Scheduler::RunRoutine(RoutineLoadUrlImg(image, url, complete));
}
