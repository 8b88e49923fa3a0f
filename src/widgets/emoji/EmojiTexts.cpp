/*
 * Holds the one material of the emoji texts and loads its texture on demand.
 * LoadAndBuildEmojiSetting has to come first, since TryLoadEmojiTexture does nothing without the
 * material. Texts are kept in a set, and once the texture has come ForceSetAllDirty is called on
 * each of them. OnGameStop drops this state, while the emoji table stays with EmojiTextUtil.
 */
#include "widgets/emoji/EmojiTexts.h"

#include <unordered_set>
#include <utility>

#include "assets/SceneObjects.h"
#include "assets/TakeAssets.h"
#include "base/Format.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/Texture.h"
#include "widgets/emoji/EmojiTextUtil.h"

namespace EmojiTextSpace {

using engine::Ref;

static const std::string textureAb = "uis/emoji_atlas", textureName = "emoji_tex.png";
static const std::string tableName = "emoji.txt", materialName = "uguiemoji.mat";

namespace {

enum class LoadState { None, Loading, Loaded };
using Texts = std::unordered_set<Ref<IEmojiText>>;

struct State {
    LoadState loadState = LoadState::None;
    Ref<engine::Material> emojiMat;
    Texts allEmojiTextSet;
};
State state;

}  // namespace

// What they do may add and remove texts.
static void TellAll(void (IEmojiText::*tell)()) {
    // A copy, as inserting into the set or erasing from it would upset a loop over it.
    for (const auto& text : Texts(state.allEmojiTextSet))
        if (text) engine::Guarded([&] { ((*text).*tell)(); });
}

void EmojiTexts::LoadAndBuildEmojiSetting(engine::Archive& misc) {
    state.emojiMat = misc.Load<engine::Material>(materialName);
    if (const auto table = misc.Load<engine::TextAsset>(tableName))
        EmojiTextUtil::BuildEmojiLookUp(table->text);
    else
        engine::LogInfo(base::Format("[EmojiTexts] no {0}: texts show no emoji", tableName));
}

void EmojiTexts::OnGameStop() {
    // The state is empty before the old one is taken apart, so nothing finds the destroyed
    // material in it. The next run starts with no texts and with LoadState::None.
    const State old = std::exchange(state, {});
    engine::DestroyImmediate(old.emojiMat);
}

static void LoadTexture() {
    state.loadState = LoadState::Loading;
    auto loaded = [](engine::Archive& archive) {
        // Comes before TellAll, so that a text asking HasTexture while it is told gets yes.
        state.loadState = LoadState::Loaded;
        const auto texture = archive.Load<engine::Texture>(textureName);
        // OnGameStop may have dropped the material while the load was running.
        if (state.emojiMat) state.emojiMat->textures["_EmojiTex"] = texture;
        TellAll(&IEmojiText::ForceSetAllDirty);
    };
    // Until the pause is over it counts as loading, so that a busy chat doesn't ask with every line.
    auto failed = [] {
        engine::LogError(base::Format("[EmojiTexts] TryLoadEmoj 失败: {0}", textureAb));
        auto retry = [] {
            // With no texts left the next TryLoadEmojiTexture starts the load; otherwise it is
            // tried again here, as often as it fails.
            if (state.allEmojiTextSet.empty())
                state.loadState = LoadState::None;
            else
                LoadTexture();
        };
        QelEngine::QELScheduler::Instance().Delay(retry, QelEngine::WebGL::SceneObjects::GivenUpPause);
    };
    QelEngine::WebGL::TakeAssets(textureAb, QelEngine::WebGL::LoadPriority::UISprite, loaded, failed);
}

// Without the material there is nothing to load it for: in a run that has ended, above all.
void EmojiTexts::TryLoadEmojiTexture() {
    if (QelEngine::SystemInfos::s_isAssetBundle && state.emojiMat && state.loadState == LoadState::None)
        LoadTexture();
}
bool EmojiTexts::HasTexture() { return state.loadState == LoadState::Loaded; }
const Ref<engine::Material>& EmojiTexts::EmojiMaterial() { return state.emojiMat; }

void EmojiTexts::AddEmojiText(const Ref<IEmojiText>& text) { state.allEmojiTextSet.insert(text); }
void EmojiTexts::RemoveEmojiText(const Ref<IEmojiText>& text) { state.allEmojiTextSet.erase(text); }
void EmojiTexts::OnPixelRatioChanged() { TellAll(&IEmojiText::OnLayoutDirty); }

}  // namespace EmojiTextSpace
