/*
 * Fills two registries that the caller passes in and owns. AddEngineTypes names each class,
 * enumeration and value type as a template argument to the TypeList. AddEngineAssetReaders hands
 * the AssetReaders to one class after another, and each adds its own readers. The two functions
 * share no state and don't call each other. Their header only declares the registries, so a caller
 * doesn't depend on the many class headers included here.
 */
#include "engine/types.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/CurveAnimation.h"
#include "engine/assets/AssetReader.h"
#include "engine/assets/BundleRequest.h"
#include "engine/assets/CurveAsset.h"
#include "engine/assets/GradientAsset.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioSource.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/behavior/TreyakSystem.h"
#include "engine/diagnostics/CrashReport.h"
#include "engine/io/Preferences.h"
#include "engine/localisation/LocalizedAsset.h"
#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/navigation/NavigationAgent.h"
#include "engine/navigation/NavigationGround.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/Atlas.h"
#include "engine/render/Camera.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleScaler.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Projector.h"
#include "engine/render/SceneLight.h"
#include "engine/render/Screen.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/render/Sprite.h"
#include "engine/render/TrailRenderer.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/Template.h"
#include "engine/scene/TreeReader.h"
#include "engine/sequence/SequenceShot.h"
#include "engine/spawn/SpawnPool.h"
#include "engine/text/XmlElement.h"
#include "engine/tween/TweenAlpha.h"
#include "engine/tween/TweenPosition.h"
#include "engine/tween/TweenScale.h"
#include "engine/tween/Tweens.h"
#include "engine/type/TypeList.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Outline.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace engine {

// The members of a class aren't named here. Button and Canvas, for example, name theirs in their
// static Describe functions, so a new property there needs no new line in this list.
void AddEngineTypes(TypeList& types) {
    // Described members use these plain values: Button's clickedAt is a Vec2, and Canvas's
    // pixelRect is a Rect.
    types.Add<Vec2>().Add<Vec3>().Add<Vec4>().Add<Quat>().Add<Color>().Add<Rect>().Add<Ray>().Add<Bounds>();
    // Curve and Gradient are the values themselves. CurveAsset and GradientAsset are separate
    // types, listed further down, and have readers of their own.
    types.Add<Curve>().Add<CurveKey>().Add<Gradient>().Add<GradientKey>();
    types.Add<SpawnPool>();
    // Enumerations inside classes. EventTrigger::Event has to be listed by itself, since no member or argument of a
    // listed class has this type.
    types.Add<SceneObject::Receivers>().Add<Mesh::Shape>().Add<RenderTexture::Format>().Add<EventTrigger::Event>();
    // Component is the base that Button and Canvas name in their descriptions with
    // Base<Component>().
    types.Add<SceneObject>().Add<Component>().Add<Transform>().Add<Asset>();
    // Texture, Shader, Material and Mesh have no include of their own above. They come in through
    // other headers, so an include that looks unneeded may still be what declares one of them.
    types.Add<Texture>()
        .Add<RenderTexture>()
        .Add<Screen>()
        .Add<Sprite>()
        .Add<Atlas>()
        .Add<Shader>()
        .Add<Material>()
        .Add<Mesh>();
    // Camera is also the type of Canvas's settable "camera" property.
    types.Add<Camera>().Add<Renderer>().Add<MeshRenderer>().Add<SkinnedMeshRenderer>().Add<LineRenderer>();
    types.Add<AnimationClip>().Add<AnimationEvent>().Add<AnimatorStates>().Add<ClipState>();
    types.Add<Animator>().Add<ClipPlayer>().Add<CurveAnimation>();
    types.Add<AudioClip>().Add<AudioSource>().Add<AudioListener>();
    types.Add<Easing>().Add<Tween>().Add<Tweens>();
    types.Add<Tweener>().Add<TweenAlpha>().Add<TweenPosition>().Add<TweenScale>();
    types.Add<Sequencer>()
        .Add<PlayLimit>()
        .Add<SequenceEvent>()
        .Add<SequenceShot>()
        .Add<SequenceShow>()
        .Add<BehaviorStatus>()
        .Add<BehaviorAgent>()
        .Add<TreyakSystem>();
    types.Add<ImageEffect>();
    types.Add<TrailRenderer>().Add<ParticleSystem>().Add<ParticleScaler>().Add<Projector>().Add<SceneLight>();
    types.Add<TextAsset>().Add<CurveAsset>().Add<GradientAsset>().Add<Template>().Add<Scene>();
    // Collider and CapsuleCollider are declared through the headers of other classes too.
    types.Add<Collider>().Add<BoxCollider>().Add<SphereCollider>().Add<CapsuleCollider>();
    types.Add<MeshCollider>().Add<CharacterController>().Add<RigidBody>();
    // CanvasContent looks for Canvas, CanvasGroup, ClipArea and Raycaster components by their
    // type, and each one that it finds opens a scope for what lies below. CanvasScaler opens none:
    // Canvas reads it for its scale and size.
    types.Add<RectTransform>().Add<Canvas>().Add<CanvasScaler>().Add<CanvasGroup>().Add<ClipArea>().Add<Raycaster>();
    // CanvasContent collects the components whose type is a Graphic, so that is the type that
    // decides whether a component becomes an item of a canvas.
    types.Add<Graphic>().Add<Image>().Add<RawImage>().Add<Text>().Add<Font>().Add<MeshEffect>().Add<Outline>();
    types.Add<LocalizedAsset>();
    types.Add<Layout>()
        .Add<Button>()
        .Add<Toggle>()
        .Add<ProgressBar>()
        .Add<Slider>()
        .Add<InputField>()
        .Add<ScrollView>();
    // PointerEvent is what the pointer handlers receive, such as Button::OnPointerClick.
    types.Add<EventTrigger>().Add<PointerEvent>().Add<AxisEvent>();
    types.Add<NavigationMesh>().Add<NavigationGround>().Add<NavigationAgent>().Add<NavigationObstacle>();
    types.Add<CrashReport>().Add<Preferences>();
    types.Add<XmlElement>();
    types.Add<Manifest>().Add<Bundle>().Add<BundleRequest>().Add<AssetRequest>().Add<SceneLoad>();
}

// Each class knows its own kinds of file, so this function only passes the registry on. The call
// is static and needs the full class definition, not just a forward declaration.
void AddEngineAssetReaders(AssetReaders& readers) {
    TextAsset::AddReaders(readers);
    Manifest::AddReaders(readers);
    CurveAsset::AddReaders(readers);
    GradientAsset::AddReaders(readers);
    NavigationMesh::AddReaders(readers);
    // TreeReader is the one class here that AddEngineTypes doesn't list: it is named for its
    // readers alone.
    TreeReader::AddReaders(readers);
    // RenderTexture and Sprite are listed as types but have no call here, unlike Texture, Screen
    // and Atlas.
    Texture::AddReaders(readers);
    Screen::AddReaders(readers);
    Atlas::AddReaders(readers);
    Shader::AddReaders(readers);
    Material::AddReaders(readers);
    Mesh::AddReaders(readers);
    AnimationClip::AddReaders(readers);
    AnimatorStates::AddReaders(readers);
    AudioClip::AddReaders(readers);
    Font::AddReaders(readers);
}

}  // namespace engine
