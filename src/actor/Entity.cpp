/*
 * Runs an entity's stay in the world and changes how its body looks. Init takes the ids, draws a
 * new running number, makes the shadow and collects the renderers and effect parts; hiding,
 * showing and the material functions then work on those collected lists, so they reach nothing
 * before Init. RecycleObj removes the shadow and selection marks and hands the body to the pool of
 * its model. Scripts change ids through SetId, which keeps the actor manager's lists and the event
 * registration in step.
 */
#include "actor/Entity.h"

#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "combat/SkillMgr.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/math/Number.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "fx/BlobShadow.h"
#include "motion/BaseTool.h"
#include "res/ResourceLoader.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// Parts of a model on this layer keep their materials.
constexpr int32_t fixedMaterialLayer = 22;

template <class T>
std::vector<engine::Ref<T>> FindParts(const engine::SceneObject& object) {
    auto found = object.FindAllBelow<T>();
    return {found.begin(), found.end()};
}

// Returns the shader of this name; null for an empty name, or if it is missing.
engine::Ptr<engine::Shader> FindShader(const std::string& name) {
    return name.empty() ? nullptr : CoreEntry::gResLoader()->LoadShader(name);
}

}  // namespace

// An entity that is no ActorObj just takes the value: EntityMgr compares the ids themselves at
// each search and has no index to update. An actor has to go through Renumber.
template <auto id, class T>
void Entity::SetId(T value) {
    auto* actor = dynamic_cast<ActorObj*>(this);
    if (!actor) {
        this->*id = value;
        return;
    }
    // ActorEventDispatcher knows him by his running number, which may be the one that changes.
    const bool isRegistered = CoreEntry::gActorMgr()->GetActorByEntityID(EntityID) == actor;
    if (isRegistered) actor->UnRegisterEvent();
    // If the running number changes from 7 to 9, he is unregistered under 7 and registered again
    // under 9. An actor whom the manager doesn't find under his present number is renumbered
    // without touching the events.
    CoreEntry::gActorMgr()->Renumber<id>(*actor, value);
    if (isRegistered) actor->RegisterEvent();
}

void Entity::Describe(engine::Type<Entity>& type) {
    using engine::Vec3;
    type.Base<engine::Component>()
        .Property("ServerID", &Entity::Id<&Entity::ServerID>, &Entity::SetId<&Entity::ServerID, int64_t>)
        .Property("entityid", &Entity::Id<&Entity::EntityID>, &Entity::SetId<&Entity::EntityID, int32_t>)
        .Property("EntityID", &Entity::Id<&Entity::EntityID>)
        .ScriptOnlyFields<&Entity::resid>()
        .Property("ConfigID", &Entity::Id<&Entity::ConfigID>, &Entity::SetId<&Entity::ConfigID, int32_t>)
        .ScriptOnlyFields<&Entity::mActorType, &Entity::enterAction, &Entity::dicEnterAction, &Entity::PointLight,
                          &Entity::mSpeedScale, &Entity::m_Speed, &Entity::m_CurveMovePos>()
        .Property("thisGameObject", &Entity::Owner)
        .Method("SetPosition", static_cast<void (Entity::*)(const Vec3&)>(&Entity::SetPosition))
        .Method("SetPosition", static_cast<void (Entity::*)(float, float)>(&Entity::SetPosition))
        .Methods<&Entity::GetPosition, &Entity::StealthSelf, &Entity::SetMaterialShader, &Entity::SetMaterialColor,
                 &Entity::setLightActive, &Entity::HideBlobShadow, &Entity::ShowBlobShadow, &Entity::Init,
                 &Entity::UnInit, &Entity::Recover, &Entity::NavigateTo, &Entity::GetSelTarget, &Entity::DoDamage,
                 &Entity::GetBoxColliderSize, &Entity::GetCollider, &Entity::GetColliderRadius, &Entity::SetSpeed,
                 &Entity::HideSelf, &Entity::ShowSelf, &Entity::ForceToRevive, &Entity::ForceToRebirth,
                 &Entity::RecycleObj>();
}

void Entity::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string&, bool) {
    ServerID = serverID;
    resid = resID;
    ConfigID = configID;
    EntityID = CoreEntry::gBaseTool()->GetIntQueueValue();
    m_Speed = 1;
    m_CurveMovePos = {};
    dicEnterAction.clear();
    if (m_shadowType != 0) {
        m_blodShadow = Owner().GetOrAddComponent<BlobShadow>();
        m_blodShadow->Init(this, m_shadowType);
        m_blodShadow->ShowShadow();
        // Twice the radius is the width of the body: a radius of 0.5 gives a scale of 1. The call
        // is virtual, so a kind's own GetColliderRadius must be able to answer by now; the base's
        // answer is 0.
        m_blodShadow->scaleX = m_blodShadow->scaleY = 2 * GetColliderRadius();
    }
    m_allSkinnedMesh = FindParts<engine::SkinnedMeshRenderer>(Owner());
    m_allMeshRender = FindParts<engine::MeshRenderer>(Owner());
    m_effectParts.clear();
    for (const char* name : {"Bip001", "hand_left", "hand_right", "E_Root"}) {
        // A model may lack some of these parts. Their entries are then null, and SetBodyShown
        // passes over them.
        m_effectParts.push_back(GetTransform().FindChild(name));
    }
    // Has to follow the searches above, since the base's ShowSelf goes through the lists they
    // fill. It also undoes a HideSelf from an earlier stay of the same body.
    ShowSelf();
}

// Shadow and selection marks go before the body does, so that they don't follow it into its next
// stay. resid must still be the one given to Init, because it chooses the pool.
void Entity::RecycleObj() {
    if (m_blodShadow) m_blodShadow->DestroyShadow();
    m_blodShadow = nullptr;
    if (auto skills = CoreEntry::gSkillMgr()) skills->DetachSelectTags(Owner());
    EntityID = 0;
    CoreEntry::gObjPoolMgr()->RecycleObject(resid, &Owner());
}

void Entity::HideBlobShadow() {
    if (m_blodShadow) m_blodShadow->HideShadow();
}
void Entity::ShowBlobShadow() {
    if (m_blodShadow) m_blodShadow->ShowShadow();
}

// With ground at height 3 under x 10 and z 20, the entity goes to (10, 3, 20).
void Entity::SetPosition(float x, float z) { SetPosition({x, CommonTools::GetTerrainHeight(engine::Vec2{x, z}), z}); }

// --- Looks

void Entity::SetBodyShown(bool shown) {
    // Effect parts are switched as whole objects, which takes their children along. Meshes only
    // have their renderers switched, so their objects stay active.
    for (const auto& effectPart : m_effectParts) {
        if (effectPart) effectPart->Owner().SetActive(shown);
    }
    for (const auto& part : m_allSkinnedMesh) {
        if (part) part->SetEnabled(shown);
    }
    for (const auto& part : m_allMeshRender) {
        if (part) part->SetEnabled(shown);
    }
}

// Goes through skinned meshes only; plain mesh renderers keep their materials. `change` never gets
// an empty list, so callers may take the first material without a check.
template <class F>
void Entity::ForEachMaterialList(F&& change) {
    for (const auto& part : m_allSkinnedMesh) {
        if (!part || part->Owner().Layer() == fixedMaterialLayer) continue;
        const auto& materials = part->OwnMaterials();
        if (!materials.empty()) change(materials);
    }
}

// Going back to opaque passes no property name, so the 0 is not used.
void Entity::StealthSelf(bool bStealth) {
    if (bStealth)
        SetMaterialShader("RapnoMobile/CharacterAlpha", "_BodyAlpha", 0.5f);
    else
        SetMaterialShader("RapnoMobile/Character", {}, 0);
}

void Entity::SetMaterialShader(const std::string& shaderName, const std::string& property, float value) {
    auto shader = FindShader(shaderName);
    ForEachMaterialList([&](const auto& materials) {
        engine::Material& material = *materials.front();
        // When the shader is missing, the part keeps its present one and the property is still
        // set.
        if (shader) material.SetShader(shader);
        // A colour may exceed int32_t: 0xFF000000 is 4278190080. It is therefore converted to
        // int64_t first, and the cast then keeps the same 32 bits, as -16777216.
        if (property.find("Color") != property.npos)
            material.SetColor(property, UiUtil::IntToColor(static_cast<int32_t>(engine::ToInt<int64_t>(value))));
        else if (!property.empty())
            material.SetFloat(property, value);
    });
}

void Entity::SetMaterialColor(const std::string& shaderName, const std::string& property, const engine::Color& color) {
    auto shader = FindShader(shaderName);
    ForEachMaterialList([&](const auto& materials) {
        engine::Material& material = *materials[materials.size() > 1 ? 1 : 0];
        if (shader) material.SetShader(shader);
        if (!property.empty()) material.SetColor(property, color);
    });
}

}  // namespace QEND
