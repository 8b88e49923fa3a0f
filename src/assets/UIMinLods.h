// One pack with the smallest copies of the UI's archives. While it is in use, no screen waits for other
// copies.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/Asset.h"

namespace QelEngine::WebGL {

class UIMinLodsSetting final : public engine::DataAsset {
    TYPED(UIMinLodsSetting, engine::DataAsset, "QelEngine.WebGL.UIMinLodsSetting")

    void Fields(engine::FieldVisitor& v) override;

    bool isUse = false;
};

class UIMinLods {
public:
    enum class LoadState : int32_t { None, Loading, LoadFail, LoadError, LoadSucc };

    static void Initialize(const UIMinLodsSetting& setting);
    static void OnGameStop();
    static bool IsUse();
    static void StartLoadLzmas();  // once a run
    static LoadState GetLoadState();
    // The small copy of an archive; empty when there is none.
    static std::span<const uint8_t> GetArchiveBytes(const std::string& bundleName);
};

}  // namespace QelEngine::WebGL
