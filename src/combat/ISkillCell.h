// The base of the parts that skills are made of. A skill object takes each out of the pool of its template, hands it
// its description, and keeps it below itself until the cast ends.
#pragma once

#include "config/SkillCellData.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class SkillBase;

// What the parts of a skill tell each other.
enum SkillCellEventType : int32_t {
    SE_NONE = 0,
    SE_DESTROY_ACTION_EFX = 1,  // the effects that came with the movement go at once
    SE_STOP_CARRYOFF_TARGET = 2,
    SE_MAX = 3
};

class ISkillCell : public engine::Component {
public:
    using Data = engine::Ptr<ISkillCellData>;
    using Arguments = std::vector<engine::Value>;

    static void Describe(engine::Type<ISkillCell>& type);

    bool m_bIsAoe = true;  // false: the skill means its target alone

    // For one cast, or for one of those whom it hits.
    virtual void Init(const Data& cellData, SkillBase* skillBase);
    virtual void Init(const Data& cellData, SkillBase* skillBase, ActorObj* actorBase);
    virtual void OnEvent(SkillCellEventType eventType, const Arguments& valueArgs) { (void)eventType, (void)valueArgs; }
    // Leaves what shows the reach of the skill with its caster.
    virtual void ShowSkillScope() {}
    // Has ready what the cell will need.
    virtual void Preload(const Data& cellData, SkillBase* skillBase) { ISkillCell::Init(cellData, skillBase); }
    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

    // One blow, in cells that land some.
    virtual void CalculateDamage() {}
    // The cast has come to its end by itself. The blows that were due up to now land.
    void OnSkillOver();

    // Each use begins in the frame after the cell has left its pool, once it knows its skill.
    void OnEnabled() override { Schedule<&ISkillCell::StartUse>(0); }
    // It ends with the return to the pool, and so does everything that was scheduled.
    void OnDisabled() override;
    void StartUse();

protected:
    // Once a use. There are a caster and a description then, and the skill is really cast.
    virtual void OnUse() {}
    virtual void OnUseEnd() {}
    // Whether the cell can be made from this.
    virtual bool Takes(const ISkillCellData& cellData) const { return (void)cellData, true; }

    ActorObj* Caster() const;
    // The player whom the caster fights, if it is one: he stands in no list of monsters.
    ActorObj* Rival() const;
    // Calls one of the cell's own described steps in `seconds` from now; at once when that is no time.
    template <auto step>
    void In(double seconds) {
        CancelScheduled<step>();
        if (seconds > 0) return Schedule<step>(seconds);
        [this]<class Cell>(void (Cell::*now)()) { (static_cast<Cell*>(this)->*now)(); }(step);
    }
    // The next blow comes at this time of the cast: what one frame was late doesn't add up.
    void StrikeAt(float time);

    engine::Ref<SkillBase> m_skillBase;
    Data m_cellData;
    float m_hitTime = 0;  // of the next blow, in the cast
};

// A cell that is made from one kind of description.
template <class T>
class SkillCell : public ISkillCell {
public:
    engine::Ptr<T> Desc() const { return engine::Ptr<T>(static_cast<T*>(m_cellData.Get())); }

protected:
    // The defaults before the first use: scripts may ask a cell at any time.
    const T& D() const {
        static const T none;
        return m_cellData ? static_cast<const T&>(*m_cellData) : none;
    }
    bool Takes(const ISkillCellData& cellData) const override { return dynamic_cast<const T*>(&cellData); }
};

}  // namespace QEND
