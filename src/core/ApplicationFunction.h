// The application's own life in the game: back key, pause and resume, quitting.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class NetMgr;

class ApplicationFunction : public engine::Component {
public:
    static void Describe(engine::Type<ApplicationFunction>& type);

    engine::Ref<NetMgr> netMgr;
};

}  // namespace QEND
