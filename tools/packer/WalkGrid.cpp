/*
 * Turns the ground of a scene into a file with one byte for each cell, and looks places up in it.
 * MakeWalkGrid gets the ground from FindOrBuildMesh, measures it, and then frees the cells whose
 * middle lies on it. The file is a Header followed by the rows of cells, 0 for free and 1 for
 * blocked. IsWalkable has to count columns just as MakeWalkGrid does, or it would read a wrong
 * cell.
 */
#include "packer/WalkGrid.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <stdexcept>

#include "engine/assets/TextAsset.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/text/Json.h"

namespace packer {
namespace {

struct Header {
    char magic[4] = {'G', 'R', 'I', 'D'};
    int32_t version = 1;
    int32_t map = 0;                // several maps may share a grid
    int16_t width = 0, height = 0;  // in units of the world
    float cellSize = 0;
};
// The header is copied byte for byte, so its size and the order of its fields are part of the
// file's format.
static_assert(sizeof(Header) == 20);

// The grounds that were worked out. Their scenes stay as long as the packing.
struct BuiltMeshes {
    std::map<const engine::Scene*, engine::Ptr<engine::NavigationMesh>> byScene;
};

}  // namespace

engine::Ptr<engine::NavigationMesh> FindOrBuildMesh(const engine::Scene& scene) {
    auto [known, isNew] = engine::Shared<BuiltMeshes>().byScene.try_emplace(&scene);
    // A null result stays in the map, too, so a scene without ground isn't built again.
    if (isNew) known->second = engine::NavigationMesh::Build(scene.Roots());
    return known->second;
}

engine::Ptr<engine::Asset> MakeWalkGrid(const engine::AssetSource& source) {
    auto json = engine::Json::ParseContentFile(source.bytes);
    Header header;
    header.cellSize = static_cast<float>(json.Number("cell", 0.5));
    // Written with "!" so that NaN fails as well.
    if (!(header.cellSize >= 0.1f && header.cellSize <= 100))
        throw std::runtime_error("\"cell\" must be from 0.1 to 100");
    auto scene = source.LoadOrReport<engine::Scene>(json.At("scene").Text());
    if (!scene) throw std::runtime_error("its scene can't be read");
    auto ground = FindOrBuildMesh(*scene);
    if (!ground)
        throw std::runtime_error(
            "its scene has no ground to walk on; it needs a collider on the layer \"ground\" that is flat enough and "
            "no trigger");

    // Both begin at the origin, so `min` changes only if ground lies below 0; ground that begins
    // at 3 leaves it at 0.
    engine::Vec2 min, max;
    ground->ForEachWalkableCell([&](const engine::Rect& square) {
        min = {std::min(min.x, square.x), std::min(min.y, square.y)};
        max = {std::max(max.x, square.x + square.width), std::max(max.y, square.y + square.height)};
    });
    if (min != engine::Vec2())
        throw std::runtime_error("its scene has ground below 0 in x or z; move it so that it begins at 0");
    if (std::max(max.x, max.y) > INT16_MAX)
        throw std::runtime_error(
            engine::Format("its scene has ground up to {0} in x or z, but can have it up to {1} at most",
                           std::max(max.x, max.y), INT16_MAX));
    header.width = static_cast<int16_t>(std::ceil(max.x));
    header.height = static_cast<int16_t>(std::ceil(max.y));

    // Counted as the game does.
    float perUnit = 1 / header.cellSize;
    // Ground up to 12.3 gives a width of 13, and with cells of 0.5 this makes 26 columns.
    int columns = static_cast<int>(header.width * perUnit), rows = static_cast<int>(header.height * perUnit);
    std::string file(reinterpret_cast<const char*>(&header), sizeof header);
    file.resize(sizeof header + static_cast<size_t>(columns) * static_cast<size_t>(rows), 1);
    // A cell is free when one can stand in its middle.
    auto firstCellFrom = [&](float place) { return static_cast<int>(std::ceil(place * perUnit - 0.5f)); };
    // With cells of 0.5, a square from 1.3 to 2.3 frees columns 3 and 4, whose middles are at 1.75
    // and 2.25. The indices can't be negative, since ground below 0 was refused.
    ground->ForEachWalkableCell([&](const engine::Rect& square) {
        int right = std::min(firstCellFrom(square.x + square.width), columns);
        int top = std::min(firstCellFrom(square.y + square.height), rows);
        for (int row = firstCellFrom(square.y); row < top; ++row) {
            for (int column = firstCellFrom(square.x); column < right; ++column)
                file[sizeof header + static_cast<size_t>(row * columns + column)] = 0;
        }
    });
    return engine::New<engine::TextAsset>(std::move(file));
}

bool IsWalkable(std::string_view grid, engine::Vec2 at) {
    Header header;
    if (grid.size() < sizeof header || at.x < 0 || at.y < 0) return false;
    std::memcpy(&header, grid.data(), sizeof header);
    const float perUnit = 1 / header.cellSize;
    const auto columns = static_cast<size_t>(header.width * perUnit);
    const auto column = static_cast<size_t>(at.x * perUnit), row = static_cast<size_t>(at.y * perUnit);
    const size_t cell = sizeof header + row * columns + column;
    // Without the first check, a place right of the grid would be read from a later row; the
    // second covers places beyond the last row. At (1.3, 0.6), with 26 columns of 0.5, the cell is
    // 20 + 26 + 2 = 48.
    return column < columns && cell < grid.size() && grid[cell] == 0;
}

}  // namespace packer
