#include "widgets/RawImageExtensions.h"

#include "base/Format.h"
#include "core/Scheduler.h"
#include "engine/Engine.h"
#include "engine/Http.h"

static engine::Routine RoutineLoadUrlImg(engine::Ref<RawImage> image, std::string url,
                                         Callback_Texture complete) {
    struct Sent {
        std::shared_ptr<engine::HttpTransfer> transfer;
        ~Sent() { transfer->Abort(); }  // also when the routine is given up
    };
    Sent sent{engine::Current().http->Get(url, 0)};
    engine::Until ended{[transfer = sent.transfer] { return transfer->IsDone(); }};
    co_await ended;
    const engine::HttpResponse& response = sent.transfer->Response();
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
    image->texture = texture;
    image->SetEnabled(true);
    complete(texture);
}

void RawImageExtensions::LoadUrlImg(const engine::Ref<RawImage>& image, const std::string& url,
                                    const Callback_Texture& complete) {
    if (!url.empty()) Kestrel::Scheduler::RunRoutine(RoutineLoadUrlImg(image, url, complete));
}
