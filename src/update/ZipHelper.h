// Unpacks the archives that the content network sends.
#pragma once

#include <stop_token>
#include <string>

namespace QEND {

struct ZipHelper {
    // Unpacks an archive, and writes nothing outside of the folder. Throws after any failure, for an archive that
    // unpacks to far too much, and when it is stopped.
    static void Unpack(const std::string& archive, const std::string& folder, const std::stop_token& stop = {});
    // Unpacks an archive as `Unpack` does, but returns false after a failure, with a line in the log.
    [[nodiscard]] static bool UnCompress(const std::string& archive, const std::string& folder);
};

}  // namespace QEND
