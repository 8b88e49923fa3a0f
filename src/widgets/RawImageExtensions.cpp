/*
 * Fetches a picture by address through a scheduled routine, whose callback logs a failure or shows
 * the texture on the image and then tells the caller.
 */
#include "widgets/RawImageExtensions.h"

#include "base/Format.h"
#include "core/Scheduler.h"
#include "engine/Log.h"
#include "widgets/images/PictureRoutine.h"

void RawImageExtensions::LoadUrlImg(const engine::Ref<RawImage>& image, const std::string& url,
                                    const Callback_Texture& complete) {
    if (url.empty()) return;
    auto done = [=](const engine::Ref<engine::Texture>& texture, const std::string& error) {
        if (!texture)
            return engine::LogError(
                error.empty() ? base::Format("LoadSprite {0} for RawIamge is not a image.", url) : error);
        // The image may be gone by the time the picture arrives; `complete` is not called then.
        if (!image) return;
        ShowPicture(image, texture);
        image->SetEnabled(true);
        complete(texture);
    };
    Kestrel::Scheduler::RunRoutine(PictureRoutine(url, done));
}
