/*
 * Shows the model named in a buff's config row under the object's animation root. OnCreated finds
 * that root once; without it, RefreshBuff and ClearModel show and remove nothing. RefreshBuff
 * reads m_CurrentBuffId anew, so a script sets the id first and then calls it.
 */
#include "combat/BuffTrigger.h"

#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"
#include "res/ResourceLoader.h"

namespace QEND {

void BuffTrigger::Describe(engine::Type<BuffTrigger>& type) {
    type.Base<Entity>()
        .Fields<&BuffTrigger::m_CurrentBuffId>()
        .ScriptOnlyFields<&BuffTrigger::m_AnimationRoot, &BuffTrigger::m_Actived, &BuffTrigger::SkillBuffDesc>()
        .Methods<&BuffTrigger::RefreshBuff, &BuffTrigger::ClearModel, &BuffTrigger::MergerArray>();
}

void BuffTrigger::OnCreated() {
    engine::Transform* root = GetTransform().FindChild("ModelRoot/AnimationRoot");
    m_AnimationRoot = root ? &root->Owner() : nullptr;
    if (auto* box = GetComponent<engine::BoxCollider>()) box->SetTrigger(true);
}

void BuffTrigger::RefreshBuff() {
    // The old model goes first, so an id without a config row, or a failed load, leaves nothing on
    // show.
    ClearModel();
    SkillBuffDesc = ConfigManager::Instance().Skill().GetBuffConfig(m_CurrentBuffId);
    if (!SkillBuffDesc || !m_AnimationRoot) return;
    auto fail = [&](const char* why) { log::Error("skillBuff id " + std::to_string(m_CurrentBuffId) + why); };
    auto model = CoreEntry::gResLoader()->Load(SkillBuffDesc->Get<std::string>("buff_param3"));
    if (!model) return fail(":SkillBuff里的模型(特效)路径有问题");
    engine::SceneObject* visual = model->Root() ? engine::Runtime::Current().Copy(model->Root()) : nullptr;
    if (!visual) return fail(":实例化模型(特效)失败");
    engine::Transform& transform = visual->GetTransform();
    transform.SetParent(&m_AnimationRoot->GetTransform());
    // Set after the parent, because local values count from it. The rotation is not reset.
    transform.SetLocalPosition({});
    transform.SetLocalScale({1, 1, 1});
    m_Actived = true;
}

void BuffTrigger::ClearModel() {
    if (!m_AnimationRoot) return;
    for (engine::SceneObject* child : m_AnimationRoot->Children()) engine::Runtime::Current().Destroy(child);
}

std::vector<int32_t> BuffTrigger::MergerArray(const std::vector<int32_t>& First,
                                              const std::vector<int32_t>& Second) const {
    std::vector<int32_t> merged;
    for (const auto* list : {&First, &Second}) {
        // Order and duplicates stay: {3, 0, 5} and {-1, 5} give {3, 5, 5}.
        std::ranges::copy_if(*list, std::back_inserter(merged), [](int32_t id) { return id > 0; });
    }
    return merged;
}

}  // namespace QEND
