// What the bar above a character's head shows: its health and shield. It tells the bars when they have to come, change
// and go.
#pragma once

#include <string>

#include "core/GameEvent.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class BaseAttr;
class EventParameter;

class ActorHealth : public engine::Record {
public:
    static void Describe(engine::Type<ActorHealth>& type);
    ActorHealth() = default;
    explicit ActorHealth(ActorObj* actor);

    engine::Ref<ActorObj> Actor;

    int32_t ActorType() const;
    int64_t CurHp() const;
    int64_t MaxHp() const;
    // No number while the maximum is 0.
    float HPProgress() const { return static_cast<float>(CurHp()) / static_cast<float>(MaxHp()); }
    int64_t CurShield() const;
    int64_t MaxShield() const { return 100; }

    // The dead have none, nor have those who hide. The main player keeps his while he hides.
    void OnCreateHPBar();
    void OnHPLevelChange() { OnCreateHPBar(); }
    void OnLordChange() { OnCreateHPBar(); }
    void OnHPChange();
    void OnResetHP() { OnHPChange(); }
    void OnPKModeStatus();
    void OnPetLevelChange();
    // It hangs at the child `name` of `go` now.
    void OnNodeChange(engine::SceneObject* go, const std::string& name);
    // An empty one takes it away.
    void OnHeroTitleChange(const std::string& szIcon);
    void OnChangeFaction(int32_t iCamp);

    // For at least so many seconds, whoever is the target.
    void ShowHPBar(float duration);
    // A bar that ShowHPBar still holds goes only with `force`.
    void OnRemoveHPBar(bool force);
    void OnDead() { OnRemoveHPBar(true); }
    void OnStealth(bool hides);
    void Update(float dt);

private:
    const BaseAttr* Attr() const;
    // A monster's bar comes with a fight and goes by itself. All others have theirs as long as they live.
    bool ComesAndGoes() const;
    void Tell(GameEvent ge);
    void Tell(GameEvent ge, const engine::Ptr<EventParameter>& parameter);

    float mHPBarHideCount = 0;
};

}  // namespace QEND
