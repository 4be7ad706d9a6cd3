// One cast of one skill, on an object out of the pool of "Skill/SkillBase". It moves the caster, shows and sounds what
// belongs to that, and has the skill's cells do the rest. However the cast ends, the object goes back to its pool.
//
//     prepare stage, if the skill has one -> cast stage -> end
//
// The same object shows where a skill would work, and has what it needs ready beforehand.
#pragma once

#include "combat/ISkillCell.h"
#include "config/ConfigTables.h"
#include "config/SkillDescs.h"
#include "core/GameEvent.h"

namespace QEND {

class Bullet;
class CompositedSkillCell;
class DamageCell;
class EfxAttachActionPool;
class EventParameter;
struct StateParameter;

class SkillBase : public engine::Component {
public:
    // What is seen and heard of a cast, as the tables have it.
    struct SkillPlayParam {
        static void Describe(engine::Type<SkillPlayParam>& type);

        std::string action;  // the caster's clip
        float startTime = 0;
        float speed = 1;
        std::string sound, voice;
        std::string actionEfx;
        std::string remainEfx;
    };

    static void Describe(engine::Type<SkillBase>& type);

    engine::Ref<ActorObj> m_actor;     // who casts it
    engine::Ref<ActorObj> m_hitActor;  // whom it is meant for, if anybody
    int32_t m_skillID = 0;
    ConfigRow m_skillDesc;
    ConfigRow m_skilleffect;  // none for a skill without an area
    float m_speed = 1;
    bool m_bIsAoe = true;               // false: it means its target alone
    bool m_onlyShowSkillScope = false;  // nothing is cast
    bool IsOver = false;
    bool SubSkill = false;          // another skill casts it, and goes on afterwards
    std::vector<int32_t> m_within;  // itself, and those that led to it
    bool canMove = false;
    bool canBeBroke = true;
    bool ShouldUpdatePositionToCastObj = true;          // it stays with its caster
    float SkillOverTime = 0;                            // seconds from the cast stage to the end
    std::vector<engine::Ref<ActorObj>> m_hitByBullets;  // who has been hit by its projectiles
    engine::Ref<CompositedSkillCell> compositedSkillCell;

    float prepareKeepTime() const { return m_prepareKeepTime; }
    // None once he has left the world, though his body may be somebody else's in the same frame.
    ActorObj* Caster() const;
    // Another number for each cast: what outlives its cast must not take the next one for it.
    uint32_t Use() const { return m_use; }
    // Seconds since its present stage has begun. Cells begin a frame later, however long that lasts.
    float Passed() const;

    // --- The cast

    void Init(ActorObj* attackObj, ActorObj* beHitObj, int32_t skillID, bool onlyShowSkillScope);
    void StartSkill();
    void CastSkill();
    void SkillEnd();
    // By another state of the caster. Some skills go on.
    void BreakSkill(const StateParameter& stateParm);
    // It does not get from its preparation to the cast: its caster staggers.
    void BreakPrepareSkill();
    bool IsBroken() const { return m_broken; }
    void SkillIsOver() { IsOver = true; }
    bool CanBreakSkill(const StateParameter&) const { return canBeBroke; }
    bool CanBeBroke() const { return canBeBroke; }
    bool CanMove() const { return canMove; }
    // Between players it shows that a strong hit would do so.
    bool CanBeBrokenByHit(const StateParameter& stateParm, const engine::Ptr<SkillBehitDisplayDesc>& behitDisplay);
    // The caster's part is over while the skill goes on.
    void SkillAnimationIsOver();

    // --- Beforehand

    void ShowSkillScope();
    void HideSkillScope();
    // The caster may be none.
    void Preload(ActorObj* own, int32_t skillID);
    // For nobody yet; it goes back to its pool.
    void PreloadOnly(int32_t skillID);

    // --- For its cells

    void AddSkillCell(engine::SceneObject* cell);
    // Takes one out of its pool, without a description yet; none when it cannot be had.
    ISkillCell* MakeCell(const std::string& path);
    // A further one for a running cast.
    void AddCell(const ISkillCell::Data& data);
    // To all cells.
    void SendEvent(SkillCellEventType eventType, const ISkillCell::Arguments& valueArgs = {});
    // A projectile that moves and ends with the skill.
    void AttachABullet(Bullet* bullet);
    void Syncm_transform();
    void AutoLookatTarget();
    // How far the caster is in his clip.
    float GetCurActionTime() const;
    ActorObj* GetSelTarget() const;
    // A part of the caster.
    engine::Transform* FindChildTransform(const std::string& transformName) const;
    ActorObj* GetTargetFromSelector(DamageCell* dmgCell) const;
    // Whether it still has this one to cast.
    bool IsSubSkill(int32_t skillId) const;
    static int32_t GetSkillVersion(ActorObj*, const ConfigRow&) { return 0; }
    // Ends what is seen of the movement, and gives the cells back.
    void DestroyEfx();
    void HideSelf();
    void ShowSelf() {}  // for scripts

    void OnEnabled() override { Schedule<&SkillBase::StartSkill>(0); }
    void OnDisabled() override;
    void OnLateFrame() override;

    // The effect that goes with the caster's movement.
    void PlayActionEfx();
    // It has gone back to its pool by itself.
    void ForgetActionEfx();

private:
    engine::Ptr<SkillClassDisplayDesc> Display() const;
    void Begin();
    void Cast();
    void PlayAction();
    bool ShowsAll() const;
    float ClipLength() const;
    void MakeCells(const std::vector<ISkillCell::Data>& list, bool casting);
    void PreloadCells(const std::vector<ISkillCell::Data>& list, int32_t displayID);
    void CheckSkillCell(ISkillCell& cell);
    void ShowWarning();
    void EndWarning();
    bool CasterIsHere() const;
    bool IsWholeBroken() const;
    bool IsPresentCast() const;
    void GiveBack();
    void OnHideScope(GameEvent ge, EventParameter* parameter);

    SkillPlayParam m_play;
    float m_prepareKeepTime = 0;
    float m_startPlayTimeSet = 0;  // where in the clip it begins
    int32_t m_casterID = 0;        // of this stay in the world: bodies are used again
    uint32_t m_use = 0;
    bool m_broken = false;
    double m_castAt = 0;
    engine::Vec3 m_efxPosition;
    engine::Ref<engine::SceneObject> efxObj;
    engine::Ref<EfxAttachActionPool> m_actionEfx;
    engine::Ref<EfxAttachActionPool> m_warning;  // on the ground, of what a boss prepares
    double m_warningEnds = 0;                    // then it may be somebody else's
    std::vector<engine::Ref<engine::SceneObject>> m_skillCellObjectlist;
    std::vector<engine::Ref<Bullet>> attachingBulletList;
};

}  // namespace QEND
