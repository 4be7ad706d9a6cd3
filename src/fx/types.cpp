#include "types.h"

#include "engine/type/TypeList.h"
#include "fx/AudioMgr.h"
#include "fx/CameraMgr.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/GameEffectManager.h"
#include "fx/SoundEffectManager.h"

namespace QEND {

void AddFxTypes(engine::TypeList& types) {
    types.Add<AudioMgr>()
        .Add<CameraMgr>()
        .Add<GameEffectManager>()
        .Add<EfxAttachActionPool>()
        .Add<SoundEffectManager>();
}

}  // namespace QEND
