#include "update/VersionProgressEvent.h"

namespace QEND {

void VersionProgressEvent::Describe(engine::Type<VersionProgressEvent>& type) {
    type.Field("state", &VersionProgressEvent::state)
        .Field("curPro", &VersionProgressEvent::curPro)
        .Field("dataLength", &VersionProgressEvent::dataLength)
        .Field("info", &VersionProgressEvent::info);
}

void Describe(engine::Type<EVersionState>& type) {
    type.Name("Extracting", EVersionState::Extracting)
        .Name("ExtracSuccess", EVersionState::ExtracSuccess)
        .Name("NoInternet", EVersionState::NoInternet)
        .Name("ApkUpdate", EVersionState::ApkUpdate)
        .Name("ResUpdating", EVersionState::ResUpdating)
        .Name("ResUpdateSuccess", EVersionState::ResUpdateSuccess)
        .Name("ResUpdateFail", EVersionState::ResUpdateFail)
        .Name("ResExtractSuccess", EVersionState::ResExtractSuccess)
        .Name("ResExtractFail", EVersionState::ResExtractFail)
        .Name("PackageCfgFail", EVersionState::PackageCfgFail)
        .Name("PackageUpdating", EVersionState::PackageUpdating)
        .Name("PackageUpdateSuccess", EVersionState::PackageUpdateSuccess)
        .Name("PackageUpdateFail", EVersionState::PackageUpdateFail)
        .Name("AllPackageDownloaded", EVersionState::AllPackageDownloaded)
        .Name("PackageExtracting", EVersionState::PackageExtracting)
        .Name("PackageExtractSuccess", EVersionState::PackageExtractSuccess)
        .Name("PackageExtractFail", EVersionState::PackageExtractFail);
}

}  // namespace QEND
