/*
 * Resets the attached effect before handing its object to the pool manager, because that call may
 * recycle or destroy it.
 */
#include "fx/EfxAttachActionPool.h"

#include "core/CoreEntry.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {

void EfxAttachActionPool::Describe(engine::Type<EfxAttachActionPool>& type) {
    type.Base<AttachedEffect>().Methods<&EfxAttachActionPool::OnReturned>();
}

void EfxAttachActionPool::DestoryObject() {
    ResetForReuse();
    CoreEntry::gGameObjPoolMgr()->RecycleOrDestroyEffect(&Owner());
}

}  // namespace QEND
