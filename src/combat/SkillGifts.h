// The passive gifts of a character, for scripts: the game gives him none. They come back two frames after he was
// revived, if a script calls `Update` in each.
#pragma once

#include <vector>

#include "engine/object/Ref.h"
#include "engine/type/Type.h"

namespace QEND {

class ActorObj;
class BaseAttr;

class SkillGifts : public engine::Record {
public:
    static void Describe(engine::Type<SkillGifts>& type);

    bool isMonster = false;
    int32_t delayFrameForRecover = 0;
    bool isRecover = false;
    std::vector<int32_t> SkillList;

    virtual void Init(ActorObj*) { SkillList.clear(); }
    void OnEnter(ActorObj*) { isRecover = false; }
    void OnExit(ActorObj*) {}
    void OnDie(ActorObj* actor) { OnExit(actor); }
    void Recover(ActorObj* actor);
    void Update(ActorObj* actor);
    void RefreshAttrs(BaseAttr*, bool) {}
};

class InspirationalSkillGifts : public SkillGifts {
public:
    static void Describe(engine::Type<InspirationalSkillGifts>& type) { type.Base<SkillGifts>().Constructor<>(); }

    void Init(ActorObj*) override {}
};

class SkillGiftsMgr : public engine::Record {
public:
    static void Describe(engine::Type<SkillGiftsMgr>& type);

    void Init(ActorObj* actor, bool isMonster);
    void OnEnter(ActorObj* actor);
    void OnExit(ActorObj* actor);
    void OnDie(ActorObj* actor);
    void Recover(ActorObj* actor);
    void Update(ActorObj* actor);

private:
    std::vector<engine::Ptr<SkillGifts>> skillGiftsList;
    engine::Ptr<SkillGifts> gift;
    engine::Ptr<InspirationalSkillGifts> inspirationalSkillGifts;
};

}  // namespace QEND
