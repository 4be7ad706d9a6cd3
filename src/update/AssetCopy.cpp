/*
 * Copies one file of the package into the bundle folder of the persistent data. The coroutine
 * works out both paths first, leaves reading and writing to a background job, and logs the job's
 * error once the job is over.
 */
#include "update/AssetCopy.h"

#include "core/CheckedGamePath.h"
#include "core/Log.h"
#include "core/Util.h"
#include "engine/io/Files.h"
#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "update/BackgroundJob.h"

namespace QEND {

namespace files = engine::files;

void AssetCopy::Describe(engine::Type<AssetCopy>& type) {
    type.Base<engine::Component>().Methods<&AssetCopy::LoadFrompersister>();
}

engine::Task AssetCopy::LoadFrompersister(std::string fileName) {
    const std::string& persistent = engine::Shared<engine::Folders>().persistent;
    // tells that a copy was tried
    engine::RunAndLogFailure("1.txt", [&] { files::Write(persistent + "/1.txt", std::string_view()); });
    const std::string target = files::SafeJoin(persistent + "/AssetsBundle", fileName);
    const std::string source = Util::AppContentPath() + fileName;
    log::Info("des:" + target);
    log::Info("src:" + source);
    const std::string from = ToLocalPath(source).value_or(source);
    // The paths are captured by value, so the job doesn't depend on the variables of this
    // coroutine.
    auto copy = BackgroundJob::Start([=](auto&) {
        files::CreateFolder(files::FolderOf(target));
        files::WriteAtomically(target, files::ReadBytes(from));
    });
    co_await copy;
    if (!copy->Error().empty()) log::Error(copy->Error());
}

}  // namespace QEND
