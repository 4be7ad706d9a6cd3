// The way of a fetched package of content to its place: checked against the digest that was published with it, unpacked
// beside its target and moved in when it is whole. All of this blocks; it runs in a BackgroundJob.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>

namespace QEND {

// Into an empty folder, and to the disk. Throws for a package with another MD5 digest or none, for one that would write
// elsewhere or grows beyond measure, and when it is stopped.
void UnpackPackage(const std::string& archive, const std::string& md5, const std::string& folder,
                   const std::stop_token& stop = {});

// Moves all files over those of the other folder, the one called `last` at the end. It may be called again after an
// interruption.
void MoveIn(const std::string& from, const std::string& to, const std::string& last = {});

// The files below a folder, in lines that begin with a slash.
std::string FilesBelow(const std::string& folder);

// Moves an unpacked package in, whose number is kept with the names of its files. What it had brought before and has no
// longer goes.
void InstallPackage(int32_t id, const std::string& unpacked, const std::string& folder);
// Deletes what this package alone has brought, so that it no longer hides what is packaged.
void RemovePackage(int32_t id, const std::string& folder);

}  // namespace QEND
