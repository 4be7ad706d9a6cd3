// Applies what the server says about buffs to the characters.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class BuffMgr : public engine::Component {
public:
    static void Describe(engine::Type<BuffMgr>& type) { type.Base<engine::Component>(); }

    void AddBuff(const engine::Ptr<BuffData>& data, ActorObj* target) { target->Addbuff(data, target, true); }
    void UpdateBuff(const engine::Ptr<BuffData>& data) { (void)data; }
    void RemoveBuff(int64_t id, ActorObj* target) { target->RemoveBuff(id); }
};

}  // namespace QEND
