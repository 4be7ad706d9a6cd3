#include "combat/SkillGifts.h"

#include "actor/ActorObj.h"

namespace QEND {

void SkillGifts::Describe(engine::Type<SkillGifts>& type) {
    type.Constructor<>()
        .State("isMonster", &SkillGifts::isMonster)
        .State("delayFrameForRecover", &SkillGifts::delayFrameForRecover)
        .State("isRecover", &SkillGifts::isRecover)
        .State("SkillList", &SkillGifts::SkillList)
        .Method("Init", &SkillGifts::Init)
        .Method("OnEnter", &SkillGifts::OnEnter)
        .Method("OnExit", &SkillGifts::OnExit)
        .Method("OnDie", &SkillGifts::OnDie)
        .Method("Recover", &SkillGifts::Recover)
        .Method("Update", &SkillGifts::Update)
        .Method("RefreshAttrs", &SkillGifts::RefreshAttrs);
}

void SkillGifts::Recover(ActorObj*) {
    delayFrameForRecover = 2;
    isRecover = true;
}

void SkillGifts::Update(ActorObj*) {
    if (isRecover && --delayFrameForRecover <= 0) isRecover = false;
}

void SkillGiftsMgr::Describe(engine::Type<SkillGiftsMgr>& type) {
    type.Constructor<>()
        .State("skillGiftsList", &SkillGiftsMgr::skillGiftsList)
        .State("gift", &SkillGiftsMgr::gift)
        .State("inspirationalSkillGifts", &SkillGiftsMgr::inspirationalSkillGifts)
        .Method("Init", &SkillGiftsMgr::Init)
        .Method("OnEnter", &SkillGiftsMgr::OnEnter)
        .Method("OnExit", &SkillGiftsMgr::OnExit)
        .Method("OnDie", &SkillGiftsMgr::OnDie)
        .Method("Recover", &SkillGiftsMgr::Recover)
        .Method("Update", &SkillGiftsMgr::Update);
}

void SkillGiftsMgr::Init(ActorObj* actor, bool isMonster) {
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
