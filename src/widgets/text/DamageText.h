// The numbers that fly up in a fight: all of them are one mesh, whose shader moves and fades them by itself.
#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Font.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

// How a number moves, for the shader.
struct AnimationData {
    void Fields(engine::FieldVisitor& v);

    float lifeTime = 0;  // seconds
    engine::Vector3 baseOffset, move1, move2;
    engine::Color scaleAndAlpha;  // may be above 1
};

// A kind of number that scripts ask for by its name.
struct FightTextAsset {
    void Fields(engine::FieldVisitor& v);

    std::string assetName;
    engine::Ref<engine::Font> font;
    int32_t animationDataId = 0, breakAnimationDataId = 0;
};

// There is one at a time. The mesh has a row of letters for each number that can be seen at once.
class DamageTextControllerUV final : public engine::Component {
    TYPED(DamageTextControllerUV, engine::Component, "DamageTextControllerUV")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

    static const engine::Ref<DamageTextControllerUV>& GetInstance();
    const engine::Ref<engine::Mesh>& FontMesh() const { return fontMesh; }

    void ShowDamage(const std::string& assetName, const std::string& value, bool isBreak,
                    engine::Vector3 startPosition);
    void ShowMeshDamage(const engine::Ref<engine::Font>& font, const std::string& value,
                        const AnimationData& animation, engine::Vector3 startPosition);
    void ResetMesh();  // all numbers vanish
    void UpdateTexture(const engine::Ref<engine::Texture>& texture);

private:
    void Register();
    void CreateMesh();

    std::vector<FightTextAsset> listFightText;
    std::vector<AnimationData> listAnimationData, listBreakAnimationData;
    int32_t oneFontSize = 10, maxFontCount = 1;  // letters of a number, numbers
    engine::Ref<engine::Mesh> fontMesh;
    int32_t lastFontIndex = 0;  // the next number's row
    double sceneStart = 0;      // the numbers carry the time since then
};

// Shows numbers in a way of its own.
class DamageText final : public engine::Component {
    TYPED(DamageText, engine::Component, "DamageText")

    void Fields(engine::FieldVisitor& v) override;
    void ShowText(const std::string& value, engine::Vector3 position) { Show(value, position, normal); }
    void ShowBreakText(const std::string& value, engine::Vector3 position) {
        Show(value, position, breaking);
    }

private:
    void Show(const std::string& value, engine::Vector3 position, const AnimationData& animation);

    engine::Ref<engine::Font> font;
    AnimationData normal{2, {}, {0, 100, 1}, {200, 100, 1}, {2, 1, 0.5f, 1}};
    AnimationData breaking = normal;
};
