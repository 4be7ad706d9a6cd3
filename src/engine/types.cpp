#include "engine/types.h"

#include "engine/assets/AssetReader.h"
#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/type/TypeList.h"

namespace engine {

void AddEngineTypes(TypeList& types) {
    types.Add<Vec2>().Add<Vec3>().Add<Vec4>().Add<Quat>().Add<Color>().Add<Rect>().Add<Curve>().Add<Gradient>();
    types.Add<SceneObject>().Add<Component>().Add<Transform>().Add<Asset>();
    types.Add<Texture>().Add<RenderTexture>().Add<Sprite>().Add<Shader>().Add<Material>().Add<Camera>();
}

void AddEngineAssetReaders(AssetReaders& readers) { (void)readers; }

}  // namespace engine
