/*
 * Points the user's folder variables at a temporary folder, creates Folders from them and checks
 * which folders were made and which local path each kind of address leads to. The variables belong
 * to the whole process and have to be set before CreateForUser.
 */
#include "engine/io/Folders.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"

namespace engine {
namespace {

TEST(FoldersTest, AddressesLeadToLocalFiles) {
    TempFolder root;
    setenv("XDG_DATA_HOME", (root / "data").c_str(), 1);
    // A relative path isn't accepted here, so the cache ends up in .cache under HOME.
    setenv("XDG_CACHE_HOME", "relative", 1);
    setenv("HOME", (root / "home").c_str(), 1);
    Folders folders = Folders::CreateForUser("/game", "client");
    EXPECT_EQ(folders.persistent, root / "data/client");
    EXPECT_EQ(folders.cache, root / "home/.cache/client");
    EXPECT_TRUE(files::IsFolder(folders.persistent) && files::IsFolder(folders.cache));

    // This file exists, so its question mark is part of the name, while the ?4711 after
    // version.txt is cut off.
    files::Write(root / "really?", "x");
    const std::pair<std::string, std::optional<std::string>> cases[] = {
        {"file:///a/b c.txt", "/a/b c.txt"},
        {"file:///a/version.txt?4711", "/a/version.txt"},
        {"file://" + root / "really?", root / "really?"},
        {"/game!assets/ui/a.txt", "/game/StreamingAssets/ui/a.txt"},
        {"jar:file:///game!/assets/a.txt", "/game/StreamingAssets/a.txt"},
        {"jar:file:///game!assets/a.txt?12", "/game/StreamingAssets/a.txt"},
        {"jar:file:///other!/assets/a.txt", std::nullopt},
        {"/game/assets/a.txt", std::nullopt},
        {"http://localhost/game!/assets/a.txt", std::nullopt},
    };
    for (const auto& [address, path] : cases) EXPECT_EQ(folders.LocalPath(address), path) << address;
    // Climbing out of the assets throws instead of giving nullopt.
    EXPECT_THROW(folders.LocalPath("/game!assets/../../etc/passwd"), FileError);
}

}  // namespace
}  // namespace engine
