/*
 * Puts the picture that url names into a RawImage. SetURL and OnEnable lead to ChangeURL, which
 * sends addresses with a scheme through PictureRoutine and reads others from disk on the spot; a
 * result from either way goes to Show, which hands the picture over and then applies the size,
 * ratio and visibility flags. An empty url goes straight to Show with no picture, which clears the
 * image.
 */
#include "widgets/images/LoadRawImageURL.h"

#include <system_error>

#include "base/Files.h"
#include "base/Numbers.h"
#include "core/Scheduler.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"
#include "engine/SceneObject.h"
#include "ui/layout/AspectRatioFitter.h"
#include "widgets/images/PictureRoutine.h"

namespace Kestrel {

using Picture = engine::Ref<engine::Texture>;

void LoadRawImageURL::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("url", url);
    v("autoFitNativeSize", autoFitNativeSize);
    v("autoUpdateAspectRatio", autoUpdateAspectRatio);
    v("autoDisable", autoDisable);
}

void LoadRawImageURL::Awake() {
    if (!rawImage) rawImage = Owner().Get<RawImage>();
}
void LoadRawImageURL::OnEnable() {
    // An image that already has a texture keeps it, so enabling the object again does not reload
    // it.
    if (!rawImage || rawImage->Texture()) return;
    if (!url.empty())
        ChangeURL(url);
    else
        Show(nullptr);
}
void LoadRawImageURL::OnDestroy() { Show(nullptr); }

void LoadRawImageURL::SetURL(const std::string& value) {
    if (url == value) return;
    url = value;
    if (url.empty())
        Show(nullptr);
    else
        ChangeURL(url);
}

void LoadRawImageURL::ChangeURL(const std::string& from) {
    Awake();  // the address may be set before it woke
    if (autoDisable && rawImage && !rawImage->Texture()) rawImage->SetEnabled(false);  // else it is white
    if (from.find("://") != from.npos) {
        Scheduler::RunRoutine(PictureRoutine(from, [self = engine::Ref<LoadRawImageURL>(this), from](
                                                       const Picture& picture, const std::string& error) {
            if (!error.empty()) engine::LogError("Load image from url failed: " + error);
            // With A set and then B, the answer for A is dropped here, whichever arrives first. A
            // failed transfer for the current address still gets to Show, with no picture, and
            // clears the image.
            if (self && self->url == from) self->Show(picture);
        }));
        return;
    }
    const auto bytes = base::ReadBytes(from);
    // An unreadable file throws before Show is reached, while bytes that LoadImage refuses end in
    // Show with no picture.
    if (!bytes) throw std::system_error(std::make_error_code(std::errc::no_such_file_or_directory), from);
    auto texture = engine::CreateAsset<engine::Texture>(from);
    if (texture->LoadImage(*bytes)) {
        texture->wrapMode = engine::WrapMode::Clamp;
    } else {
        engine::DestroyImmediate(texture);
        texture = nullptr;
    }
    Show(texture);
}

void LoadRawImageURL::Show(const Picture& picture) {
    Awake();  // the address may be set before it woke
    if (!rawImage) return;
    ShowPicture(rawImage, picture);
    if (autoDisable) rawImage->SetEnabled(bool(picture));
    if (!picture) return;
    if (autoFitNativeSize) rawImage->SetNativeSize();
    if (!autoUpdateAspectRatio) return;
    if (const auto fitter = rawImage->Get<AspectRatioFitter>())
        fitter->SetAspectRatio(base::SafeRatio(float(picture->width), float(picture->height)));
}

}  // namespace Kestrel
