#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace QEND {
namespace {

// The lower floors of the house include nothing that stands above them.
TEST(Folders, LowerFloorsIncludeNothingAboveThem) {
    const std::pair<std::string, std::string> floors[] = {
        {"src/engine", "engine/.*"},
        {"src/core", "(engine|core)/.*|net/MsgData.h|types.h"},
    };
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
