/*
 * Passes every field of the asset and of its two nested structs to a visitor under the field's own
 * name. A new field stays unknown to the visitor until it is added here.
 */
#include "audio/WebGLWXAudioSetting.h"

#include "engine/FieldVisitor.h"

void WebGLWXAudioSetting::Mixer::Fields(engine::FieldVisitor& v) {
    v("name", name);
    v("volume", volume);
}

void WebGLWXAudioSetting::AudioCliptem::Fields(engine::FieldVisitor& v) {
    v("path", path);
    v("md5", md5);
    v("ext", ext);
    v("size", size);
    v("length", length);
    v("isUnloadNow", isUnloadNow);
    v("lowQualityPath", lowQualityPath);
    v("minQualityPath", minQualityPath);
    v("mixerGroup", mixerGroup);
}

void WebGLWXAudioSetting::Fields(engine::FieldVisitor& v) {
    v("mixerList", mixerList);
    v("audioList", audioList);
}
