// Hands what the server says about buffs to the characters that have them. Reached through CoreEntry::gBuffMgr.
#pragma once

#include <map>

#include "engine/object/Component.h"

namespace QEND {

class ActorObj;
class BuffData;

class BuffMgr : public engine::Component {
public:
    static void Describe(engine::Type<BuffMgr>& type);

    void Init() { buffList.clear(); }
    void AddBuff(const engine::Ptr<BuffData>& buffData, ActorObj* TargetObj);
    // To one who has had it before, in another body: nobody is told.
    void HandOver(const engine::Ptr<BuffData>& buff, ActorObj* next);
    void RemoveBuff(int64_t buffId, ActorObj* TargetObj);
    void UpdateBuff(const engine::Ptr<BuffData>& buff);

private:
    std::map<int64_t, engine::Ref<ActorObj>> buffList;  // who has which one
};

}  // namespace QEND
