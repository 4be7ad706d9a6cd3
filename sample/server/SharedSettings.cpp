#include "server/SharedSettings.h"

#include <random>

#include "engine/io/Files.h"

namespace sample {
namespace {

std::string NewKey() {
    std::random_device random;
    std::string digits;
    while (digits.size() < sizeof(QEND::PacketUtil::EncryptKey) * 2) digits += "0123456789abcdef"[random() % 16];
    return digits;
}

}  // namespace

SharedSettings::SharedSettings(std::string path) : path_(std::move(path)) {
    if (engine::files::IsFile(path_)) lines_ = engine::files::ReadLines(path_);
    if (!QEND::PacketUtil::FromSetting(Get("PacketKey"))) Set("PacketKey", NewKey());
    if (Get("PacketSalt").empty()) Set("PacketSalt", std::to_string(std::random_device()() >> 1));
}

QEND::PacketUtil SharedSettings::Key() const { return *QEND::PacketUtil::FromSetting(Get("PacketKey")); }

void SharedSettings::Publish(const std::string& host, int port) {
    Set("GameServerHost", host);
    Set("GameServerPort", std::to_string(port));
    std::string text;
    for (const std::string& line : lines_) text += line + '\n';
    engine::files::Replace(path_, text);
}

std::string SharedSettings::Get(const std::string& key) const {
    for (const std::string& line : lines_) {
        if (line.starts_with(key + '=')) return line.substr(key.size() + 1);
    }
    return {};
}

void SharedSettings::Set(const std::string& key, const std::string& value) {
    std::erase_if(lines_, [&](const std::string& line) { return line.starts_with(key + '='); });
    lines_.push_back(key + '=' + value);
}

}  // namespace sample
