// Companions that fight at their owner's side.
#pragma once

#include "actor/PersonObj.h"

namespace QEND {

class PetObj : public PersonObj {
public:
    static void Describe(engine::Type<PetObj>& type);

    engine::Ref<ActorObj> m_MasterActor;  // null while he is out of sight
    int64_t m_MasterServerID = 0;
    int32_t Starlevel = 0;
    int32_t Qua = 0;  // its quality
    std::string OwnName;
    std::vector<int32_t> m_skillList;

    void SetMaster(ActorObj* master);
    void SetMaster(int64_t ownerID);
    // Hides or shows the pet like its owner.
    void CopyMasterVisibility();
    const ConfigRow& PetConfig() const { return m_PetConfig; }
    engine::Ref<engine::BehaviorAgent> PetAgent() { return PlayerAgent(); }
    // If the body has a PetAgent already, that is switched off; otherwise the pet gets one, which follows the main
    // player.
    void InitPetAgent();

    // Sets the speed at once. Later changes of the attribute come gradually.
    void InitSpeed(float speed);
    float GetSpeed() const override { return m_CurSpeed; }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void OnFrame() override;
    void UpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) override;
    void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) override;
    void NavigateTo(const engine::Vec3& pos) override;
    void DoRevive() override {}
    void ForceToRevive() override {}
    ActorList ListedAs() const override { return ActorList::Pets; }
    float GetDeathDuration() const override { return 1; }

private:
    void ApplyScaleAndHalo();

    engine::Ref<engine::BehaviorAgent> m_addedAgent;  // the one that InitPetAgent has added
    ConfigRow m_PetConfig;
    engine::Ref<engine::SceneObject> m_rarityHalo;
    float m_CurSpeed = 0;
    bool m_IsLerp = false;  // the speed is on its way to that of the attributes
    float m_TimeParam = 0;  // seconds since the speed began to change
    float m_TimeScale = 0;
};

}  // namespace QEND
