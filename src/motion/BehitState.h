// The state of a character that was hit: it staggers, or is thrown back, and stands again.
#pragma once

#include <vector>

#include "combat/BehitParam.h"
#include "config/ConfigTables.h"
#include "motion/IActorState.h"

namespace QEND {

class GravityMotionBase;

class BehitState : public IActorState {
public:
    struct ActionAndTime {
        static void Describe(engine::Type<ActionAndTime>& type);

        std::string strAction;
        float needTime = 0;
    };
    // The clips with which a hit shows, and its times in seconds.
    struct BehitInfo : engine::Record {
        static void Describe(engine::Type<BehitInfo>& type);

        std::vector<ActionAndTime> strActionArry;
        float NonControlTime = 0;
        float moveTime = 0;
        float exitStateTime = 0;
    };

    static void Describe(engine::Type<BehitState>& type);
    BehitState();

    bool m_isHitDownState = false;  // it lies on the ground
    int32_t m_uuid = -1;            // the curve move that ends with the state; -1: the one without a number

    const engine::Ref<ActorObj>& AttackerActor() const { return m_attack; }

    // Returns how a hit by this skill shows. Also breaks off the cast of a boss that gets a plain hit, and the normal
    // attack of whoever a boss pushes back.
    engine::Ptr<BehitInfo> GetBeHitInfo(int32_t resID, int32_t skillID);
    // Throws the character back, instead of an earlier throw. The throw goes on even if the state changes. Returns
    // `backTime`, or 0 if no throw begins.
    float OnBehitMove(float backDistance, float backTime, const engine::Vec3& vDest, const engine::Vec3& vDir,
                      int32_t nSpeed);
    // Plays the sound of a hit, if the main player has struck it or was hit.
    void PlayBehitSound(ActorObj* BeHitActor, ActorObj* AttackActor, const ConfigRow& skillDesc);
    void ExitBehitState();
    void EndThrow() { m_bHitBack = false; }  // the character stays where it is

    // Moves a character that is being thrown back. Called in each frame, whatever its state is, but not after its
    // death.
    void FrameUpdate() override;

    // Gives the character its usual look again, a moment after the hit and when the state ends.
    void RecoverShader();
    // Removes the shader "Qalmi/VNContour" from the character. Only scripts call this.
    void RemoveShader();
    // Lets the main player act again, though the hit still shows. Only scripts call this.
    void NonControlEnd();

    void OnDisabled() override;

protected:
    void Enter() override;
    void Exit(const StateParameter& next) override;

private:
    void DoBehitEx();

    int32_t m_curSkillID = 0;
    engine::Ref<ActorObj> m_attack;
    float exitStateTime = 0;
    engine::Ptr<BehitParam> m_behitParame;
    engine::Ptr<BehitInfo> m_info;  // of the last hit
    engine::Ref<GravityMotionBase> m_gravityMotionBase;

    bool m_bHitBack = false;  // it is being thrown back
    engine::Vec3 m_backSrcPos, m_backDir;
    double m_backBeginTime = 0;
    float m_backSpeed = 10, m_backDistance = 0;
};

}  // namespace QEND
