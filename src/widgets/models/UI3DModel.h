// Shows the characters and things below its object between the flat graphics of a screen.
#pragma once

#include "assets/MaterialMgr.h"
#include "render/QELEffect.h"
#include "scene/SceneObjectAttach.h"
#include "script/CallbackTypes.h"
#include "ui/masks/IClippable.h"
#include "widgets/orders/OrderGroupMember.h"

class UI3DModel final : public engine::Component, public IOverrideOrder, public IClippable {
    TYPED(UI3DModel, engine::Component, "UI3DModel")

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void LateUpdate() override;  // after the actors may have changed their materials
    void OnDisable() override;
    void OnDestroy() override { OnDisableCall = {}; }
    void OnTransformParentChanged() override;
    void OnCanvasHierarchyChanged() override;

    engine::Ref<engine::SceneObject> GetTarget() override { return &Owner(); }
    void SetOverrideOrder(int32_t order, int32_t orderInterval, int32_t maxOrder, int32_t& incOrder) override;
    engine::Component& AsComponent() override { return *this; }
    void SetClipRect(const engine::Rect& clipRect, bool validRect) override;

    void SetIsGrey(bool value);  // until it is hidden
    void SetIsSupportClip(bool value);
    // What has come to hang below its object, and what is about to leave.
    void OnAddSceneObject(const engine::Ref<engine::SceneObject>& targetObj);
    void OnRemoveSceneObject(const engine::Ref<engine::SceneObject>& targetObj);

    Callback_bool OnDisableCall;  // true: it has been enabled

private:
    struct Part {
        engine::Ref<engine::Renderer> renderer;
        int32_t order;                                       // among the others
        QelEngine::WebGL::MaterialMgr::Materials materials;  // as it was given them here
    };

    void Take(const engine::SceneObject& tree);
    void HoldAttachments(const engine::SceneObject& tree);
    void ReleaseAttachments();
    void TakeLoadedAttachments();
    template <class Leaves>
    void LetGo(Leaves leaves);
    void LetGoOfWhatLeft();

    void RefreshMaterials();
    void RefreshMaterials(Part& part) const;
    bool IsClipped() const { return isSupportClip && curClipRect != engine::Vector4{}; }

    OrderGroupMember group;
    std::vector<Part> parts;
    std::vector<engine::Ref<QelEngine::QELEffect>> effects;                 // that show in full
    std::vector<engine::Ref<Game::SceneObjectAttach>> sceneObjectAttaches;  // whose content is still to come
    bool areAttachesHeld = false;  // until all that the model has itself can be seen
    float untilNextCheck = 0;      // of their content, in seconds

    bool isGray = false;
    bool isSupportClip = false;   // rectangle masks above cut it off
    engine::Vector4 curClipRect;  // in pixels; zero: not clipped
};
