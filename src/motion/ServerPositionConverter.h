// Converts between the server's whole numbers and the client's units. The server's positions are in thousandths of a
// unit, and its x and y are the client's x and z; its directions are in thousandths of a radian. Positions that it
// sends as floats are in the client's units already.
#pragma once

#include "core/CommonTools.h"
#include "engine/math/Number.h"
#include "engine/math/Rotation.h"
#include "engine/type/Type.h"

namespace QEND {

struct ServerPositionConverter {
    static void Describe(engine::Type<ServerPositionConverter>& type);

    static constexpr float ServerScale = 1000;
    static constexpr float ClientScale = CommonTools::scaleRatio;

    // Returns whole thousandths, as requests have them.
    static int32_t ToServer(std::floating_point auto value) { return engine::ToInt(value * 1000); }
    static engine::Vec2 ConvertToServerPosition(const engine::Vec3& position) {
        return {position.x * ServerScale, position.z * ServerScale};
    }
    // The height of the result is 0.
    static engine::Vec3 ConvertToClientPosition(const engine::Vec2& position) {
        return {position.x * ClientScale, 0, position.y * ClientScale};
    }
    static engine::Vec2 ConvertToClientPositionVector2(const engine::Vec2& position) { return position * ClientScale; }
    static float ConvertToServerRotation(const engine::Quat& rotation) {
        return static_cast<float>(double{engine::ToRadians(engine::ToEuler(rotation).y)} * 1000);
    }
};

}  // namespace QEND
