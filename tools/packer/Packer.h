// Packs a folder of readable content into the bundles that the client loads: the program `pack` does it on demand, and
// the client by itself when it starts on such a folder. docs/content.md describes the folder.
//
// Files that the content's "Packages.json" lists go into folders of their own, a folder for each package. The program
// does not come with these: the updater fetches them.
//
// Every file is loaded as the game would load it. A field that can't be read, a damaged picture or a script
// that doesn't run is an error with its file and place, and then nothing is written. Anything else that looks wrong is
// a hint: only the running game would know for sure. Files that did not change since the last time are neither read
// nor packed again, unless the program itself is another one; their hints are told each time.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/type/TypeList.h"

namespace packer {

constexpr const char* PackagesFolder = "Packages";
// Returns the number by which the game knows a package: 3 for "3-winter", 0 for a name without one.
int32_t LeadingPackageNumber(std::string_view name);

struct PackResult {
    std::vector<std::string> errors = {}, hints = {};
    size_t fileCount = 0;     // in the source folder
    size_t readCount = 0;     // how many of them had to be read
    size_t writtenCount = 0;  // how many bundles and plain files
};

// Packs the folder `source` into `target`. `addTypes` adds the classes that content may name besides those of the
// engine. Problems with the folders themselves are errors, too.
PackResult Pack(const std::string& source, const std::string& target,
                const std::function<void(engine::TypeList&)>& addTypes = nullptr);

// Prints the result on the error stream, the errors last.
void PrintProblems(const PackResult& result);

}  // namespace packer
