// The effect on a character who uses the skill of an artifact.
#pragma once

#include "config/ConfigTables.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;
class EfxAttachActionPool;

class SkillMagicKeyBase : public engine::Component {
public:
    static void Describe(engine::Type<SkillMagicKeyBase>& type);

    static void CreateMagicKey(ActorObj* attackObj, int32_t skillID);

    void Init(ActorObj* attackObj, int32_t skillID);
    void HideSkillScope();
    void DestroyEfx();
    void PlayActionEfxSound() {}  // for scripts

private:
    engine::Ref<ActorObj> m_actor;
    ConfigRow m_skillDesc;
    engine::Ref<EfxAttachActionPool> m_actionEfx;
    std::vector<engine::Ref<engine::SceneObject>> m_attachEfxObjectlist;
    int32_t m_skillID = 0;
};

}  // namespace QEND
