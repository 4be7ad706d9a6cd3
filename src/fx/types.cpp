#include "types.h"

#include "engine/type/TypeList.h"
#include "fx/AudioMgr.h"
#include "fx/BlobShadow.h"
#include "fx/CameraFollow.h"
#include "fx/CameraLock.h"
#include "fx/CameraMgr.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/GameEffectManager.h"
#include "fx/GameGraphicSetting.h"
#include "fx/SettingManager.h"
#include "fx/SoundEffectManager.h"

#include "fx/Decal.h"
#include "fx/DuskoRadialBlur.h"
#include "fx/EfxLightningChain.h"
#include "fx/EfxSetAttachPoint.h"
#include "fx/MaterialSetting.h"
#include "fx/SceneEfxPool.h"
#include "fx/ghostMesh.h"
namespace QEND {

void AddFxTypes(engine::TypeList& types) {
    types.Add<AudioMgr>()
        .Add<AudioCore>()
        .Add<UIClickSound>()
        .Add<SoundEffectManager>()
        .Add<GameEffectManager>()
        .Add<EfxAttachActionPool>();
    types.Add<CameraMgr>().Add<CameraBase>().Add<CameraFollow>().Add<CameraLock>().Add<BlobShadow>();
    types.Add<SettingManager>().Add<EnumPic>().Add<GameGraphicSetting>().Add<SceneEfxPool>().Add<MaterialSetting>();
    types.Add<EfxSetAttachPoint>().Add<AttachPoint>().Add<EfxLightningChain>().Add<EfxLightningChain::LinePlayData>();
    types.Add<Decal>().Add<CLIPSHAPE_TYPE>().Add<DuskoRadialBlur>().Add<ghostMesh>();
}

}  // namespace QEND
