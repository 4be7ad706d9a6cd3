#include "types.h"

#include "engine/type/TypeList.h"
#include "update/CVersionManager.h"
#include "update/CurrentBundleVersion.h"
#include "update/HttpDownloadManager.h"
#include "update/WinUpdate.h"
#include "update/ZipMgr.h"

namespace QEND {

void AddUpdateTypes(engine::TypeList& types) {
    types.Add<HttpDownloadManager>()
        .Add<CVersionManager>()
        .Add<VersionProgressEvent>()
        .Add<EVersionState>()
        .Add<CurrentBundleVersion>()
        .Add<WinUpdate>()
        .Add<ZipMgr>();
}

}  // namespace QEND
