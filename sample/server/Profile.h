// Players look closer at each other: attributes and equipment.
#pragma once

#include "server/Feature.h"

namespace sample {

extern const Feature profile;

}  // namespace sample
