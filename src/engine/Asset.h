// Loaded things that are no part of a scene: shared, named, swept when nobody refers to them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Object.h"

namespace engine {

class Asset : public Object {
    TYPED(Asset, Object, "Engine.Asset")

    const std::string& Name() const override { return name; }
    void SetName(std::string value) override { name = std::move(value); }

private:
    std::string name;
};

// Authored settings. OnEnable runs once its fields are read, OnDisable before it goes.
class DataAsset : public Asset {
    TYPED(DataAsset, Asset, "Engine.DataAsset")

    virtual void OnEnable() {}
    virtual void OnDisable() {}
};

class TextAsset final : public Asset {
    TYPED(TextAsset, Asset, "Engine.TextAsset")

    std::string text;
};

// A new asset, owned by the engine from now on.
template <class T>
Ref<T> CreateAsset(std::string name = {});
void Adopt(Asset* asset);

template <class T>
Ref<T> CreateAsset(std::string name) {
    T* asset = new T;
    Adopt(asset);
    asset->SetName(std::move(name));
    return asset;
}

}  // namespace engine
