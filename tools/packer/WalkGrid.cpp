#include "packer/WalkGrid.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/assets/TextAsset.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/scene/Scene.h"
#include "engine/text/Json.h"

namespace packer {
namespace {

struct Header {
    char mark[4] = {'G', 'R', 'I', 'D'};
    int32_t version = 1;
    int32_t map = 0;                // several maps may share a grid
    int16_t width = 0, height = 0;  // in units of the world
    float cell = 0;
};
static_assert(sizeof(Header) == 20);

}  // namespace

engine::Ptr<engine::Asset> MakeWalkGrid(const engine::AssetSource& source) {
    auto json = engine::Json::ParseContent(source.bytes);
    Header header;
    header.cell = static_cast<float>(json.Number("cell", 0.5));
    if (!(header.cell >= 0.1f && header.cell <= 100)) throw std::runtime_error("cells of no useful size");
    auto scene = source.Find<engine::Scene>(json.At("scene").Text());
    if (!scene) throw std::runtime_error("it has no scene");
    auto ground = engine::NavigationMesh::Build(scene->Roots());
    if (!ground) throw std::runtime_error("nobody can stand in its scene");

    engine::Vec2 least, greatest;
    ground->ForEachFloor([&](const engine::Rect& square) {
        least = {std::min(least.x, square.x), std::min(least.y, square.y)};
        greatest = {std::max(greatest.x, square.x + square.width), std::max(greatest.y, square.y + square.height)};
    });
    if (least != engine::Vec2()) throw std::runtime_error("its scene reaches below 0 in x or z, where no cells are");
    if (std::max(greatest.x, greatest.y) > INT16_MAX) throw std::runtime_error("its scene is too wide");
    header.width = static_cast<int16_t>(std::ceil(greatest.x));
    header.height = static_cast<int16_t>(std::ceil(greatest.y));

    // Counted as the game does.
    float perUnit = 1 / header.cell;
    int columns = static_cast<int>(header.width * perUnit), rows = static_cast<int>(header.height * perUnit);
    std::string file(reinterpret_cast<const char*>(&header), sizeof header);
    file.resize(sizeof header + static_cast<size_t>(columns) * static_cast<size_t>(rows), 1);
    // A cell is free when one can stand in its middle.
    auto firstFrom = [&](float place) { return static_cast<int>(std::ceil(place * perUnit - 0.5f)); };
    ground->ForEachFloor([&](const engine::Rect& square) {
        int right = std::min(firstFrom(square.x + square.width), columns);
        int top = std::min(firstFrom(square.y + square.height), rows);
        for (int row = firstFrom(square.y); row < top; ++row) {
            for (int column = firstFrom(square.x); column < right; ++column)
                file[sizeof header + static_cast<size_t>(row * columns + column)] = 0;
        }
    });
    return engine::New<engine::TextAsset>(std::move(file));
}

}  // namespace packer
