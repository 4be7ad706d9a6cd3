// Which monsters a dungeon loads before they appear.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class MonsterPoolMgr : public engine::Record {};

}  // namespace QEND
