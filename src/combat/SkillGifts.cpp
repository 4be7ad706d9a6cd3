/*
 * Keeps a character's gifts in one list and passes each call on to them in the order they were
 * added. The manager creates its two gifts on the first Init; before that the list is empty and
 * the other calls do nothing. A gift's only running state is a countdown, which Recover starts and
 * Update takes down by one per call.
 */
#include "combat/SkillGifts.h"

#include "actor/ActorObj.h"

namespace QEND {

void SkillGifts::Describe(engine::Type<SkillGifts>& type) {
    using Self = SkillGifts;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::isMonster, &Self::delayFrameForRecover, &Self::isRecover, &Self::SkillList>()
        .Methods<&Self::Init, &Self::OnEnter, &Self::OnExit, &Self::OnDie, &Self::Recover, &Self::Update,
                 &Self::RefreshAttrs>();
}

void SkillGifts::Recover(ActorObj*) {
    // The first Update leaves 1 and the second reaches 0, which ends the recovery. Another Recover
    // in between starts again from 2.
    delayFrameForRecover = 2;
    isRecover = true;
}

void SkillGifts::Update(ActorObj*) {
    if (isRecover && --delayFrameForRecover <= 0) isRecover = false;
}

void SkillGiftsMgr::Describe(engine::Type<SkillGiftsMgr>& type) {
    using Self = SkillGiftsMgr;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::skillGiftsList, &Self::gift, &Self::inspirationalSkillGifts>()
        .Methods<&Self::Init, &Self::OnEnter, &Self::OnExit, &Self::OnDie, &Self::Recover, &Self::Update>();
}

void SkillGiftsMgr::Init(ActorObj* actor, bool isMonster) {
    // A repeated Init keeps the gifts it finds, so the list never holds duplicates. The list and
    // the member share one object.
    if (!gift) skillGiftsList.push_back(gift = engine::New<SkillGifts>());
    if (!inspirationalSkillGifts)
        skillGiftsList.push_back(inspirationalSkillGifts = engine::New<InspirationalSkillGifts>());
    for (const auto& gifts : skillGiftsList) {
        gifts->isMonster = isMonster;
        gifts->Init(actor);
    }
}

void SkillGiftsMgr::OnEnter(ActorObj* actor) {
    for (const auto& gifts : skillGiftsList) gifts->OnEnter(actor);
}
void SkillGiftsMgr::OnExit(ActorObj* actor) {
    for (const auto& gifts : skillGiftsList) gifts->OnExit(actor);
}
void SkillGiftsMgr::OnDie(ActorObj* actor) {
    for (const auto& gifts : skillGiftsList) gifts->OnDie(actor);
}
void SkillGiftsMgr::Recover(ActorObj* actor) {
    for (const auto& gifts : skillGiftsList) gifts->Recover(actor);
}
void SkillGiftsMgr::Update(ActorObj* actor) {
    for (const auto& gifts : skillGiftsList) gifts->Update(actor);
}

}  // namespace QEND
