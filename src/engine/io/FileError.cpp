/*
 * Builds the message from action, path and the system's text, and keeps the code for later
 * questions.
 */
#include "engine/io/FileError.h"

#include <cerrno>
#include <system_error>

namespace engine {
namespace {

std::string Describe(std::string_view action, std::string_view path, int code) {
    std::string text = "cannot ";
    return text.append(action).append(" ").append(path).append(": ").append(std::generic_category().message(code));
}

}  // namespace

FileError::FileError(std::string_view action, std::string_view path, int code)
    : std::runtime_error(Describe(action, path, code)), code_(code) {}

// False for errors made from a text alone, since their code stays 0.
bool FileError::IsDiskFull() const { return code_ == ENOSPC || code_ == EDQUOT; }

}  // namespace engine
