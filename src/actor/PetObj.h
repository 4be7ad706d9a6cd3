// Companions that fight at their owner's side.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class PetObj : public ActorObj {
public:
    static void Describe(engine::Type<PetObj>& type) { type.Base<ActorObj>(); }

    engine::Ref<ActorObj> m_MasterActor;

    ActorList ListedAs() const override { return ActorList::Pets; }
};

}  // namespace QEND
