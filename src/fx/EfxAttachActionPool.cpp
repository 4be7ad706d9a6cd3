#include "fx/EfxAttachActionPool.h"

#include "core/CoreEntry.h"
#include "fx/EfxSetAttachPoint.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void EfxAttachActionPool::Describe(engine::Type<EfxAttachActionPool>& type) {
    type.Base<AttachedEffect>().Methods<&EfxAttachActionPool::OnReturned>();
}

void EfxAttachActionPool::DestoryObject() {
    Forget();
    CoreEntry::gGameObjPoolMgr()->Destroy(&Owner());
}

void EfxAttachActionPool::OnReturned() {
    Forget();
    for (auto* part : Owner().FindAllBelow<EfxSetAttachPoint>(true)) part->Forget();
}

}  // namespace QEND
