// The players besides the main one.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class OtherPlayer : public ActorObj {
public:
    static void Describe(engine::Type<OtherPlayer>& type);

    ActorList ListedAs() const override { return ActorList::Players; }

    // With all that he has on. ActorDisplayMgr decides.
    void ShowModel();
    void HideModel();
};

}  // namespace QEND
