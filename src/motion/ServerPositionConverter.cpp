#include "motion/ServerPositionConverter.h"

namespace QEND {

void ServerPositionConverter::Describe(engine::Type<ServerPositionConverter>& type) {
    type.Constant("ServerScale", ServerScale)
        .Constant("ClientScale", ClientScale)
        .Static("ConvertToServerPosition", &ServerPositionConverter::ConvertToServerPosition)
        .Static("ConvertToClientPosition", &ServerPositionConverter::ConvertToClientPosition)
        .Static("ConvertToClientPositionVector2", &ServerPositionConverter::ConvertToClientPositionVector2)
        .Static("ConvertToServerRotation", &ServerPositionConverter::ConvertToServerRotation);
}

}  // namespace QEND
