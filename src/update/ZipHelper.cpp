#include "update/ZipHelper.h"

#include <stdexcept>

#include "core/Log.h"
#include "engine/codec/ZipArchive.h"
#include "engine/io/Files.h"
#include "update/BackgroundJob.h"

namespace QEND {
namespace {

// Returns the most bytes that an archive may unpack to. Packages hold pictures, sounds and packed bundles, which hardly
// shrink, and some text.
uint64_t MaxUnpackedBytes(int64_t archive) { return (64 << 20) + 20 * static_cast<uint64_t>(archive); }

}  // namespace

void ZipHelper::Unpack(const std::string& archive, const std::string& folder, const std::stop_token& stop) {
    uint64_t bytesLeft = MaxUnpackedBytes(engine::files::Length(archive));
    engine::ZipArchive(archive).ExtractTo(folder, [&](std::span<const uint8_t> bytes) {
        ThrowIfStopped(stop);
        if (bytes.size() > bytesLeft) throw std::runtime_error("it grows beyond measure");
        bytesLeft -= bytes.size();
    });
}

bool ZipHelper::UnCompress(const std::string& archive, const std::string& folder) {
    try {
        Unpack(archive, folder);
        return true;
    } catch (const std::exception&) {
        log::WriteCurrentException("unpacking " + archive);
        return false;
    }
}

}  // namespace QEND
