// The file that keeps accounts and roles from one run of the server to the next.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/text/Json.h"

namespace sample {

struct Place;
struct World;

// A missing file is an empty one. Fails with a text that names the file.
void LoadAccounts(World& world, const std::string& path);
// A failure is logged; the old file stays whole.
void SaveAccounts(const World& world, const std::string& path);

// Numbers by ids, as a part of somebody's section.
engine::Json WriteCounts(const std::map<int32_t, int32_t>& counts);
std::map<int32_t, int32_t> ReadCounts(const engine::Json& json);

// Where a role comes back to from what does not outlive the server, as "outside" of a feature's section.
engine::Json WriteOutside(const std::optional<Place>& outside);
std::optional<Place> ReadOutside(const World& world, const engine::Json& section);

}  // namespace sample
