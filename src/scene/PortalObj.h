// A way out of the map. Whoever may go and walks into it asks the server for the next one; others are told why not.
#pragma once

#include "actor/Entity.h"
#include "config/ConfigTables.h"
#include "core/EventMgr.h"

namespace QEND {

class PlayerObj;

class PortalObj : public Entity {
public:
    static void Describe(engine::Type<PortalObj>& type);

    // Has no effect until the main player has left it: he has arrived here, got up here, or stood here already. Only a
    // way across the maps that leads back through it takes him along.
    bool m_IgnoreEnter = false;

    const ConfigRow& PortalCfg() const { return m_PortalCfg; }
    engine::Ref<engine::SceneObject> EffectObj() const { return m_EffectObj; }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void OnFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerExit(engine::Collider& other) override;

private:
    void OnReborn(GameEvent ge, EventParameter* parameter);
    bool Reaches(const PlayerObj& player, const engine::Vec3& place) const;
    // He goes by himself to a place beyond it, or does a quest beside it.
    bool LeadsPast(const PlayerObj& player) const;
    void GoThrough();
    // Until the map behind it is here or the player goes away.
    engine::Task AwaitMap(std::string scene);
    void ReturnEffect();

    ConfigRow m_PortalCfg;
    engine::Ref<engine::SceneObject> m_EffectObj;
    engine::Task m_wait;
};

}  // namespace QEND
