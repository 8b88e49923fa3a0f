// What the toggle beside them sets off.
#pragma once

#include "engine/Animator.h"
#include "engine/Asset.h"
#include "ui/controls/Toggle.h"

class Image;

namespace engine {
class Sprite;
}

namespace Kestrel {

// Shows the toggle's state whenever it is enabled and with each change.
class ToggleReaction : public engine::Component {
    TYPED(ToggleReaction, engine::Component, "Kestrel.ToggleReaction")

    void Awake() override;
    void OnEnable() override;

protected:
    virtual void Show(bool isOn) = 0;
    virtual bool IsToggleRequired() const { return true; }

    engine::Ref<Toggle> toggle;
};

class ToggleActivator final : public ToggleReaction {
    TYPED(ToggleActivator, ToggleReaction, "Kestrel.ToggleActivator")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;

protected:
    void Show(bool isOn) override;

private:
    using Objects = std::vector<engine::Ref<engine::SceneObject>>;

    Objects actives, deactives;          // shown while it is on, while it is off
    Objects activesOnly, deactivesOnly;  // only ever shown by it, only ever hidden
    float transitionTime = 0.1f;         // authored, carried along
    bool isEnabling = false;
};

// Sets a parameter of an animator, as soon as that runs.
class ToggleAnimator final : public ToggleReaction {
    TYPED(ToggleAnimator, ToggleReaction, "Kestrel.ToggleAnimator")

    void Fields(engine::FieldVisitor& v) override;
    void Update() override;

protected:
    void Show(bool isOn) override;

private:
    engine::Ref<engine::Animator> animator;
    std::string stateName;
    bool isWaiting = false;
};

class ToggleColor final : public ToggleReaction {
    TYPED(ToggleColor, ToggleReaction, "Kestrel.ToggleColor")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void Update() override;

protected:
    void Show(bool isOn) override;

private:
    void End();

    engine::Ref<Graphic> graphic;
    engine::Color toggledColor;
    float transitTime = 0.1f;
    bool autoHide = true;  // disables the graphic while nothing of it can be seen

    engine::Color color;  // while it is off
    engine::Color colorFrom, colorTo;
    float leftTime = -1;
};

class ToggleInteractable final : public ToggleReaction {
    TYPED(ToggleInteractable, ToggleReaction, "Kestrel.ToggleInteractable")

    void Fields(engine::FieldVisitor& v) override;

protected:
    void Show(bool isOn) override;

private:
    std::vector<engine::Ref<Selectable>> actives, deactives;
};

// Shows another sprite while the toggle is on. The image keeps its own, which may arrive later.
class ToggleSprite : public ToggleReaction {
    TYPED(ToggleSprite, ToggleReaction, "Kestrel.ToggleSprite")

    void Fields(engine::FieldVisitor& v) override;

    engine::Ref<engine::Sprite> toggledSprite;

protected:
    void Show(bool isOn) override;

    engine::Ref<Image> image;
};

// The same for the image that shows the toggle, if there is one.
class UIToggleSprite final : public ToggleSprite {
    TYPED(UIToggleSprite, ToggleSprite, "Kestrel.UIToggleSprite")

    void Awake() override;

protected:
    bool IsToggleRequired() const override { return false; }
};

}  // namespace Kestrel
