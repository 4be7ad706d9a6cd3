// Functions for whole files and folders, on any thread. Paths and texts are UTF-8. A function that fails throws
// FileError.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/io/FileError.h"

namespace engine::files {

bool IsFile(const std::string& path);
bool IsFolder(const std::string& path);
inline bool Exists(const std::string& path) { return IsFile(path) || IsFolder(path); }

// Returns `folder`/`path`. Throws FileError if that place lies outside of the folder, also by way of a link. Use it for
// every path that comes from a server, an archive or a script. A slash at the front of `path` makes no difference.
std::string SafeJoin(const std::string& folder, std::string_view path);
// Returns the folder in which a file lies. A path without a slash is returned as it is.
inline std::string FolderOf(const std::string& path) { return path.substr(0, path.rfind('/')); }

// The names in a folder, sorted.
std::vector<std::string> List(const std::string& folder);
// Creates a folder, also those above it. Does nothing if it exists.
void CreateFolder(const std::string& folder);
// Deletes the folder with its content; links are removed, never followed. Does nothing if the folder is missing.
void DeleteFolder(const std::string& folder);

// Does nothing if the file is missing.
void Delete(const std::string& path);
// Both replace the file at `to`.
void Copy(const std::string& from, const std::string& to);
void Rename(const std::string& from, const std::string& to);

int64_t Length(const std::string& path);
std::vector<uint8_t> ReadBytes(const std::string& path);
// Leaves out the byte-order mark.
std::string ReadText(const std::string& path);
// The lines without their ends, which may be CR, LF or CRLF.
std::vector<std::string> ReadLines(const std::string& path);

void Write(const std::string& path, std::span<const uint8_t> bytes);
void Write(const std::string& path, std::string_view text);
void Append(const std::string& path, std::string_view text);

// Writes a copy beside the file and renames it: after a failure, a full disk or a crash the old file is still whole.
void WriteAtomically(const std::string& path, std::span<const uint8_t> bytes);
void WriteAtomically(const std::string& path, std::string_view text);
// Deletes the unfinished copies that WriteAtomically leaves beside a file when the program is killed. Only while nobody
// writes the file; what can't be deleted stays.
void DeleteUnfinishedCopiesOf(const std::string& path);

// Writes everything that the system still holds back for the disk of this folder. Only then are its files safe from a
// power cut.
void SyncWholeDisk(const std::string& folder);

}  // namespace engine::files
