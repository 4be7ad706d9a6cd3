/*
 * Creates the effect for a row's action_type and handles the visual that comes with it.
 * CreateBuffEffect makes the object and calls Init, which reads the path and the attach point from
 * the row; OnEnter later sets ownerBuff and takes the visual from the pool, and OnExit gives it
 * back. A visual either hangs on a part of the body or stands free, and then Update puts it at
 * refNode.
 */
#include "combat/BuffEffect.h"

#include <ranges>

#include "actor/ActorBuffs.h"
#include "actor/ActorObj.h"
#include "combat/Buff.h"
#include "combat/BuffEffects.h"
#include "core/CoreEntry.h"
#include "core/Log.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

constexpr float aboveGround = 0.1f;
constexpr const char* attachPoints[] = {"", "E_top", "E_Spine", "E_Root"};  // by "buff_param4"

template <class T>
engine::Ptr<BuffEffect> Create() {
    return engine::New<T>();
}

// Creates the effect of a buff; the index is the "action_type" of its row.
constexpr engine::Ptr<BuffEffect> (*effectCreators[])() = {nullptr,
                                                           Create<ScaleBuffEffect>,
                                                           Create<BoneBuffEffect>,
                                                           Create<RebornEffect>,
                                                           Create<LimitControlEffect>,
                                                           Create<RecoverBuffEffect>,
                                                           Create<StealthBuffEffect>,
                                                           Create<SheepBuffEffect>,
                                                           Create<MaterialBuffEffect>,
                                                           Create<FearBuffEffect>,
                                                           Create<CharmBuffEffect>,
                                                           Create<DisarmBuffEffect>,
                                                           Create<ChangeAttrEffect>,
                                                           Create<DisarmBuffEffect>,
                                                           Create<DisarmBuffEffect>};

}  // namespace

void BuffEffect::Describe(engine::Type<BuffEffect>& type) {
    using Self = BuffEffect;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::bFinished>()
        .Property("ownerBuff", &Self::OwnerBuff)
        .ScriptOnlyFields<&Self::buffdelayTime, &Self::owner, &Self::giver, &Self::effectDesc, &Self::sBindPos,
                          &Self::effectPath, &Self::m_skillLevel, &Self::boneEffect, &Self::refNode,
                          &Self::scaleEffectWithOwner>()
        .Statics<&Self::CreateBuffEffect>()
        .Methods<&Self::Init, &Self::InitBase, &Self::OnEnter, &Self::Update, &Self::OnExit, &Self::OnDie,
                 &Self::OnStealth, &Self::OnTimeOut, &Self::ReplaceBuff, &Self::RefreshAttrs, &Self::Stacking,
                 &Self::SetFinished, &Self::IsFinished>();
}

engine::Ptr<BuffEffect> BuffEffect::CreateBuffEffect(const ConfigRow& desc, Buff* buff) {
    // Unsigned, so that a negative number becomes a huge one and fails the same check as one past
    // the table: -1 turns into 4294967295. 0 has an empty entry and gives null as well.
    const auto kind = static_cast<uint32_t>(Column<int32_t>(desc, "action_type"));
    if (!buff || kind >= std::size(effectCreators) || !effectCreators[kind]) return nullptr;
    auto effect = effectCreators[kind]();
    // ownerBuff is still null during Init, so an Init can't ask for the buff's duration; that has
    // to wait for OnEnter.
    effect->Init(desc, buff->owner.Get(), buff->giver.Get());
    return effect;
}

void BuffEffect::Init(const ConfigRow& desc, ActorObj* bearer, ActorObj* givenBy) {
    owner = bearer;
    giver = givenBy;
    effectDesc = desc;
    auto visual = Column<std::string>(desc, "buff_param3");
    if (visual.empty()) log::Warning("提示:buff_param3 empty:" + std::to_string(Column<int32_t>(desc, "id")));
    effectPath = visual.empty() ? "" : "Effect/skill/buff/" + visual;
    const auto attachPoint = static_cast<uint32_t>(Column<int32_t>(desc, "buff_param4"));
    // 2 gives E_Spine. A number outside the table leaves the name empty, and the visual hangs on
    // the body itself.
    if (attachPoint < std::size(attachPoints)) sBindPos = attachPoints[attachPoint];
}

void BuffEffect::OnEnter(Buff* buff) {
    ownerBuff = buff;
    // An effect can enter more than once; a visual that it still has goes back first, because the
    // next one takes its place in boneEffect.
    ReturnToPool(boneEffect);
    if (owner && !owner->IsDeath()) boneEffect = CreateVisual(refNode, scaleEffectWithOwner);
    // CreateVisual returns null without an owner, so he needs no check here.
    if (boneEffect) OnStealth(owner->m_bStealthState || !owner->Visiable);
}

engine::SceneObject* BuffEffect::CreateVisual(engine::Ref<engine::Transform>& attachedTo, bool scaledWithOwner) const {
    if (!owner || effectPath.empty()) return nullptr;
    engine::SceneObject* visual = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(effectPath);
    if (!visual) return nullptr;
    engine::Transform& body = owner->GetTransform();
    // If the body has no part of this name, the visual gets no parent and stands free.
    engine::Transform* attachPoint = sBindPos.empty() ? &body : owner->GetChildTransform(sBindPos);
    engine::Transform& transform = visual->GetTransform();
    if (attachPoint) {
        transform.SetParent(attachPoint, false);
        transform.SetLocalPosition({});
    } else {
        // For a body at height 2 this is 2.1.
        transform.SetLocalPosition(body.Position() + engine::axis::Up * aboveGround);
        if (scaledWithOwner) transform.SetLocalScale(body.LocalScale());
    }
    transform.SetLocalRotation({});
    attachedTo = attachPoint ? attachPoint : &body;
    return visual;
}

void BuffEffect::ReturnToPool(engine::Ref<engine::SceneObject>& visual) {
    if (visual) CoreEntry::gGameObjPoolMgr()->Destroy(visual);
    visual = nullptr;
}

float BuffEffect::DurationSeconds() const {
    constexpr float endless = 1e9f;
    if (!ownerBuff) return 0;
    // Takes the whole life, not what is left: 5000 ms give 5, even late in the buff.
    return ownerBuff->mLife > 0 ? static_cast<float>(ownerBuff->mLife) * 0.001f : endless;
}

float BuffEffect::DurationMilliseconds() const {
    // -1 also stands for an effect without a buff, where DurationSeconds returns 0.
    return ownerBuff && ownerBuff->mLife > 0 ? static_cast<float>(ownerBuff->mLife) : -1;
}

BuffEffect* BuffEffect::FindSameKindInOtherBuff() const {
    if (!owner) return nullptr;
    for (const auto& buff : std::views::reverse(owner->Buffs().List)) {
        // The own buff may still be in the list, as when RemoveEffect takes off a single effect.
        if (buff.Get() == ownerBuff || buff->bFinished) continue;
        for (const auto& effect : buff->effects) {
            // The classes have to be equal; a derived one doesn't count. Callers may therefore
            // cast the result to their own class.
            if (effect->RuntimeType() == RuntimeType()) return effect.Get();
        }
    }
    return nullptr;
}

void BuffEffect::Update(float) {
    // A visual with a parent moves with it and needs nothing here.
    if (!refNode || !boneEffect || boneEffect->Parent()) return;
    engine::Transform& transform = boneEffect->GetTransform();
    transform.SetLocalPosition(refNode->Position() + engine::axis::Up * aboveGround);
    if (scaleEffectWithOwner) transform.SetLocalScale(refNode->LocalScale());
}

void BuffEffect::OnExit() { ReturnToPool(boneEffect); }

void BuffEffect::OnStealth(bool bStealth) {
    if (boneEffect) boneEffect->SetActive(!bStealth);
}

void BuffEffect::Stacking() {
    Buff* buff = ownerBuff;
    if (!buff || Column<int32_t>(effectDesc, "buff_type") <= 0) return;
    // This clears ownerBuff and may drop the last reference to this effect, so from here on only
    // the local pointer is used.
    buff->RemoveEffect(engine::Ptr<BuffEffect>(this));
    buff->AddEffect(buff->mBuffType);
}

}  // namespace QEND
