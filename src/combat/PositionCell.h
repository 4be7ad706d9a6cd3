// Moves the skill object away from its caster: onto a target, along points, or in circles. Such a cast can't be broken
// off.
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"

namespace QEND {

class PositionCell : public SkillCell<PositionCellDesc> {
public:
    static void Describe(engine::Type<PositionCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void SyncPosition();
    // Returns a point of the way; the place where the caster stood at the beginning if there is no such point.
    engine::Vec3 GetPos(int32_t index) const;
    void Reset();
    void StartToMove() { isStartMoving = true; }
    // Turns an offset to the right, up and ahead of the caster, as he stood at the beginning, into one along the
    // world's axes.
    engine::Vec3 GetSpacePos(const engine::Vec3& pos) const;
    engine::Vec3 GetTargetPos() const;
    void ProcessRotation(const engine::Vec3& center);

    void OnLateFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    void PlaceSkill();
    // Moves the skill by one frame's step. The skill ends at a point with `EndSkill`.
    void MoveSkillAlongPath();
    // Returns the next point of the way; null at its end.
    const PointDesc* FindNextPoint() const;

    ConfigRow behaviorSkillDesc;
    engine::Vec3 orgPos, orgFront{0, 0, 1}, orgRight{1, 0, 0};
    engine::Vec3 curMovingPos;
    float rotatingTimer = 0, accumlatedRotatingDuration = 0;  // seconds
    float rotatingAngle = 0;                                  // in radians
    int32_t currentIndex = -1, currentRotationIndex = -1;
    bool isStartMoving = false;
    engine::Ref<engine::Transform> targetTransform;
};

}  // namespace QEND
