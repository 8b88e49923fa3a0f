/*
 * Gives each volume component its table of parameters, so that code holding only the base class
 * can reach the settings by name. A constructor fills the inherited list with pairs of a text key
 * and the address of the member it stands for. The addresses point into the object itself, so they
 * hold only while it lives where it was constructed. A setting left out of its list still works in
 * C++ but can't be found by name.
 */
#include "render/PostVolumes.h"

namespace QelEngine {

AmbientOcclusion::AmbientOcclusion() {
    // The keys repeat the members' spelling exactly, "quaility" included; a key respelled here
    // alone would no longer match data written with the present one.
    parameters = {{"openSSAO", &openSSAO}, {"mode", &mode},           {"radius", &radius},
                  {"quaility", &quaility}, {"intensity", &intensity}, {"color", &color}};
}

Bloom::Bloom() {
    parameters = {{"threshold", &threshold},
                  {"intensity", &intensity},
                  {"scatter", &scatter},
                  {"clamp", &clamp},
                  {"tint", &tint},
                  {"dirtTexture", &dirtTexture},
                  {"dirtIntensity", &dirtIntensity}};
}

ColorAdjustments::ColorAdjustments() {
    parameters = {{"postExposure", &postExposure},
                  {"colorFilter", &colorFilter},
                  {"hueShift", &hueShift},
                  {"saturation", &saturation},
                  {"contrast", &contrast}};
}
bool ColorAdjustments::IsActive() const {
    // Zero is neutral for these four and negative values count too: contrast at -20 alone makes
    // this true.
    return postExposure.value != 0 || contrast.value != 0 || hueShift.value != 0 || saturation.value != 0;
}

ColorLookup::ColorLookup() { parameters = {{"texture", &texture}, {"contribution", &contribution}}; }

DepthOfField::DepthOfField() {
    parameters = {{"mode", &mode},
                  {"gaussianStart", &gaussianStart},
                  {"gaussianEnd", &gaussianEnd},
                  {"gaussianMaxRadius", &gaussianMaxRadius},
                  {"focusDistance", &focusDistance},
                  {"aperture", &aperture},
                  {"focalLength", &focalLength},
                  {"blurFactor", &blurFactor},
                  {"kernelSize", &kernelSize}};
}

Distortion::Distortion() {
    parameters = {{"mode", &mode},
                  {"waveStrength", &waveStrength},
                  {"totalFactor", &totalFactor},
                  {"waveWith", &waveWith}};
}

Tonemapping::Tonemapping() {
    parameters = {{"mode", &mode},       {"factorA", &factorA},       {"factorB", &factorB},
                  {"factorC", &factorC}, {"factorD", &factorD},       {"factorE", &factorE},
                  {"factorF", &factorF}, {"whiteLevel", &whiteLevel}, {"whiteClip", &whiteClip}};
}

WhiteBalance::WhiteBalance() { parameters = {{"temperature", &temperature}, {"tint", &tint}}; }

}  // namespace QelEngine
