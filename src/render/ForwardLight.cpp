/*
 * Turns a camera's visible lights into shader globals. The state is cleared when the frame begins;
 * at each camera's render step the main light's index is found first, because the renumbering and
 * both setups depend on it. The numbers written to the index map must agree with the slots that
 * SetupAdditionalLightConstants fills, so the two have to skip and stop alike. LightProbeUtility
 * stands apart and packs light probes into a property block.
 */
#include "render/ForwardLight.h"

#include "engine/Engine.h"
#include "render/RenderPipelineUtil.h"
#include "render/ShaderNames.h"

namespace QelEngine {

using engine::LightType;
using engine::Vector3;
using engine::Vector4;

void ForwardLight::Execute(ProcessStep processStep, PipelineContext& context) {
    if (processStep == ProcessStep::MonitorRenderBegin) return ClearLightState();
    if (processStep != ProcessStep::CamerRender) return;
    context.mainLightIndex = RenderPipelineUtil::GetMainLightIndex(context);
    engine::Commands commands("Setup Light Constants");
    ReSetupLightIndices(context);
    SetupMainLightConstants(*commands, context);
    SetupAdditionalLightConstants(*commands, context);
}

void ForwardLight::ClearLightState() {
    engine::Commands commands("ClearLightState");
    commands->SetGlobalVector(ids.AdditionalLightsCount, {});
    commands->SetKeyword(ShaderKeywordStrings::AdditionalLightsPixel, false);
    commands->SetKeyword(ShaderKeywordStrings::MixedLightingSubtractive, false);
    commands->SetGlobalVector(ids.MainLightDirection, {});
    commands->SetGlobalVector(ids.MainLightColor, {});
}

// Objects number their lights without the main one, and only as far as the arrays reach.
void ForwardLight::ReSetupLightIndices(PipelineContext& context) {
    // Edits the culling results in place, so it must run once for each result: a second run would
    // subtract again. With a map of 0, 1, 2, 3 and the main light at 1, it becomes 0, -1, 1, 2,
    // which are the slots that lights 0, 2 and 3 get below.
    std::vector<int32_t>& map = context.cullingResults->lightIndexMap;
    int32_t additional = 0, removed = 0;
    size_t i = 0;
    for (; i < map.size() && additional < maxAdditionalLightCount; ++i) {
        if (int32_t(i) == context.mainLightIndex) {
            map[i] = -1;
            ++removed;
        } else {
            map[i] -= removed;
            ++additional;
        }
    }
    // For a map that starts as its own indices, with the main light at 0, entries 1 to 32 become 0
    // to 31 and those from 33 on end as -1.
    for (; i < map.size(); ++i) map[i] = -1;
}

static Vector3 Forward(const engine::VisibleLight& light) { return light.localToWorld.Direction({0, 0, 1}); }

void ForwardLight::SetupMainLightConstants(engine::CommandBuffer& commands, const PipelineContext& context) {
    const auto& lights = context.cullingResults->visibleLights;
    if (context.mainLightIndex < 0 || size_t(context.mainLightIndex) >= lights.size()) return;
    const engine::VisibleLight& main = lights[size_t(context.mainLightIndex)];
    if (main.type != LightType::Directional) return;
    // A directional light shines along its forward axis, so the negated axis points towards the
    // light.
    const Vector3 toLight = engine::Normalized(Forward(main) * -1),
                  view = context.camera->Transform().Forward();
    commands.SetGlobalVector(ids.MainLightDirection, {toLight.x, toLight.y, toLight.z, 0});
    commands.SetGlobalVector(ids.MainLightDirectionForCamera, {view.x, -view.y, view.z, 0});
    commands.SetGlobalColor(ids.MainLightColor, main.finalColor);
    commands.SetGlobalFloat(ids.MainLightInstensity, main.light->intensity);
    if (main.light->baking == engine::LightBaking::Subtractive &&
        main.light->shadows != engine::LightShadows::None)
        commands.SetKeyword(ShaderKeywordStrings::MixedLightingSubtractive, true);
}

void ForwardLight::SetupAdditionalLightConstants(engine::CommandBuffer& commands, PipelineContext& context) {
    const auto& lights = context.cullingResults->visibleLights;
    int32_t count = 0;
    for (size_t i = 0; i < lights.size() && count < maxAdditionalLightCount; ++i) {
        // The main light takes no slot, which keeps the slots dense and in step with the
        // renumbered map.
        if (int32_t(i) == context.mainLightIndex) continue;
        const engine::VisibleLight& light = lights[i];
        const size_t slot = size_t(count++);
        additionalLightColors[slot] = {light.finalColor.r, light.finalColor.g, light.finalColor.b,
                                       light.finalColor.a};
        if (light.type == LightType::Directional) {
            const Vector3 toLight = Forward(light) * -1;
            // A w of 0 marks a direction. The translation column used for other lights has a w of
            // 1 in an ordinary transform, so one array can carry both kinds.
            additionalLightPositions[slot] = {toLight.x, toLight.y, toLight.z, 0};
        } else {
            additionalLightPositions[slot] = light.localToWorld.Column(3);
            additionalLightAttenuations[slot].x = light.range;
        }
    }
    commands.SetKeyword(ShaderKeywordStrings::AdditionalLightsPixel, count > 0);
    commands.SetGlobalVector(ids.AdditionalLightsCount, {float(count), 0, 0, 0});
    if (count > 0) {
        // The arrays go up whole, and slots from `count` on may still hold an earlier camera's
        // lights; the count sent above bounds the current ones.
        commands.SetGlobalVectors(ids.AdditionalLightsColor, additionalLightColors);
        commands.SetGlobalVectors(ids.AdditionalLightsPosition, additionalLightPositions);
        commands.SetGlobalVectors(ids.AdditionalLightsAttenuation, additionalLightAttenuations);
    }
    context.additionalLightCount = count;
}

// ---- light probes -------------------------------------------------------------------------------

void LightProbeUtility::SampleLightProbe(const std::vector<Vector3>& positions,
                                         engine::MaterialPropertyBlock& properties) {
    static const char* const Names[] = {"_SHAr", "_SHAg", "_SHAb", "_SHBr", "_SHBg", "_SHBb", "_SHC"};
    std::vector<Vector4>* values[7];
    for (size_t i = 0; i < 7; ++i) {
        // Keeps a pointer to each array while later names may still add entries, so vectorArrays
        // must not move its elements when it grows. Clearing makes a repeated sampling replace the
        // old values.
        values[i] = &properties.vectorArrays[engine::Shader::PropertyToID(Names[i])];
        values[i]->clear();
    }
    for (const engine::LightProbe& probe : engine::Current().graphics->environment.ProbesAt(positions)) {
        for (size_t channel = 0; channel < 3; ++channel) {
            const auto& c = probe.coefficients[channel];
            // The second-order z term has the form 3z² - 1: its -1 is folded into the constant
            // here and its 3 into the next vector. With c[0] = 1 and c[6] = 0.2, w is 0.8 and the
            // z below is 0.6.
            values[channel]->push_back({c[3], c[1], c[2], c[0] - c[6]});
            values[channel + 3]->push_back({c[4], c[5], c[6] * 3, c[7]});
        }
        const auto& all = probe.coefficients;
        values[6]->push_back({all[0][8], all[1][8], all[2][8], 1});
    }
}

}  // namespace QelEngine
