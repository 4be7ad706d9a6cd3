// The sample world as players get it. Packing it takes seconds, so all tests of a program share the result.
#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>

#include "engine/io/TempFolder.h"
#include "packer/Packer.h"
#include "types.h"

namespace QEND {

// Returns the folder of the packed sample world. Tests only read it; to change files, use CopyPackedSample.
inline const std::string& PackedSample() {
    static const engine::TempFolder packed;
    static const auto errors = packer::Pack("sample/content", packed.Path(), &AddGameTypes).errors;
    if (!errors.empty()) throw std::runtime_error(errors.front());
    return packed.Path();
}
inline void CopyPackedSample(const std::string& to) {
    std::filesystem::copy(PackedSample(), to, std::filesystem::copy_options::recursive);
}

}  // namespace QEND
