// The players of the mini-game hosts.
#include "audio/WebGLByteGameAudio.h"
#include "audio/WebGLHWQuickAudio.h"
#include "audio/WebGLWXAudio.h"
#include "script/Binding.h"

void BindWebGLWXAudio(script::ClassTree& tree) {
    // When a script omits the last argument of PlayAudioClipInId, none is used. The two players
    // further down bind that call without an Opt wrapper.
    tree.Class<WebGLWXAudio>()
        .Fn<&WebGLWXAudio::Initialize>("Initialize")
        .Fn<&WebGLWXAudio::OnGameStop>("OnGameStop")
        .Fn<&WebGLWXAudio::SetVolume>("SetVolume")
        .Fn<&WebGLWXAudio::Update>("Update")
        .Fn<&WebGLWXAudio::PlayBgmInId>("PlayBgmInId")
        .Fn<&WebGLWXAudio::PlayBgm>("PlayBgm")
        .Fn<&WebGLWXAudio::StopBgm>("StopBgm")
        .Fn<script::Opt<&WebGLWXAudio::PlayAudioClipInId, script::none>>("PlayAudioClipInId")
        .Fn<&WebGLWXAudio::StopAudioClip>("StopAudioClip");
}
// The nested type is registered without members, so scripts gain the type itself but no calls on
// it from this line.
void BindClipItem(script::ClassTree& tree) { tree.Class<WebGLWXAudio::ClipItem>(); }

void BindWebGLByteGameAudio(script::ClassTree& tree) {
    // The members are named without an ampersand, which C++ accepts for static members only.
    // Turning one into an ordinary method would mean writing its address here, as the class above
    // does. The script names match those of WebGLWXAudio one for one.
    tree.Class<WebGLByteGameAudio>()
        .Fn<WebGLByteGameAudio::Initialize>("Initialize")
        .Fn<WebGLByteGameAudio::OnGameStop>("OnGameStop")
        .Fn<WebGLByteGameAudio::SetVolume>("SetVolume")
        .Fn<WebGLByteGameAudio::Update>("Update")
        .Fn<WebGLByteGameAudio::PlayBgmInId>("PlayBgmInId")
        .Fn<WebGLByteGameAudio::PlayBgm>("PlayBgm")
        .Fn<WebGLByteGameAudio::StopBgm>("StopBgm")
        .Fn<WebGLByteGameAudio::PlayAudioClipInId>("PlayAudioClipInId")
        .Fn<WebGLByteGameAudio::StopAudioClip>("StopAudioClip");
}

void BindWebGLHWQuickAudio(script::ClassTree& tree) {
    // This player has no Initialize, OnGameStop or Update, unlike the two above, so a script that
    // drives the players through a common set of names can rely only on the volume, music and clip
    // calls.
    tree.Class<WebGLHWQuickAudio>()
        .Fn<WebGLHWQuickAudio::SetVolume>("SetVolume")
        .Fn<WebGLHWQuickAudio::PlayBgmInId>("PlayBgmInId")
        .Fn<WebGLHWQuickAudio::PlayBgm>("PlayBgm")
        .Fn<WebGLHWQuickAudio::StopBgm>("StopBgm")
        .Fn<WebGLHWQuickAudio::PlayAudioClipInId>("PlayAudioClipInId")
        .Fn<WebGLHWQuickAudio::StopAudioClip>("StopAudioClip");
}
