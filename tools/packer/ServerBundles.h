// Packs a folder of readable content for a web server from which the game fetches single bundles, before it starts and
// while it runs: one for each file, compressed, with their list, their digests and what they need.
//
//     Groups.json           which files come when: {"Season": 1}. All others come before the game starts
//     Season/Winter.png     the game asks for "Season/Winter"
#pragma once

#include "packer/Packer.h"

namespace packer {

PackResult PackForWebServer(const std::string& source, const std::string& target,
                            const std::function<void(engine::TypeList&)>& addTypes = nullptr);

}  // namespace packer
