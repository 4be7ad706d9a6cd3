// Takes the skill away from its caster: onto a target, along points, or in circles. Nothing breaks such a cast.
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"

namespace QEND {

class PositionCell : public SkillCell<PositionCellDesc> {
public:
    static void Describe(engine::Type<PositionCell>& type);

    void Init(const Data& cellData, SkillBase* skillBase) override;
    void SyncPosition();
    // A point of the way; where the caster stood for one that there is not.
    engine::Vec3 GetPos(int32_t index) const;
    void Reset();
    void StartToMove() { isStartMoving = true; }
    // Right, up and ahead of the caster as he stood at the beginning.
    engine::Vec3 GetSpacePos(const engine::Vec3& pos) const;
    engine::Vec3 GetTargetPos() const;
    void ProcessRotation(const engine::Vec3& center);

    void OnLateFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    void Place();
    void GoOn();
    // None at the end of the way.
    const PointDesc* Next() const;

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
