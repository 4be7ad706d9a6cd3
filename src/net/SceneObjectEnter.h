// Reads the body of S_OBJENTERSCENE, whose layout depends on the kind of the object that enters the view.
#pragma once

#include "net/msg/SceneObject.h"

namespace QEND {

// A record of the kind that ObjType names, or none for a kind that the game does not show.
engine::Ptr<MsgData_sSceneObjectEnterHead> UnpackSceneObject(NetReadBuffer& buffer);

}  // namespace QEND
