// The headers that nearly every test uses, compiled once.
#pragma once

#include "precompiled.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/object/Runtime.h"
#include "engine/object/SceneObject.h"
#include "engine/type/Type.h"
