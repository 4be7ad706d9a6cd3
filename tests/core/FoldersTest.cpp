#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace QEND {
namespace {

// No floor of the house includes what stands above it. What brings the game up is on top.
TEST(Folders, FloorsIncludeNothingAboveThem) {
    std::vector<std::pair<std::string, std::string>> floors = {
        {"src/engine", "engine/.*"},
        {"src/core", "(engine|core)/.*|net/MsgData.h|types.h"},
        {"src/start", "(?!app/).*"},
    };
    for (const auto& folder : std::filesystem::directory_iterator("src")) {
        std::string name = folder.path().filename();
        if (folder.is_directory() && name != "engine" && name != "core" && name != "start" && name != "app")
            floors.push_back({folder.path(), "(?!(start|app)/).*"});
    }
    const std::regex include("\\s*#include \"(.*)\".*");
    for (const auto& [folder, allowed] : floors) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            std::ifstream source(file.path());
            std::smatch found;
            for (std::string line; std::getline(source, line);) {
                if (!std::regex_match(line, found, include)) continue;
                EXPECT_TRUE(std::regex_match(found[1].str(), std::regex(allowed))) << file.path() << ": " << line;
            }
        }
    }
}

}  // namespace
}  // namespace QEND
