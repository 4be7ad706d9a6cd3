// A portal that leads to another map or to an activity. When the main player walks into it, it asks the server to let
// him through, or tells him why he may not go.
#pragma once

#include "actor/Entity.h"
#include "config/ConfigTables.h"
#include "core/EventMgr.h"

namespace QEND {

class PlayerObj;

class PortalObj : public Entity {
public:
    static void Describe(engine::Type<PortalObj>& type);

    // Whether the portal ignores the main player until he has left it, since he has arrived here, was revived here or
    // has got another body here. It still takes him along if his way across the maps leads through it.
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
    void IgnorePlayerRevivedInside(GameEvent ge, EventParameter* parameter);
    bool WouldTouch(const PlayerObj& player, const engine::Vec3& place) const;
    // Returns whether the player doesn't mean the portal: he walks by himself to a place beyond it, or does a quest
    // beside it.
    bool IsPassingBy(const PlayerObj& player) const;
    void RequestPassage();
    // Waits until the map behind the portal has been downloaded, and then requests the passage. The wait ends when the
    // player walks away.
    engine::Task RequestPassageWhenDownloaded(std::string scene);
    void ReturnEffectToPool();

    ConfigRow m_PortalCfg;
    engine::Ref<engine::SceneObject> m_EffectObj;
    engine::Task m_wait;
};

}  // namespace QEND
