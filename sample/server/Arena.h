// The arena: each role has its place among the fighters, and rises by beating those before it.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature arena;

}  // namespace sample
