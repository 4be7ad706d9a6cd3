/*
 * Adds the types of effects, cameras, sounds, image effects and screen settings to the type list
 * that the caller passes in. A type can only be added if one of the headers above declares it, be
 * it a main class or a helper that shares its header, as destroyClone does with ghostMesh. The
 * statements merely group related types; all of them fill the same list.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "fx/AfterImage.h"
#include "fx/AudioMgr.h"
#include "fx/BlobShadow.h"
#include "fx/CameraBossProcedure.h"
#include "fx/CameraCircle.h"
#include "fx/CameraEffect.h"
#include "fx/CameraEvent.h"
#include "fx/CameraFollow.h"
#include "fx/CameraLock.h"
#include "fx/CameraLookAtBoss.h"
#include "fx/CameraMgr.h"
#include "fx/CheckSwitchScreen.h"
#include "fx/CopyFBCamera.h"
#include "fx/DecalBuilder.h"
#include "fx/DepthEffect.h"
#include "fx/DistortEffect.h"
#include "fx/DuskoRadialBlurControl.h"
#include "fx/EffectMaterialScript.h"
#include "fx/EffectParts.h"
#include "fx/EffectSetting.h"
#include "fx/EffectsInUi.h"
#include "fx/EfxAttachActionPool.h"
#include "fx/EfxLightningChain.h"
#include "fx/EfxSetAttachPoint.h"
#include "fx/FadeEffect.h"
#include "fx/FreeCameraControl.h"
#include "fx/GameEffectManager.h"
#include "fx/GameGraphicSetting.h"
#include "fx/MainCameraTouch.h"
#include "fx/MaterialSetting.h"
#include "fx/MobileBlur.h"
#include "fx/MotionBlur.h"
#include "fx/RenderManager.h"
#include "fx/SceneEfxPool.h"
#include "fx/ScreenAdapation.h"
#include "fx/SetRanderQueue.h"
#include "fx/SetSystemScreenMgr.h"
#include "fx/SettingManager.h"
#include "fx/ShowFps.h"
#include "fx/SoundEffectManager.h"
#include "fx/TextureAnimators.h"
#include "fx/TimeSpeedAnimation.h"
#include "fx/Torchlight.h"
#include "fx/UIBlur.h"
#include "fx/ghostMesh.h"

namespace QEND {

// The chains work because the result of Add can take the next Add. A new type needs its header
// above and an Add of its own here.
void AddFxTypes(engine::TypeList& types) {
    types.Add<AudioMgr>()
        .Add<AudioCore>()
        .Add<UIClickSound>()
        .Add<SoundEffectManager>()
        .Add<GameEffectManager>()
        .Add<EfxAttachActionPool>();
    types.Add<AttachedEffect>().Add<EfxAttachAction>().Add<EfxSetAttachPoint>().Add<AttachPoint>().Add<SceneEfx>();
    // None of these four has a header of its own name above. They come in through other headers,
    // so an include that seems unused may still be needed.
    types.Add<AutoDestroy>().Add<Delay>().Add<ResetOnEnable>().Add<DetailObject>();
    // A nested type gets an entry of its own beside its outer class.
    types.Add<EfxLightningChain>().Add<EfxLightningChain::LinePlayData>();
    // ghostMesh puts a destroyClone on each copy that it bakes, while the game runs.
    types.Add<ghostMesh>().Add<destroyClone>().Add<AfterImage>().Add<AfterImage::ImageNode>();
    types.Add<Decal>().Add<CLIPSHAPE_TYPE>().Add<DecalBuilder>().Add<DecalPolygon>().Add<DecalPlane>();
    types.Add<SetRanderQueue>().Add<RendererQueueEdit>().Add<RenderManager>();
    types.Add<CameraMgr>().Add<CameraBase>().Add<CameraFollow>().Add<CameraLock>().Add<BlobShadow>();
    types.Add<CameraBossProcedure>().Add<BossCameraTrigger>().Add<CameraLookatPos>().Add<CameraCircle>();
    types.Add<CameraLookAtBoss>().Add<CameraLookAtBoss::ST>().Add<CameraEffect>().Add<CameraShakeEditor>();
    types.Add<CameraEvent>().Add<MainCameraTouch>();
    types.Add<SettingManager>().Add<EnumPic>().Add<GameGraphicSetting>().Add<SceneEfxPool>().Add<MaterialSetting>();
    types.Add<EffectSetting>().Add<GameEffectSetting>().Add<SetTargetFram>();
    types.Add<FreeCameraControl>().Add<ShowFps>();
    types.Add<CheckSwitchScreen>()
        .Add<ScreenAdapation>()
        .Add<ScreenAdapation::AnchorType>()
        .Add<ScreenMatchSize>()
        .Add<SetSystemScreenMgr>();
    // ImageEffectBase comes in through UIBlur.h. UIBlur names it as its base in Describe, while
    // SendUIBlur builds on the engine's component directly.
    types.Add<ImageEffectBase>().Add<FadeEffect>().Add<DepthEffect>().Add<MotionBlur>().Add<UIBlur>().Add<SendUIBlur>();
    types.Add<DuskoImageEffectBase>().Add<DuskoRadialBlur>().Add<DuskoRadialBlurControl>();
    types.Add<DistortEffect>().Add<DistortEffectFinal>().Add<DistortEffectPreview>();
    types.Add<MobileBlur>().Add<BackGroundBlur>().Add<FastBloom_Fixed>().Add<CopyFBCamera>();
    // Three different types that share a short name. Only the outer class tells them apart, so one
    // entry can't stand for the others.
    types.Add<MobileBlur::BlurType>().Add<BackGroundBlur::BlurType>().Add<FastBloom_Fixed::BlurType>();
    types.Add<FastBloom_Fixed::Resolution>().Add<EffectMaterialScript::BlendMode>();
    types.Add<EffectMaterialScript::LayerMode>().Add<EffectMaterialScript::SeqType>();
    types.Add<EffectMaterialScript>().Add<OffsetChange>().Add<ScaleTexcoord>().Add<ScintigramAnim>();
    types.Add<TimeSpeedAnimation>().Add<Torchlight>().Add<EffectOnWidget>().Add<UI::EffectClip>();
}

}  // namespace QEND
