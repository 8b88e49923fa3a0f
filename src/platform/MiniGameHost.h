// What the scripts know of the mini-game hosts' own services; without such a host none of them answers.
#pragma once

#include <memory>
#include <string>

#include "base/Typed.h"
#include "platform/HostCall.h"
#include "script/CallbackTypes.h"

class DeviceInfo final : public base::Typed {
    TYPED(DeviceInfo, base::Typed, "DeviceInfo")

    std::string abi, model, system, platform, cpuType;
    int32_t memorySize = 0;
};

class ClientRect final : public base::Typed {
    TYPED(ClientRect, base::Typed, "WeChatWASM.ClientRect")

    double bottom = 0, height = 0, left = 0, right = 0, top = 0, width = 0;
};

class WXKeyboardInput final : public base::Typed {
    TYPED(WXKeyboardInput, base::Typed, "WXKeyboardInput")

    static constexpr auto Instance = &NoHost<std::shared_ptr<WXKeyboardInput>>;
};

class WXRewardedVideo final : public base::Typed {
    TYPED(WXRewardedVideo, base::Typed, "WXRewardedVideo")

    static constexpr auto Instance = &NoHost<std::shared_ptr<WXRewardedVideo>>;
    void CreateAd(const std::string& /*adUId*/, const Callback_bool& /*adLoadCalback*/,
                  const Callback_bool& /*adPlayEndCallback*/) {}
    void ShowAd(const Callback_bool& /*showCallback*/) {}
};

struct EmbedWebView {
    static constexpr auto AddListener = &NoHost<void, const Callback_string&>;
    static constexpr auto Close = &NoHost<>;
    // (url, left, top, right, bottom, width, height, isChangeScreenSize)
    static constexpr auto Open =
        &NoHost<void, const std::string&, int32_t, int32_t, int32_t, int32_t, int32_t, int32_t, bool>;
};
