// One asset that a component needs from a pool: asked for until it is there, given back with the slot.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "core/LoadTypes.h"
#include "delivery/WebGLDatabase.h"
#include "delivery/WebGLMemory.h"

namespace QelEngine::WebGL {

template <class Pool>  // a TypedPools
class PoolSlot {
public:
    PoolSlot() = default;  // without a name it waits for ever
    PoolSlot(std::string bundle, std::string asset)
        : bundleName(std::move(bundle)), assetName(std::move(asset)) {}
    explicit PoolSlot(int32_t guidStrId) { WebGLDatabase::GuidToPath(guidStrId, bundleName, assetName); }
    PoolSlot(PoolSlot&& other) noexcept { Swap(other); }
    PoolSlot& operator=(PoolSlot other) noexcept {
        Swap(other);
        return *this;
    }
    ~PoolSlot() { GiveBack(); }

    // The asset, in the one call that it arrives in. The first call downloads again what has failed before.
    auto Poll(LoadPriority loadPriority, MemoryTag memoryTag = MemoryTag::Defualt) {
        using Asset = decltype(Pool::Detection(bundleName, assetName));
        if (state == State::Loaded) return Asset();
        const bool isFirst = std::exchange(state, State::Loading) == State::None;
        Asset asset = Pool::TryGetOrLoad(bundleName, assetName, loadPriority, isFirst, memoryTag);
        if (asset) state = State::Loaded;
        return asset;
    }
    void TryChangePriority(LoadPriority loadPriority) const {  // up, while it is loading
        if (state == State::Loading) Pool::TryChangeLoadPriority(bundleName, assetName, loadPriority);
    }
    // Or cancels its load. From then on it can be asked for anew.
    void GiveBack() {
        const State last = std::exchange(state, State::None);
        if (last == State::Loading) Pool::TryCancleLoad(bundleName, assetName);
        if (last == State::Loaded) Pool::Release(bundleName, assetName);
    }

    bool IsLoading() const { return state == State::Loading; }
    bool IsLoaded() const { return state == State::Loaded; }
    bool IsGivenUp() const {  // it won't come by itself
        return state == State::Loading && Pool::pools.IsLoadAssetGivenUp(bundleName, assetName);
    }

private:
    enum class State { None, Loading, Loaded };

    void Swap(PoolSlot& other) noexcept {
        std::swap(bundleName, other.bundleName);
        std::swap(assetName, other.assetName);
        std::swap(state, other.state);
    }

    std::string bundleName, assetName;
    State state = State::None;
};

}  // namespace QelEngine::WebGL
