// One asset that a component needs from a pool: asked for until it is there, held, given back with the slot.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>

#include "core/LoadTypes.h"
#include "core/QELTime.h"
#include "core/RunNumber.h"
#include "delivery/WebGLDatabase.h"

namespace QelEngine::WebGL {

// What becomes of a load that the slot doesn't wait for any more.
enum class Unfinished {
    Cancel,  // others who want the asset, too, start it again as they poll
    LetCome  // the pool keeps the asset for a while, for whoever asks next
};

// `Pool` is a TypedPools or has the same functions.
template <class Pool, Unfinished AtTheEnd = Unfinished::Cancel>
class PoolSlot {
public:
    using Asset = decltype(Pool::TryGet(std::string(), std::string()));  // a reference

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

    bool HasName() const { return !bundleName.empty() && !assetName.empty(); }

    // The asset, or null as long as it isn't there: to be called in every frame until then, and harmless
    // afterwards. What the pool has given up is asked for again, at growing distances. `more` is what else
    // the pool takes, like a memory tag.
    template <class... More>
    const Asset& Poll(LoadPriority loadPriority, More... more) {
        if (run != RunNumber::Current()) Forget();  // the pool has done so, too
        if (held.state == State::Loaded) return held.asset;
        const bool isRetry = IsRetryDue();
        const bool isFirst = std::exchange(held.state, State::Loading) == State::None;
        held.asset = Pool::TryGetOrLoad(bundleName, assetName, loadPriority, isRetry, more...);
        if (held.asset)
            held.state = State::Loaded;
        else if constexpr (requires { Pool::IncReqLoadCount(bundleName); })
            if (isFirst) Pool::IncReqLoadCount(bundleName);
        return held.asset;
    }
    void TryChangePriority(LoadPriority loadPriority) const {  // up, while it is loading
        if (IsLoading()) Pool::TryChangeLoadPriority(bundleName, assetName, loadPriority);
    }
    // From then on it can be asked for anew.
    void GiveBack() {
        const State last = run == RunNumber::Current() ? held.state : State::None;
        Forget();
        if (last == State::Loading && AtTheEnd == Unfinished::Cancel)
            Pool::TryCancleLoad(bundleName, assetName);
        if (last == State::Loaded) Pool::Release(bundleName, assetName);
    }

    const Asset& Get() const { return held.asset; }  // asks for nothing
    bool IsLoading() const { return held.state == State::Loading; }
    bool IsLoaded() const { return held.state == State::Loaded; }
    // It won't come unless it is polled again.
    bool IsGivenUp() const { return IsLoading() && Pool::IsLoadGivenUp(bundleName, assetName); }
    // It couldn't be had so far, though it may be asked for again.
    bool IsLost() const { return !HasName() || (IsLoading() && Pool::IsLoadLost(bundleName, assetName)); }
    const std::string& BundleName() const { return bundleName; }
    const std::string& AssetName() const { return assetName; }

private:
    static constexpr float MaxRetryPause = 60;  // seconds

    enum class State { None, Loading, Loaded };
    struct Held {
        State state = State::None;
        Asset asset;
        float retryPause = 1;
        decltype(QELTime::GetFrameTime()) retryTime{};
    };

    bool IsRetryDue() {
        const auto now = QELTime::GetFrameTime();
        if (IsLoading() && (now < held.retryTime || !Pool::IsLoadGivenUp(bundleName, assetName)))
            return false;
        held.retryTime = now + held.retryPause;
        held.retryPause = std::min(held.retryPause * 2, MaxRetryPause);
        return true;
    }
    void Forget() {
        held = {};
        run = RunNumber::Current();
    }
    void Swap(PoolSlot& other) noexcept {
        std::swap(bundleName, other.bundleName);
        std::swap(assetName, other.assetName);
        std::swap(held, other.held);
        std::swap(run, other.run);
    }

    std::string bundleName, assetName;
    Held held;
    int32_t run = RunNumber::Current();
};

}  // namespace QelEngine::WebGL
