// A trap that a maker of maps places. It plays its attack when the main player walks into it, but that is only the
// look: the server's trap decides what happens to him.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

struct SkillClassDisplayDesc;

class TriggerTrap : public ActorObj {
public:
    enum TrapShape : int32_t { SHAPE_circel = 0, SHAPE_rectangle = 1 };

    static void Describe(engine::Type<TriggerTrap>& type);

    engine::Vec3 Pos;
    // The size of its area: a circle's radius, or both sides of a rectangle.
    float m_widthX = 2, m_widthZ = 2;
    TrapShape m_shape = SHAPE_rectangle;
    int32_t m_nTriggerNum = 0;  // the trap strikes this many times and once more; 0: without end
    // Makers of maps set these, but the game doesn't use them.
    float m_startTime = 1, m_sleepTime = 1, m_warningTime = 3, m_workTime = 2;
    int32_t m_trapType = 0;

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void playAction(const std::string& strAction);
    void damagePlayer() { playAction("attack001"); }
    // Takes over the shape and size of the skill's area. Always returns (0, 0).
    engine::Vec2 getSize(const engine::Ptr<SkillClassDisplayDesc>& skill);
    // Shows the area on the ground, unless the trap has struck for the last time.
    void showDecal();
    void hideDecel();

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    bool IsSpent() const { return m_nTriggerNum > 0 && m_nCurTriggerNum > m_nTriggerNum; }

    int32_t m_nCurTriggerNum = 0;
    engine::Ref<engine::ClipPlayer> m_anim;
    engine::Ref<engine::SceneObject> m_warningDecel;
};

}  // namespace QEND
