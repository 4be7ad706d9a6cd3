#include "engine/types.h"

#include "engine/assets/AssetReader.h"
#include "engine/math/Curve.h"
#include "engine/math/Gradient.h"
#include "engine/object/SceneObject.h"
#include "engine/type/TypeList.h"

namespace engine {

void AddEngineTypes(TypeList& types) {
    types.Add<Vec2>().Add<Vec3>().Add<Vec4>().Add<Quat>().Add<Color>().Add<Rect>().Add<Curve>().Add<Gradient>();
    types.Add<SceneObject>().Add<Component>().Add<Transform>().Add<Asset>();
}

void AddEngineAssetReaders(AssetReaders& readers) { (void)readers; }

}  // namespace engine
