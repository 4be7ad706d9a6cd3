// Installs fetched packages of content: checks them against the published digest, unpacks them beside their target, and
// moves them in when they are complete. All of this blocks; it runs in a BackgroundJob.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>

namespace QEND {

// Unpacks a package into a new folder in place of `replacedFolder`, and writes it to the disk. Throws for a package
// with another MD5 digest or none, for one that would write outside of the folder or unpacks to far too much, and when
// it is stopped.
void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& replacedFolder,
                   const std::stop_token& stop = {});

// Moves all files of one folder into another, over those that are there, and deletes the first folder. The file called
// `movedLast` comes at the end. May be called again after an interruption.
void MergeFolder(const std::string& from, const std::string& to, const std::string& movedLast = {});

// Returns the paths of all files below a folder, in lines that begin with a slash.
std::string ListFilesBelow(const std::string& folder);

// Moves an unpacked package into `packagesFolder`, and keeps a list of its files under its number. Files that the
// package had before and has no longer are deleted.
void InstallPackage(int32_t id, const std::string& unpackedSubfolder, const std::string& packagesFolder);
// Deletes the files that only this package has, so that they no longer hide packaged ones.
void UninstallPackage(int32_t id, const std::string& packagesFolder);

}  // namespace QEND
