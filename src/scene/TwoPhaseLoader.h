// Loads the textures of a sky or of lightmaps twice: small ones, urgently, so that the scene can be shown,
// and then the real ones.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/PoolSlot.h"
#include "assets/TypedPools.h"

namespace QelEngine::WebGL {

class TwoPhaseLoader {
public:
    using Callback = std::function<void(bool)>;

    virtual ~TwoPhaseLoader() = default;

    void Update();
    void Release();

protected:
    template <class Pool>
    using Slot = PoolSlot<Pool, Unfinished::LetCome>;

    // How the log calls the loader and its `Load`.
    TwoPhaseLoader(const char* itsName, const char* itsOperation) : name(itsName), operation(itsOperation) {}

    void AddTextures(const std::vector<int32_t>& guidStrIds, const std::vector<int32_t>& guidStrIdsLod);
    bool HasLod() const;
    // `complete` hears of the phase's end: false when something couldn't be loaded, or takes too long. That
    // is still tried, and used as soon as it comes. The phase of the real textures needs the other to have
    // ended.
    void Load(const std::string& sceneName, bool isUseLod, Callback complete);
    void Skip(bool success, const Callback& complete);  // ends the phase of the small ones without them

    // Puts to use what is here; once more whenever more has come.
    virtual void Apply() = 0;
    virtual void OnLoadFail(const std::string& /*abName*/, const std::string& /*assetName*/) {}

    size_t GetTextureCount() const { return textures.size(); }
    const engine::Ref<engine::Texture>& GetTexture(size_t index) const;  // the best so far, or null

    Slot<MeshPools> mesh;  // comes with the small textures

private:
    enum class Phase { None, Small, SmallOver, Full, FullOver };
    struct TextureItem {
        Slot<TexturePools> full, lod;  // without a name when there is none
    };
    struct Progress {
        size_t loaded = 0, missing = 0;
        bool isWaiting = false;
    };

    template <class Pool>
    void Poll(Slot<Pool>& slot, bool isAwaited, Progress& progress);
    Progress PollAll();
    bool IsOver() const { return state.phase == Phase::SmallOver || state.phase == Phase::FullOver; }

    const char* name;
    const char* operation;
    std::vector<TextureItem> textures;
    struct State {
        Phase phase = Phase::None;
        float endTime = 0;  // nobody waits for it any longer
        Callback complete = nullptr;
        size_t loadedCount = 0;  // put to use
    };
    State state;
};

}  // namespace QelEngine::WebGL
