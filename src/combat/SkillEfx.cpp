/*
 * Fits effects to the caster they belong to and passes blows on to breakable scenery. The
 * functions keep no state and don't call one another, so they need no order among themselves.
 * Where an object has to be loaded, a failure comes back as null and callers must check for it.
 * The aftermath effect comes from the object pool and gets a component that knows its lifetime,
 * while the mark that faces like the caster is a plain clone without one.
 */
#include "combat/SkillEfx.h"

#include "actor/ActorObj.h"
#include "core/CoreEntry.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/object/Runtime.h"
#include "engine/render/ParticleScaler.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/EfxSetAttachPoint.h"
#include "fx/ghostMesh.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"
#include "scene/Broked.h"
#include "scene/SceneMgr.h"

namespace QEND {
namespace {

// Returns the last part of the body that is no weapon; the first one if all are.
engine::SkinnedMeshRenderer* BodyMesh(const ActorObj& caster) {
    // The first mesh counts whatever its name, then each later one without "weapon" in its name
    // replaces it. For body, weapon_l, head the result is head. Without any mesh it is null.
    engine::SkinnedMeshRenderer* found = nullptr;
    for (auto* mesh : caster.Owner().FindAllBelow<engine::SkinnedMeshRenderer>()) {
        if (!found || mesh->Owner().Name().find("weapon") == std::string::npos) found = mesh;
    }
    return found;
}

}  // namespace

void SkillEfx::AttachPartsToBody(engine::SceneObject& effect, const ActorObj& caster) {
    for (auto* part : effect.FindAllBelow<EfxSetAttachPoint>(true)) {
        if (part->m_attachPointEnum == E_None) continue;
        part->Init(true);
        // The enum value's name doubles as the name of the child to look for, so renaming a value
        // changes where parts are attached.
        part->m_aimPoint = caster.GetChildTransform(
            std::string(engine::TypeOf<AttachPoint>().NameOf(static_cast<int64_t>(part->m_attachPointEnum))));
    }
    auto trails = effect.FindAllBelow<ghostMesh>(true);
    engine::SkinnedMeshRenderer* body = trails.empty() ? nullptr : BodyMesh(caster);
    for (auto* trail : trails) {
        if (trail->characterMesh.empty()) trail->characterMesh.resize(1);
        trail->characterMesh[0] = body;
    }
}

EfxAttachActionPool* SkillEfx::ShowAftermathEffect(const ConfigRow& action, const ActorObj* caster,
                                                   engine::Transform& at) {
    std::string path = Column<std::string>(action, "remain");
    engine::SceneObject* effect = path.empty() ? nullptr : CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return nullptr;
    float life = action->Get<float>("skillEfxLength");
    // The configured length goes first, then that of the effect's own curves. If that is
    // practically zero too, the effect lasts as long as the caster's animation for this action;
    // without a caster it keeps the tiny value.
    if (life <= 0) life = engine::CurveAnimation::LengthOf(*effect);
    if (life <= 0.001f && caster) life = caster->GetActionLength(action->Get<std::string>("animation"));
    auto* follower = effect->GetOrAddComponent<EfxAttachActionPool>();
    follower->InitRemain(&at, life, false);
    return follower;
}

void SkillEfx::SetHorizontalScale(engine::SceneObject& effect, float scale) {
    effect.GetTransform().SetLocalScale({scale, 1, scale});
    effect.GetOrAddComponent<engine::ParticleScaler>()->SetScale(scale);
}

engine::SceneObject* SkillEfx::CreateFacingLikeCaster(const std::string& path, const ActorObj& caster,
                                                      const engine::Vec3& position) {
    engine::SceneObject* mark = CoreEntry::gResLoader()->ClonePre(path);
    if (!mark) return nullptr;
    mark->GetTransform().SetPosition(position);
    mark->GetTransform().SetForwardAxis(caster.GetTransform().ForwardAxis());
    return mark;
}

std::string SkillEfx::FriendlyWarningPath(const std::string& warning) {
    // Other paths come back unchanged, so a path ending in "fx_yujing_a" becomes "fx_yujing_alan"
    // only under this folder.
    return warning.starts_with("Effect/skill/remain/fx_yujing_") ? warning + "lan" : warning;
}

void SkillEfx::BreakObjectsIfMainPlayer(ActorObj& caster, int32_t skillWeight,
                                        const std::function<bool(engine::Transform& thing)>& isHit) {
    if (!caster.IsMainPlayer()) return;
    for (const auto& thing : CoreEntry::gSceneMgr()->brokedObjArray()) {
        if (!thing || !isHit(thing->GetTransform())) continue;
        auto* broked = thing->GetComponent<Broked>();
        // A failure in one thing is logged here, so the rest of the list is still tried.
        if (broked)
            engine::RunAndLogFailure("a thing that breaks", [&] { broked->DoBroked(&caster.Owner(), skillWeight); });
    }
}

}  // namespace QEND
