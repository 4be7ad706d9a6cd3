// Lies in the world and shows the model of a buff once a script calls `RefreshBuff`. Placed by scenes and templates.
#pragma once

#include "actor/Entity.h"
#include "config/ConfigTables.h"

namespace QEND {

class BuffTrigger : public Entity {
public:
    static void Describe(engine::Type<BuffTrigger>& type);

    int32_t m_CurrentBuffId = 0;
    engine::Ref<engine::SceneObject> m_AnimationRoot;  // the parent of the model
    bool m_Actived = false;                            // a model was shown
    ConfigRow SkillBuffDesc;

    void OnCreated() override;
    void OnDisabled() override { CancelScheduled<&BuffTrigger::RefreshBuff>(); }
    void RefreshBuff();
    void ClearModel();
    // Returns the numbers above 0 of `First`, then those of `Second`.
    std::vector<int32_t> MergerArray(const std::vector<int32_t>& First, const std::vector<int32_t>& Second) const;
};

}  // namespace QEND
