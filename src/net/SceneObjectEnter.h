// Reads the body of S_OBJENTERSCENE, whose layout depends on the kind of the object that enters the view.
#pragma once

#include "net/msg/SceneObject.h"

namespace QEND {

// Returns a record of the kind that ObjType names; null for a kind that the game doesn't show.
engine::Ptr<MsgData_sSceneObjectEnterHead> UnpackSceneObject(NetReadBuffer& buffer);

}  // namespace QEND
