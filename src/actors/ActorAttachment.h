// Knows the places of a character that others hang on, and puts the character on its mount in every frame.
#pragma once

#include <string>
#include <vector>

#include "engine/Animator.h"
#include "engine/SceneObject.h"

class ActorAttachment final : public engine::Component {
    TYPED(ActorAttachment, engine::Component, "ActorAttachment")

    using Point = engine::Ref<engine::Transform>;
    using SceneObject = engine::Ref<engine::SceneObject>;

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { animator = Get<engine::Animator>(); }
    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override { Dismount(); }
    void CallByName(std::string_view method, int32_t argument) override;

    int32_t Prof() const { return prof; }
    Point GetAttachPoint(int32_t index) const;  // the character itself when it has none of that number

    // The rider's saddle point comes to the mount's point, and the mount moves as the rider does.
    void AddMountByName(const SceneObject& value, const std::string& mount_point_name);
    void AddMount(const SceneObject& value) { AddMountByName(value, DefaultPoint); }
    // The rider stands on the mount's point.
    void AddFightMountByName(const SceneObject& value, const std::string& mount_point_name);
    void AddFightMount(const SceneObject& value) { AddFightMountByName(value, DefaultPoint); }
    void RemoveMount();
    bool HasMount() const { return bool(mount); }
    const SceneObject& GetMount() const { return mount; }
    void SetMountUpTriggerEnable(bool value) { enable = value; }

    // Of the character's clips: on its way up or down; 0 where it stands.
    void JumpUp(int32_t state);

    static constexpr const char* DefaultPoint = "mount_point";

private:
    void PutOn(const SceneObject& value, const std::string& pointName, size_t riderPoint);
    void Dismount();
    void OnPooled(const SceneObject& tree, const SceneObject& templateObject);
    bool IsMounted() const { return mount && mountPoint && mountAttach; }
    void Jump();

    int32_t prof = 0;  // profession
    std::vector<Point> attachPoints;

    engine::Ref<engine::Animator> animator, mountAnimator;
    bool isRiding = false;  // until RemoveMount, also on a mount that is gone
    SceneObject mount;
    Point mountAttach;  // the rider's point
    Point mountPoint;   // and the mount's, which it comes to
    int32_t jumpState = 0;
    engine::Vector3 lastPos, targetPos;  // of the character, in its parent's space
    engine::Vector3 offSet{0, 2, 0};     // from its saddle point to itself
    bool enable = true;                  // getting down is animated
    bool isFightMount = false;
};
