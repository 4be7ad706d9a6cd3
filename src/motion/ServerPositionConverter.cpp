/*
 * Describes the two scales and four of the conversions to the type system. ToServer, a template
 * over the float type, is not among them.
 */
#include "motion/ServerPositionConverter.h"

namespace QEND {

void ServerPositionConverter::Describe(engine::Type<ServerPositionConverter>& type) {
    type.Constant("ServerScale", ServerScale)
        .Constant("ClientScale", ClientScale)
        .Statics<&ServerPositionConverter::ConvertToServerPosition, &ServerPositionConverter::ConvertToClientPosition,
                 &ServerPositionConverter::ConvertToClientPositionVector2,
                 &ServerPositionConverter::ConvertToServerRotation>();
}

}  // namespace QEND
