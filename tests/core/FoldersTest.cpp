#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace QEND {
namespace {

// The folders of src/ from the ground up, as docs/architecture.md has them. Those of one line are rooms of one floor.
constexpr const char* floors = R"(engine
core
config
net
res
fx
ui
data
motion actor combat
session
platform
scene
update
hud
start
app)";

// "data/TaskMgr scene/PortalObj.h": this class still includes what stands above it, in whichever of its files. The list
// only gets shorter; what moves from one class to another takes its line along.
constexpr const char* exceptions = "tests/core/upwards.txt";

TEST(Folders, IncludeNothingThatStandsAboveThem) {
    std::map<std::string, int> floorOf;
    std::istringstream house(floors);
    int number = 0;
    for (std::string floor, room; std::getline(house, floor); ++number) {
        for (std::istringstream rooms(floor); rooms >> room;) floorOf[room] = number;
    }
    std::set<std::string> unused;
    std::ifstream list(exceptions);
    for (std::string line; std::getline(list, line);) unused.insert(line);
    const std::set<std::string> known = unused;

    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        const std::string file = entry.path().lexically_relative("src");
        const size_t slash = file.find('/');
        if (!entry.is_regular_file() || slash == file.npos) continue;
        const auto own = floorOf.find(file.substr(0, slash));
        ASSERT_NE(own, floorOf.end()) << "on which floor does src/" << file.substr(0, slash) << " stand?";
        std::ifstream source(entry.path());
        for (std::string line; std::getline(source, line);) {
            constexpr std::string_view include = "#include \"";
            if (!line.starts_with(include)) continue;
            const std::string header = line.substr(include.size(), line.rfind('"') - include.size());
            const auto other = floorOf.find(header.substr(0, header.find('/')));
            if (other == floorOf.end() || other->second <= own->second) continue;
            const std::string upwards = file.substr(0, file.find('.')) + ' ' + header;
            unused.erase(upwards);
            EXPECT_TRUE(known.contains(upwards))
                << file << " includes " << header << ", but " << other->first << "/ stands above " << own->first
                << "/. Raise an event that is heard up there, or ask something whose header stands below.";
        }
    }
    for (const std::string& entry : unused)
        ADD_FAILURE() << "no longer needed, so take it out of " << exceptions << ": " << entry;
}

}  // namespace
}  // namespace QEND
