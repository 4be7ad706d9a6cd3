#include "engine/render/SceneLight.h"

namespace engine {

void Describe(Type<SceneLight>& type) {
    type.Field("ambient", &SceneLight::ambient)
        .Field("sun", &SceneLight::sun)
        .Field("sunAngles", &SceneLight::sunAngles)
        .Field("sky", &SceneLight::sky)
        .Field("horizon", &SceneLight::horizon)
        .Field("fog", &SceneLight::fog)
        .Field("fogColor", &SceneLight::fogColor)
        .Field("fogStart", &SceneLight::fogStart)
        .Field("fogEnd", &SceneLight::fogEnd);
}

}  // namespace engine
