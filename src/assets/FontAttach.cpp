/*
 * Keeps texts of the default, art and title fonts hidden until there is something to draw them
 * with, downloads the archives and then shows the texts that wait. TryLoadFont puts a text into
 * the set of its font type and starts the loader, whose LoadState lets many texts share one
 * download. Download carries out the request and arranges another attempt after a failure. All of
 * this meets in one static state, which OnGameStop swaps for an empty one. The title font is also
 * dropped during the run, once its last enabled text has left.
 */
#include "assets/FontAttach.h"

#include <algorithm>
#include <functional>
#include <unordered_set>
#include <utility>

#include "assets/TakeAssets.h"
#include "base/Format.h"
#include "core/ProfileHooks.h"
#include "core/QELScheduler.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLMemory.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Resources.h"

namespace QelEngine::WebGL {

using engine::Archive;
using engine::Font;
using engine::Material;
using engine::Ref;
using engine::Texture;
using FontType = FontAttach::FontType;

static const std::string defaultFontAb = "font_ttfs", defaultFontName = "hkhtw7(p).ttf";
// The title font's name stands here without its extension; LoadTitleFont appends it and so asks
// for title_ttf.ttf.
static const std::string titleFontAb = "title_ttfs", titleFontName = "title_ttf";
static const std::string buildinMinTTFName = "FZLTHK_MIN";
static const std::string artFontAb = "uis/fonts_bundle", artFontMaterial = "fontatlas.mat";
static const std::string artTextureLod1Ab = "uis/fonts_texture_lod1",
                         artTextureLod1Name = "fontatlas_lod1.png";
static const std::string artTextureAb = "uis/fonts_texture", artTextureName = "fontatlas.png";

static constexpr float RetryPause = 15;  // seconds

namespace {

enum class LoadState { None, Loading, LODLoaded, Loaded };  // the third: the art font's small picture
using Texts = std::unordered_set<Ref<Text>>;

// Loaders and callbacks hold references to its members across downloads. These stay valid through
// a restart because the object is static and just its content is replaced.
struct State {
    LoadState defaultFontState = LoadState::None, artFontState = LoadState::None,
              titleFontState = LoadState::None;
    // Texts that need the default font but do not start its load are kept apart in the third set,
    // so they neither count as a reason to retry nor get hidden.
    Texts defaultFontDirtyTextSet, artFontDirtyTextSet, mainSceneDefaultFontDirtyTextSet;  // they wait
    Texts titleTextSet;  // all that are enabled
    Ref<Font> defaultFont, titleFont;
    Ref<Texture> artFonTextureLod1, artFonTexture;
    // Goes with the rest of the state at OnGameStop and has to be set again in the next run.
    Callback_Texture fontLoadCallBack;
    std::unordered_set<std::string> retries;  // the archives that will be asked for again by themselves
};
State state;

}  // namespace

// ---- texts --------------------------------------------------------------------------------------

static void Show(const Ref<Text>& text) {
    // A text can be destroyed while it waits in a set, so the check belongs here and not with the
    // callers.
    if (!text) return;
    text->SetIsForceRenderingOff(false);
    text->SetAllDirty();
}

// The font is set before the text becomes visible, so it is not drawn with the one it had.
static void Show(const Ref<Text>& text, const Ref<Font>& font) {
    if (text) text->SetFont(font);
    Show(text);
}

void FontAttach::Fields(engine::FieldVisitor& v) {
    engine::Component::Fields(v);
    v("fontType", fontType);
}
// The text may be missing; TryLoadFont returns on null. Enabling a text repeatedly does no harm to
// the waiting lists, since they are sets.
void FontAttach::OnEnable() { FontAttachs::TryLoadFont(fontType, Owner().Get<Text>()); }
void FontAttach::OnDisable() { FontAttachs::TryReleaseFont(fontType, Owner().Get<Text>()); }

// ---- archives -----------------------------------------------------------------------------------

// After a failure the next text tries again at once; the screen that is open may have none. `retry` begins
// the font's load unless that is under way, for those who still wait in `texts`. Texts that a restart leaves
// alive for a moment find the downloads stopped: the next run's texts ask anew.
static void Download(const std::string& bundleName, LoadPriority loadPriority, LoadState& loadState,
                     const Texts& texts, void (*retry)(), const std::string& failText,
                     std::function<void(Archive&)> loaded) {
    // The names, the message and `retry` are copied because the callbacks outlive this call;
    // loadState and texts are references into the static state.
    const bool isAsked = TakeAssets(bundleName, loadPriority, std::move(loaded), [=, &loadState, &texts] {
        engine::LogError(failText);
        loadState = LoadState::None;
        // One timer per archive: if a load fails at second 100 and another text's attempt fails at
        // 107, the second finds the name here and leaves the retry to the timer due at 115.
        if (!state.retries.insert(bundleName).second) return;
        auto tryAgain = [=, &texts] {
            // Removed before the new attempt, so that its failure can set a timer again.
            state.retries.erase(bundleName);
            if (std::ranges::any_of(texts, [](const auto& text) { return bool(text); })) retry();
        };
        QelEngine::QELScheduler::Instance().Delay(tryAgain, RetryPause);
    });
    // A request that was not accepted sets no timer. Going back to None lets the next text start
    // the load again.
    if (!isAsked) loadState = LoadState::None;
}

static void LoadDefaultFont() {
    if (state.defaultFontState != LoadState::None) return;
    state.defaultFontState = LoadState::Loading;
    Download(
        defaultFontAb, LoadPriority::Sync, state.defaultFontState, state.defaultFontDirtyTextSet,
        &LoadDefaultFont, "[FontAttachs] LoadDefaultFont：Fail", [](Archive& archive) {
            // Set ahead of the texts, so that one that is enabled while they are being shown is
            // not put back into the waiting set.
            state.defaultFontState = LoadState::Loaded;
            state.defaultFont = archive.Load<Font>(defaultFontName);
            FontData::SetDefaultFont(state.defaultFont);
            // Both sets are emptied before the loop body runs, so a text that registers meanwhile
            // cannot disturb the iteration.
            for (Texts* texts : {&state.defaultFontDirtyTextSet, &state.mainSceneDefaultFontDirtyTextSet})
                for (const auto& text : std::exchange(*texts, {})) Show(text, state.defaultFont);
        });
}

static void LoadMainSceneDefaultFont(const Ref<Text>& text) {
    // Does not start a download: the text is left visible and gets the font when some DefaultTTF
    // text has brought it in.
    if (!FontData::DefaultFont()) {
        state.mainSceneDefaultFontDirtyTextSet.insert(text);
        return;
    }
    text->SetFont(FontData::DefaultFont());
    text->SetAllDirty();
}

// ---- the art font -------------------------------------------------------------------------------

// Null, and nobody waits any more, when the content is wrong.
static Ref<Texture> TakeArtTexture(Archive& archive, const std::string& bundleName,
                                   const std::string& textureName, const Ref<Material>& material,
                                   const char* errorText) {
    const auto texture = archive.Load<Texture>(textureName);
    if (material && texture) {
        // The picture goes into the art font's material, so its texts need no new font, just Show
        // to redraw them.
        material->textures["_MainTex"] = texture;
        if (AssetHooks::OnLoadAsset)
            AssetHooks::OnLoadAsset(bundleName, textureName, texture, WebGLMemory::CalcAssetMemSize(texture));
        return texture;
    }
    state.artFontDirtyTextSet.clear();
    engine::LogError(
        base::Format(errorText, material ? material->Name() : "", texture ? texture->Name() : ""));
    return nullptr;
}

static void LoadArtFont();

static void LoadHDArtFont(const Ref<Material>& material) {
    // A failure sets the state to None and retries from LoadArtFont, which fetches the small
    // picture again before the full one.
    Download(artTextureAb, LoadPriority::UISprite, state.artFontState, state.artFontDirtyTextSet,
             &LoadArtFont, base::Format("[FontAttachs] LoadHDArtFont：Fail, {0}", artTextureAb),
             [=](Archive& archive) {
                 state.artFontState = LoadState::Loaded;
                 const auto texture =
                     TakeArtTexture(archive, artTextureAb, artTextureName, material,
                                    "[FontAttachs] LoadHDArtFont：BigBug!!!! mat或者texture不存在, {0}, {1}");
                 if (!texture) return;
                 state.artFonTexture = texture;
                 // Nobody has to wait after the full picture, so here the set is emptied, unlike
                 // after the small one.
                 for (const auto& text : std::exchange(state.artFontDirtyTextSet, {})) Show(text);
                 // The small picture may go now because TakeArtTexture has already put the full
                 // one into the material; destroyed earlier, it would still have been in use
                 // there.
                 engine::DestroyImmediate(std::exchange(state.artFonTextureLod1, nullptr));
                 engine::Guarded([&] { state.fontLoadCallBack(texture); });
             });
}

static void LoadArtFont() {
    if (state.artFontState != LoadState::None) return;
    // Checked before the state changes to Loading: without this archive the state stays None and
    // the next text can try again.
    const auto fonts = WebGLBundleCache::GetAssetBundle(artFontAb);  // stays until a restart
    if (!fonts) return engine::LogError("[FontAttachs] LoadArtFont Error!!!!!, fonts_bundle不存在");
    state.artFontState = LoadState::Loading;
    Download(artTextureLod1Ab, LoadPriority::WxSync, state.artFontState, state.artFontDirtyTextSet,
             &LoadArtFont, base::Format("[FontAttachs] LoadArtFont：Fail. {0}", artTextureLod1Ab),
             [=](Archive& archive) {
                 state.artFontState = LoadState::LODLoaded;
                 const auto material = fonts->Load<Material>(artFontMaterial);
                 const auto texture =
                     TakeArtTexture(archive, artTextureLod1Ab, artTextureLod1Name, material,
                                    "[FontAttachs] LoadArtFont：BigBug!!!! mat或者texture不存在, {0}, {1}");
                 if (!texture) return;
                 state.artFonTextureLod1 = texture;
                 // The texts stay in the set. They must be redrawn when the full picture comes,
                 // and their presence is what makes a failed full download worth a retry.
                 for (const auto& text : state.artFontDirtyTextSet) Show(text);
                 // Called before the full picture is requested, so the listener hears of the small
                 // one first.
                 engine::Guarded([&] { state.fontLoadCallBack(texture); });
                 LoadHDArtFont(material);
             });
}

Ref<Texture> FontAttachs::GetFontTexture() {
    return state.artFonTexture ? state.artFonTexture : state.artFonTextureLod1;
}

// Replaces the earlier callback. It is not called for a picture that is already here;
// GetFontTexture gives that one.
void FontAttachs::FontTextureLoadCallBack(const Callback_Texture& callBack) {
    state.fontLoadCallBack = callBack;
}

// ---- the title font -----------------------------------------------------------------------------

static void TryUnloadTitleFont() {
    // Does nothing while the font is still loading. The callback in LoadTitleFont calls it again
    // for the case that all texts left in the meantime.
    if (!state.titleTextSet.empty() || state.titleFontState != LoadState::Loaded) return;
    state.titleFontState = LoadState::None;
    engine::DestroyImmediate(std::exchange(state.titleFont, nullptr));
}

static void LoadTitleFont() {
    if (state.titleFontState != LoadState::None) return;
    state.titleFontState = LoadState::Loading;
    Download(titleFontAb, LoadPriority::SceneLow, state.titleFontState, state.titleTextSet, &LoadTitleFont,
             "[FontAttachs] LoadTitleTTF：Fail", [](Archive& archive) {
                 state.titleFontState = LoadState::Loaded;
                 state.titleFont = archive.Load<Font>(titleFontName + ".ttf");
                 // The set is not emptied, because it also records who uses the font;
                 // TryReleaseFont takes texts out one by one.
                 for (const auto& waiting : state.titleTextSet) Show(waiting, state.titleFont);
                 TryUnloadTitleFont();  // nobody waited for it
             });
}

// ---- service ------------------------------------------------------------------------------------

void FontAttachs::TryLoadFont(FontType fontType, const Ref<Text>& text) {
    // Without asset bundles texts keep the font they have, and nothing is hidden.
    if (!SystemInfos::s_isAssetBundle || !text) return;
    switch (fontType) {
        case FontType::DefaultTTF:
            // Once the font is loaded the text is neither hidden nor registered, as nothing would
            // come later to show it again.
            if (state.defaultFontState == LoadState::Loaded) return;
            text->SetIsForceRenderingOff(true);
            state.defaultFontDirtyTextSet.insert(text);
            return LoadDefaultFont();
        // A text is hidden when there is no picture at all. With the small one at hand it stays
        // visible and is registered just for the redraw with the full one.
        case FontType::ArtFont:
            if (state.artFontState == LoadState::Loaded) return;
            // The small picture stays in use when the full one fails.
            if (state.artFontState != LoadState::LODLoaded && !state.artFonTextureLod1)
                text->SetIsForceRenderingOff(true);
            state.artFontDirtyTextSet.insert(text);
            return LoadArtFont();
        case FontType::BuildinMinTTF:
            text->SetFont(
                engine::Current().resources->Load<Font>(base::Format("TTF/{0}", buildinMinTTFName)));
            return text->SetAllDirty();
        case FontType::MainSceneDefaultTTF:
            return LoadMainSceneDefaultFont(text);
        case FontType::TitleTTF:
            // Hidden first in both cases; with the font already loaded, Show below makes the text
            // visible again at once.
            text->SetIsForceRenderingOff(true);
            state.titleTextSet.insert(text);
            if (state.titleFontState == LoadState::Loaded) return Show(text, state.titleFont);
            return LoadTitleFont();
        default:
            return;
    }
}

void FontAttachs::TryReleaseFont(FontType fontType, const Ref<Text>& text) {
    // Other font types keep no count of their users, and a text that was not registered must not
    // trigger the unload.
    if (fontType != FontType::TitleTTF || state.titleTextSet.erase(text) == 0) return;
    // The text lets go of the font before TryUnloadTitleFont may destroy it.
    if (text) text->SetFont(nullptr);
    TryUnloadTitleFont();
}

void FontAttachs::OnGameStop() {
    // The state is emptied and the shared default font withdrawn before anything is destroyed, so
    // neither leads to a dead font or texture.
    const State old = std::exchange(state, {});
    FontData::SetDefaultFont(nullptr);
    for (const auto& font : {old.defaultFont, old.titleFont}) engine::DestroyImmediate(font);
    for (const auto& texture : {old.artFonTextureLod1, old.artFonTexture}) engine::DestroyImmediate(texture);
}

}  // namespace QelEngine::WebGL
