/*
 * Drives one pooled audio source for each playing item. The constructor takes the source from the
 * pool, SetUp loads a variant into the source and its player, Update moves them on, and FinshAudio
 * lowers the item's counts and gives the source back. FinshAudio has to come once, after the last
 * Update, or the counts and the pool go wrong.
 */
#include "audio/AudioControllers.h"

#include <utility>

namespace Kestrel {

// One shared instance will do, as it has no state; AudioItem::Play also compares with it to tell a
// refusal.
const std::shared_ptr<IAudioController>& AudioDummyController::Default() {
    static const std::shared_ptr<IAudioController> instance = std::make_shared<AudioDummyController>();
    return instance;
}

// ---- what both have in common -------------------------------------------------------------------

AudioSourceController::AudioSourceController(engine::Ref<AudioItem> i, Pool p)
    : item(std::move(i)), pool(std::move(p)), source(pool->Allocate(item->Name())) {
    player.source = source;
}

void AudioSourceController::SetPosition(engine::Vector3 position) {
    if (source) source->Transform().SetPosition(position);
}

void AudioSourceController::FinshAudio() {
    if (item) item->ReducePlayingCount(*this);
    // The controller's own reference is used, since the player's is null once it has stopped.
    pool->Free(source);
}

void AudioSourceController::SetUp(const AudioSubItem& subItem) {
    item->SetupAudioSource(*source, subItem);
    // AudioItemPlayer::End() clears the player's source, so each new variant has to hand it over
    // again.
    player.source = source;
    player.delay = item->Delay() + subItem.GetDelay();
    player.fadeinTime = subItem.fadeInTime;
    player.fadeoutTime = subItem.fadeOutTime;
}

void AudioSourceController::Follow() const {
    if (!trans3D || !source) return;
    source->Transform().SetPosition(trans3D->Position());
    source->Transform().SetRotation(trans3D->Rotation());
    source->Transform().SetWorldScale(trans3D->WorldScale());
}

// ---- one variant --------------------------------------------------------------------------------

AudioSingleController::AudioSingleController(engine::Ref<AudioItem> i, Pool p, const AudioSubItem& subItem,
                                             bool loop)
    : AudioSourceController(std::move(i), std::move(p)) {
    SetUp(subItem);
    source->SetLoop(loop);
}

void AudioSingleController::Update() {
    Follow();
    player.Update();
}

// ---- all in turn --------------------------------------------------------------------------------

AudioSequenceController::AudioSequenceController(engine::Ref<AudioItem> i, Pool p)
    : AudioSourceController(std::move(i), std::move(p)), subItems(item->subItems) {
    // A pooled source keeps the loop flag of its last use, and a looping clip wouldn't end by
    // itself to let the next one in.
    source->SetLoop(false);
}

void AudioSequenceController::Play() {
    stopped = false;
    playIndex = 0;
    PlayCurrent();
}

void AudioSequenceController::PlayCurrent() {
    SetUp(subItems[playIndex]);
    player.Play();
}

void AudioSequenceController::Stop() {
    stopped = true;
    player.Stop();
}

void AudioSequenceController::Update() {
    if (!item || !source) stopped = true;  // unloaded, or destroyed with its surroundings
    if (stopped && !player.IsPlaying()) return;
    Follow();
    player.Update();
    // Fades out ahead of the end: with 2 seconds of fade and a clip of 10, it starts at 8. Without
    // the IsFadeout check each frame would start the fade again.
    if (player.fadeoutTime >= TimeToEnd() && !player.IsFadeout()) player.Stop();
    if (stopped || player.IsPlaying()) return;
    // Of 3 variants: 0, 1, 2, then 0 again.
    playIndex = (playIndex + 1) % subItems.size();
    PlayCurrent();
}

}  // namespace Kestrel
