// The state of the updater, as it is reported to its windows.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// "Package" means a part of the content that is fetched by itself, "Res" content that replaces the packaged one.
enum class EVersionState : int32_t {
    Extracting = 0,  // counts files
    ExtracSuccess = 1,
    NoInternet = 2,
    ApkUpdate = 3,    // there is a newer program; `info` is its address
    ResUpdating = 4,  // counts bytes
    ResUpdateSuccess = 5,
    ResUpdateFail = 6,
    ResExtractSuccess = 7,
    ResExtractFail = 8,
    PackageCfgFail = 9,
    PackageUpdating = 10,  // counts bytes
    PackageUpdateSuccess = 11,
    PackageUpdateFail = 12,
    AllPackageDownloaded = 13,
    PackageExtracting = 14,
    PackageExtractSuccess = 15,
    PackageExtractFail = 16  // for the windows only: a failed unpacking is a PackageUpdateFail
};

// One record serves all reports: read it in the call, do not keep it.
struct VersionProgressEvent : engine::Record {
    static void Describe(engine::Type<VersionProgressEvent>& type);
    // Returns the record that windows get when a script gives them none.
    static VersionProgressEvent* StandIn();

    EVersionState state = EVersionState::Extracting;
    int64_t curPro = 0;
    int64_t dataLength = 0;  // -1 when it is unknown
    std::string info;

    // Returns the progress from 0 to 1; 0 when `dataLength` is unknown.
    float Fraction() const { return dataLength > 0 ? static_cast<float>(curPro) / static_cast<float>(dataLength) : 0; }
    // Returns the bytes so far and in all, as a text for the player.
    std::string SizeText() const;
};

}  // namespace QEND
