#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

namespace QEND {
namespace {

// The folders of src/ from bottom to top, as docs/architecture.md lists them. Folders in one line share a layer.
constexpr const char* layers = R"(engine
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

// The includes that go against these layers. "data/TaskMgr scene/PortalObj.h" means that a file of TaskMgr includes
// this header of a higher layer. The list only gets shorter; an include that moves to another class takes its line
// along.
constexpr const char* exceptions = "tests/core/upwards.txt";

TEST(Folders, IncludeNothingFromHigherLayers) {
    std::map<std::string, int> layerOf;
    std::istringstream lines(layers);
    int number = 0;
    for (std::string layer, folder; std::getline(lines, layer); ++number) {
        for (std::istringstream folders(layer); folders >> folder;) layerOf[folder] = number;
    }
    std::set<std::string> unused;
    std::ifstream list(exceptions);
    for (std::string line; std::getline(list, line);) unused.insert(line);
    const std::set<std::string> known = unused;

    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        const std::string file = entry.path().lexically_relative("src");
        const size_t slash = file.find('/');
        if (!entry.is_regular_file() || slash == file.npos) continue;
        const auto own = layerOf.find(file.substr(0, slash));
        ASSERT_NE(own, layerOf.end()) << "add src/" << file.substr(0, slash) << " to the layers above";
        std::ifstream source(entry.path());
        for (std::string line; std::getline(source, line);) {
            constexpr std::string_view include = "#include \"";
            if (!line.starts_with(include)) continue;
            const std::string header = line.substr(include.size(), line.rfind('"') - include.size());
            const auto other = layerOf.find(header.substr(0, header.find('/')));
            if (other == layerOf.end() || other->second <= own->second) continue;
            const std::string upwards = file.substr(0, file.find('.')) + ' ' + header;
            unused.erase(upwards);
            EXPECT_TRUE(known.contains(upwards))
                << file << " includes " << header << ", but " << other->first << "/ is a higher layer than "
                << own->first << "/. Raise an event that the higher layer listens to, or call something that is "
                << "declared in a layer below.";
        }
    }
    for (const std::string& entry : unused)
        ADD_FAILURE() << "no longer needed, so take it out of " << exceptions << ": " << entry;
}

}  // namespace
}  // namespace QEND
