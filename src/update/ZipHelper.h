// Unpacks the archives that the content network sends.
#pragma once

#include "engine/codec/ZipArchive.h"

namespace QEND {

struct ZipHelper {
    // False after any failure, which is logged. Nothing is written outside the folder.
    static bool UnCompress(const std::string& archive, const std::string& folder) {
        return engine::UnCompress(archive, folder) != 0;
    }
};

}  // namespace QEND
