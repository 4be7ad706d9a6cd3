// Unpacks the archives that the content network sends.
#pragma once

#include <stop_token>
#include <string>

namespace QEND {

struct ZipHelper {
    // False after any failure, which is logged: also for an archive that grows beyond measure, and when it is stopped.
    // Nothing is written outside the folder.
    static bool UnCompress(const std::string& archive, const std::string& folder, const std::stop_token& stop = {});
};

}  // namespace QEND
