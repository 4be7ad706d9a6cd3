// The headers that nearly every source file of the engine uses, compiled once. Touching one of these compiles the
// engine anew.
#pragma once

#include "precompiled.h"

#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/type/Type.h"
