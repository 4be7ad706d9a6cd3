/*
 * Keeps the settings as lines in memory, merged from two files when constructed. Later changes and
 * newly made secrets reach the disk only through Publish, which writes the same text to both.
 */
#include "server/SharedSettings.h"

#include <random>

#include "engine/io/Files.h"

namespace sample {
namespace {

// Two hex digits for each byte: a key of 16 bytes would get 32 digits.
std::string NewKey() {
    std::random_device random;
    std::string digits;
    while (digits.size() < sizeof(QEND::PacketUtil::EncryptKey) * 2) digits += "0123456789abcdef"[random() % 16];
    return digits;
}

std::vector<std::string> ReadLinesIfPresent(const std::string& file) {
    return engine::files::IsFile(file) ? engine::files::ReadLines(file) : std::vector<std::string>();
}

}  // namespace

SharedSettings::SharedSettings(std::string path, std::string invitationPath)
    : path_(std::move(path)), invitationPath_(std::move(invitationPath)), lines_(ReadLinesIfPresent(path_)) {
    // The invitation is read second, so its values win.
    for (const std::string& line : ReadLinesIfPresent(invitationPath_)) {
        for (std::string_view key : {"PacketKey", "PacketSalt", "GameServerPort", "Domain"}) {
            if (line.starts_with(std::string(key) + '=')) Set(std::string(key), line.substr(key.size() + 1));
        }
    }
    // Makes sure that Key can dereference the result; a later Set with a malformed key would break
    // that.
    if (!QEND::PacketUtil::FromSetting(Get("PacketKey"))) Set("PacketKey", NewKey());
    // The shift keeps the number within 31 bits, at most 2147483647.
    if (Get("PacketSalt").empty()) Set("PacketSalt", std::to_string(std::random_device()() >> 1));
}

QEND::PacketUtil SharedSettings::Key() const { return *QEND::PacketUtil::FromSetting(Get("PacketKey")); }

void SharedSettings::Publish(const std::string& host, int port) {
    Set("GameServerHost", host);
    Set("GameServerPort", std::to_string(port));
    std::string text;
    for (const std::string& line : lines_) text += line + '\n';
    engine::files::WriteAtomically(path_, text);
    if (!invitationPath_.empty()) engine::files::WriteAtomically(invitationPath_, text);
}

std::string SharedSettings::Get(const std::string& key) const {
    for (const std::string& line : lines_) {
        if (line.starts_with(key + '=')) return line.substr(key.size() + 1);
    }
    return {};
}

// Removes every older line of the key, so Get finds just this one.
void SharedSettings::Set(const std::string& key, const std::string& value) {
    std::erase_if(lines_, [&](const std::string& line) { return line.starts_with(key + '='); });
    lines_.push_back(key + '=' + value);
}

}  // namespace sample
