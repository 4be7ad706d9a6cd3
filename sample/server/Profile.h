// What players see of each other when they look closer.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature profile;

}  // namespace sample
