#include "core/OwnPath.h"

#include "engine/io/Folders.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {

std::string WithSlashes(const std::string& path) { return engine::ReplaceAll(path, "\\", "/"); }

std::string OwnPath(const std::string& path) { return engine::Shared<engine::Folders>().Own(WithSlashes(path)); }

std::optional<std::string> LocalFile(const std::string& address) {
    if (address.starts_with('/')) return address;
    return engine::Shared<engine::Folders>().LocalPath(address);
}

std::string OwnAddress(const std::string& address) {
    if (auto path = LocalFile(address)) OwnPath(*path);
    return address;
}

}  // namespace QEND
