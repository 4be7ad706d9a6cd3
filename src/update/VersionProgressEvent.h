// What the updater is doing, as its windows hear it.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

// "Package" is a part of the content of its own, "Res" what replaces the packaged content.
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
    // What windows find when a script tells them nothing.
    static VersionProgressEvent* StandIn();

    EVersionState state = EVersionState::Extracting;
    int64_t curPro = 0;
    int64_t dataLength = 0;  // -1 when nobody knows
    std::string info;

    // How much of it is done, from 0 to 1; 0 when nobody knows how much there is.
    float Share() const { return dataLength > 0 ? static_cast<float>(curPro) / static_cast<float>(dataLength) : 0; }
    // The bytes so far and in all, as the player reads them.
    std::string Sizes() const;
};

}  // namespace QEND
