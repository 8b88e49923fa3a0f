// A toggle that slides the entries of a bar out and in.
#pragma once

#include "engine/SceneObject.h"
#include "engine/Tween.h"

class ShrinkTransList {
public:
    const engine::Ref<engine::SceneObject>& GetGameObj() const { return gameObj; }
    const engine::Ref<engine::SceneObject>& GetMoveObj() const { return move; }
    const engine::Ref<engine::SceneObject>& GetRedPointObj() const { return redPoint; }
    void Fields(engine::FieldVisitor& v);

private:
    engine::Ref<engine::SceneObject> gameObj, move, redPoint;  // an entry, what slides in it, its red dot
};

class ShrinkButton final : public engine::Component {
    TYPED(ShrinkButton, engine::Component, "ShrinkButton")

    void Fields(engine::FieldVisitor& v) override;
    void Start() override;

private:
    void OnValueChanged(bool value);
    void ClearTween();
    void ShrinkOrUnShrink(bool value);
    void Slide(const ShrinkTransList& entry, bool value);
    void ShowRedPoint() const;

    int32_t normalWidth = 0, spaceing = 0;
    float changeTime = 0.5f;
    engine::Ref<engine::SceneObject> redPoint;  // seen while an entry has one
    std::vector<ShrinkTransList> transList;
    std::vector<std::shared_ptr<engine::Tween>> tweenList;
};
