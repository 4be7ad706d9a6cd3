// Unpacks the archives that the content network sends.
#pragma once

#include <stop_token>
#include <string>

namespace QEND {

struct ZipHelper {
    // Throws after any failure: also for an archive that grows beyond measure, and when it is stopped. Nothing is
    // written outside the folder.
    static void Unpack(const std::string& archive, const std::string& folder, const std::stop_token& stop = {});
    // The same; a failure is a line in the log and false.
    [[nodiscard]] static bool UnCompress(const std::string& archive, const std::string& folder);
};

}  // namespace QEND
