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
    // Gives a buff to the new body of a character who had it in the old one. No event is raised for it.
    void AddBuffToNewBody(const engine::Ptr<BuffData>& buff, ActorObj* newBody);
    void RemoveBuff(int64_t buffId, ActorObj* TargetObj);
    void UpdateBuff(const engine::Ptr<BuffData>& buff);

private:
    std::map<int64_t, engine::Ref<ActorObj>> buffList;  // the owner of each buff, by the buff's id
};

}  // namespace QEND
