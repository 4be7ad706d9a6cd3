// The file that keeps accounts and roles from one run of the server to the next.
#pragma once

#include <string>

namespace sample {

struct World;

// A missing file is an empty one. Fails with a text that names the file.
void LoadAccounts(World& world, const std::string& path);
// A failure is logged; the old file stays whole.
void SaveAccounts(const World& world, const std::string& path);

}  // namespace sample
