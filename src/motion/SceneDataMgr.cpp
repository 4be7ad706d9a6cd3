#include "motion/SceneDataMgr.h"

#include <cstring>
#include <stdexcept>

#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/CoreEntry.h"
#include "engine/math/Number.h"
#include "res/ResourceLoader.h"
#include "scene/MapMgr.h"

namespace QEND {
namespace {

constexpr size_t headerSize = 20;

template <class T>
T ValueAt(std::string_view file, size_t offset) {
    T value;
    std::memcpy(&value, file.data() + offset, sizeof value);
    return value;
}

}  // namespace

void SceneDataMgr::Describe(engine::Type<SceneDataMgr>& type) {
    type.StaticProperty("Instance", &SceneDataMgr::Instance)
        .Method("LoadSceneData", &SceneDataMgr::LoadSceneData)
        .Method("IsBlocked", &SceneDataMgr::IsBlocked)
        .Method("LineSegementDection", &SceneDataMgr::LineSegementDection);
}

SceneDataMgr& SceneDataMgr::Instance() {
    struct Holder {
        engine::Ptr<SceneDataMgr> manager = engine::New<SceneDataMgr>();
    };
    return *engine::Shared<Holder>().manager;
}

void SceneDataMgr::LoadSceneData(int32_t) {
    Clear();
    auto row = ConfigManager::Instance().Map().GetMapConfig(MapMgr::Instance().EnterMapId);
    std::string path = row ? row->Get<std::string>("path") : "";
    if (path.empty()) return;
    auto file = CoreEntry::gResLoader()->LoadTextAsset("Data/MapData/" + path);
    if (!file) return;
    try {
        ReadGrid(file->Bytes());
    } catch (const std::runtime_error& failure) {
        LogMgr::ErrorSink("Data/MapData/" + path + ": " + failure.what());
    }
}

void SceneDataMgr::ReadGrid(std::string_view file) {
    Clear();
    if (file.size() < headerSize) throw std::runtime_error("a walk grid without its header");
    LogMgr::Log("LoadSceneData fourcc:{0} version:{1} mapId:{2} width:{3} height:{4}", ValueAt<uint32_t>(file, 0),
                ValueAt<int32_t>(file, 4), ValueAt<int32_t>(file, 8), ValueAt<int16_t>(file, 12),
                ValueAt<int16_t>(file, 14));
    float size = ValueAt<float>(file, 16);
    if (!(size > 0)) throw std::runtime_error("a walk grid with cells of no size");
    int32_t columns = engine::ToInt<int32_t>(ValueAt<int16_t>(file, 12) * (1 / size));
    int32_t rows = engine::ToInt<int32_t>(ValueAt<int16_t>(file, 14) * (1 / size));
    if (columns < 0 || rows < 0 ||
        static_cast<uint64_t>(columns) * static_cast<uint64_t>(rows) > file.size() - headerSize)
        throw std::runtime_error("a walk grid with fewer cells than it announces");
    nodeSize_ = size;
    columns_ = columns;
    rows_ = rows;
    auto* cells = reinterpret_cast<const uint8_t*>(file.data()) + headerSize;
    cells_.assign(cells, cells + static_cast<size_t>(columns) * rows);
}

SceneDataMgr::Cell SceneDataMgr::CellAt(float x, float z) const {
    return {engine::ToInt<int32_t>(x * (1 / nodeSize_)), engine::ToInt<int32_t>(z * (1 / nodeSize_))};
}

bool SceneDataMgr::Inside(Cell cell) const {
    return cell.column >= 0 && cell.column < columns_ && cell.row >= 0 && cell.row < rows_;
}

bool SceneDataMgr::IsBlocked(const engine::Vec3& pos) const { return !cells_.empty() && !Free(CellAt(pos.x, pos.z)); }

engine::Vec3 SceneDataMgr::LineSegementDection(const engine::Vec3& startPos, const engine::Vec3& endPos) const {
    if (cells_.empty()) return startPos;
    engine::Vec3 step = (endPos - startPos) / 10;
    Cell reached = CellAt(startPos.x, startPos.z);
    for (int sample = 1; sample <= 9; ++sample) {
        Cell cell = CellAt(startPos.x + step.x * sample, startPos.z + step.z * sample);
        if (!Free(cell)) break;
        reached = cell;
    }
    if (!Inside(reached)) return startPos;
    return {(reached.column + 0.5f) * nodeSize_, startPos.y, (reached.row + 0.5f) * nodeSize_};
}

}  // namespace QEND
