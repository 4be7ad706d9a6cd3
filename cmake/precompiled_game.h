// The headers that nearly every source file of the game uses, compiled once. Touching one of these compiles the game
// anew.
#pragma once

#include "precompiled.h"

#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/Log.h"
#include "engine/assets/AssetReader.h"
#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"
#include "engine/script/ScriptTable.h"
#include "engine/text/Format.h"
#include "engine/text/OrderedMap.h"
#include "engine/text/Text.h"
#include "engine/type/Type.h"
#include "engine/ui/Text.h"
