/*
 * Binds the web audio player under the same volume, music and clip names that the mini-game host
 * players use. PlayAudioClipInId may omit its last argument, and no Update or OnGameStop is bound.
 */
#include "audio/WebGLWebAudio.h"

#include "script/Binding.h"

using QelEngine::WebGL::WebGLWebAudio;

void BindWebGLWebAudio(script::ClassTree& tree) {
    tree.Class<WebGLWebAudio>()
        .Fn<&WebGLWebAudio::Initialize>("Initialize")
        .Fn<&WebGLWebAudio::SetVolume>("SetVolume")
        .Fn<&WebGLWebAudio::PlayBgmInId>("PlayBgmInId")
        .Fn<&WebGLWebAudio::PlayBgm>("PlayBgm")
        .Fn<&WebGLWebAudio::StopBgm>("StopBgm")
        .Fn<script::Opt<&WebGLWebAudio::PlayAudioClipInId, script::none>>("PlayAudioClipInId")
        .Fn<&WebGLWebAudio::StopAudioClip>("StopAudioClip");
}
// This type and the setting type below are registered without members, so they add no calls.
void BindAudioSourceItem(script::ClassTree& tree) { tree.Class<WebGLWebAudio::AudioSourceItem>(); }
void BindWebGLWXAudioSetting(script::ClassTree& tree) { tree.Class<WebGLWXAudioSetting>(); }
