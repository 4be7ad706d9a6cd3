#include "types.h"

#include "config/types.h"
#include "core/types.h"
#include "net/types.h"

namespace QEND {

void AddGameTypes(engine::TypeList& types) {
    AddConfigTypes(types);
    AddCoreTypes(types);
    AddNetTypes(types);
}

}  // namespace QEND
