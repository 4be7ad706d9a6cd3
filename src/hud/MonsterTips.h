// An arrow that leads to the next monsters. GameLogicMgr switches it on while they wait for the player, and off when he
// is there.
#pragma once

#include "core/GameEvent.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class EventParameter;

class MonsterTips : public engine::Component {
public:
    static void Describe(engine::Type<MonsterTips>& type);

    // Set by the template: the arrow, what is shown at its tip, where the tip is, and an object that is moved to the
    // side of the arrow where the monsters are.
    engine::Ref<engine::SceneObject> RotObj, GoSprite, GoObj, tempPos;
    float lookAtDis = 3;

    engine::Vec3 monsterPos;
    bool m_active = false;

    // Returns the object of this class that was made last; null if it is gone.
    static MonsterTips* myself();

    // Switches the arrow on, or off with `intParameter` 0.
    static void SetMonsterTips(GameEvent ge, EventParameter* parameter);
    void OnExitFuBen(GameEvent ge, EventParameter* parameter);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void OnArrowSwitch(GameEvent ge, EventParameter* parameter) { SetMonsterTips(ge, parameter); }
    // Points the arrow to the zone of the next monsters, or hides it. Without such a zone the arrow stays as it is.
    void SetArrowOn(bool on);
    void SetArrowVisible(bool shown);
    void TurnArrow();

    float lastangle = 0;
};

}  // namespace QEND
