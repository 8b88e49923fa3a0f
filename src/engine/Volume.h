// Settings that scene objects carry and that blend into one set for the camera being drawn.
//
// A Volume on an object has a profile, which lists components: each is a group of parameters. The manager
// blends the parameters that are overridden, by the volumes' weights, over the components' defaults.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <vector>

#include "base/Numbers.h"
#include "engine/Asset.h"
#include "engine/Component.h"
#include "engine/FieldVisitor.h"
#include "engine/Gradient.h"
#include "engine/Texture.h"

namespace engine {

// ---- parameters ---------------------------------------------------------------------------------

class VolumeParameter {
public:
    explicit VolumeParameter(bool o) : overrideState(o) {}
    virtual ~VolumeParameter() = default;

    virtual void Fields(FieldVisitor& v) = 0;
    virtual void Blend(const VolumeParameter& to, float part) = 0;  // `to`: of the same class

    bool overrideState;  // takes part in blending
};

template <class T>
class TypedParameter : public VolumeParameter {
public:
    explicit TypedParameter(T v, bool overridden = false)
        : VolumeParameter(overridden), value(std::move(v)) {}

    void Fields(FieldVisitor& v) override {
        v("overrideState", overrideState);
        v("value", value);
    }
    void Blend(const VolumeParameter& to, float part) override {
        const T& other = static_cast<const TypedParameter&>(to).value;
        if constexpr (std::is_same_v<T, Color>)
            value = Lerp(value, other, part);
        else
            value = other;  // nothing lies between two of these
    }

    T value;
};

// Within its limits whenever it is read or blended.
template <class T>
class NumberParameter : public TypedParameter<T> {
public:
    explicit NumberParameter(T v, T lowest = std::numeric_limits<T>::lowest(),
                             T highest = std::numeric_limits<T>::max(), bool overridden = false)
        : TypedParameter<T>(v, overridden), min(lowest), max(highest) {}

    void Fields(FieldVisitor& v) override {
        TypedParameter<T>::Fields(v);
        this->value = std::clamp(this->value, min, max);
    }
    void Blend(const VolumeParameter& to, float part) override {
        const T other = std::clamp(static_cast<const NumberParameter&>(to).value, min, max);
        if constexpr (std::is_same_v<T, float>)
            this->value = std::lerp(this->value, other, part);
        else
            this->value = base::TruncToInt(std::lerp(double(this->value), double(other), double(part)));
    }

    const T min, max;
};

using BoolParameter = TypedParameter<bool>;
using ColorParameter = TypedParameter<Color>;
using TextureParameter = TypedParameter<Ref<Texture>>;
using FloatParameter = NumberParameter<float>;
using IntParameter = NumberParameter<int32_t>;
template <class E>
using EnumParameter = TypedParameter<E>;

// ---- components, profiles, volumes --------------------------------------------------------------

class VolumeComponent : public DataAsset {
    TYPED(VolumeComponent, DataAsset, "Engine.VolumeComponent")

    struct Field {
        const char* name;
        VolumeParameter* parameter;
    };

    void Fields(FieldVisitor& v) override;
    const std::vector<Field>& Parameters() const { return parameters; }

    bool active = true;

protected:
    std::vector<Field> parameters;  // filled by the class's constructor, always the same
};

class VolumeProfile final : public DataAsset {
    TYPED(VolumeProfile, DataAsset, "Engine.VolumeProfile")

    void Fields(FieldVisitor& v) override;

    template <class T>
    Ref<T> Get() const {  // the first one of the class
        for (const auto& component : components)
            if (Ref<T> found = Cast<T>(component)) return found;
        return nullptr;
    }

    std::vector<Ref<VolumeComponent>> components;
};

class Volume final : public Component {
    TYPED(Volume, Component, "Engine.Volume")

    void Fields(FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;

    Ref<VolumeProfile> profile;
    float weight = 1;
};

// ---- blending -----------------------------------------------------------------------------------

class VolumeStack {
public:
    // Null when no volume has brought one of the class since the last one ended.
    template <class T>
    Ref<T> Get() const {
        const Slot* slot = Find(T::Info);
        return slot ? Ref<T>(static_cast<T*>(slot->blended.get())) : nullptr;
    }

private:
    friend class VolumeManager;
    struct Slot {
        std::unique_ptr<VolumeComponent> blended, defaults;
    };

    const Slot* Find(const base::TypeInfo& type) const;
    void Reset();
    void Blend(const VolumeComponent& component, float weight);

    std::vector<Slot> slots;
};

class VolumeManager {
public:
    static VolumeManager& Instance();

    // Blends anew the active volumes on the layers of the mask, in the order of their enabling.
    void Update(int32_t layerMask);

    VolumeStack stack;

private:
    friend class Volume;
    std::vector<Volume*> volumes;  // enabled ones
};

}  // namespace engine
