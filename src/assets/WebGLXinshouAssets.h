// The assets that a new player meets first.
#pragma once

#include <string>
#include <vector>

#include "engine/Asset.h"

namespace QelEngine::WebGL {

class WebGLXinshouAssets final : public engine::DataAsset {
    TYPED(WebGLXinshouAssets, engine::DataAsset, "QelEngine.WebGL.WebGLXinshouAssets")

    struct AssetItem {
        std::string path, guid;
        bool chuangjue = false;  // for the creation of a role
        int32_t profFlag = 0, sexFlag = 0, level = 0;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    bool isUseCollect = false;
    int32_t xinshouRoleLevel = 20;
    std::vector<AssetItem> assetList;
};

}  // namespace QelEngine::WebGL
