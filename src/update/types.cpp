#include "update/types.h"

#include "engine/type/TypeList.h"
#include "update/HttpDownloadManager.h"

namespace QEND {

void AddUpdateTypes(engine::TypeList& types) { types.Add<HttpDownloadManager>(); }

}  // namespace QEND
