/*
 * Fetches pictures in a coroutine and keeps a list of which image was given which texture. With
 * each ShowPicture the list is gone over: the bytes of entries out of use add up, and at 16 MiB
 * the engine is told to unload unused assets. So 10 MiB dropped now and 6 MiB later bring one
 * unload.
 */
#include "widgets/images/PictureRoutine.h"

#include <vector>

#include "delivery/WebGLMemory.h"
#include "engine/Engine.h"
#include "engine/Http.h"

static constexpr int64_t MaxUnusedBytes = 16 << 20;

namespace {

struct ShownPicture {
    engine::Ref<RawImage> image;
    int32_t textureId;
    int32_t size;  // bytes

    // Compared by id, so the list itself holds no texture in use. An image that is gone counts as
    // showing nothing.
    bool IsShown() const { return image && image->Texture().InstanceId() == textureId; }
};
std::vector<ShownPicture> shownPictures;
int64_t unusedBytes = 0;  // since the last sweep

}  // namespace

// Scripts change and destroy images by themselves, and may go on showing a picture elsewhere: only a sweep
// knows which ones can go.
static void SweepUnused() {
    std::erase_if(shownPictures, [](const ShownPicture& picture) {
        if (picture.IsShown()) return false;
        unusedBytes += picture.size;
        return true;
    });
    if (unusedBytes < MaxUnusedBytes) return;
    unusedBytes = 0;
    engine::Current().UnloadUnusedAssets();
}

void ShowPicture(const engine::Ref<RawImage>& image, const engine::Ref<engine::Texture>& picture) {
    // Set before the sweep, so that the picture it replaces is already counted as out of use.
    image->SetTexture(picture);
    SweepUnused();
    if (picture)
        shownPictures.push_back(
            {image, picture.InstanceId(), QelEngine::WebGL::WebGLMemory::CalcAssetMemSize(picture)});
}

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
    // One use means that only this routine still holds it.
    if (texture && texture.Untyped().Uses() == 1) engine::DestroyImmediate(texture);  // it came too late
}
