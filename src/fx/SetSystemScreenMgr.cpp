/*
 * Compares the processors, memory and shader level of the device with the ranges in each row of a
 * script table. The size of the screen is multiplied by the share of every row that fits, and
 * CheckSwitchScreen is told of each step. The result is written back into the device, so shares
 * add up: two fitting rows with 0.5 leave a quarter of the width, and a second call starts from
 * the size that the first one left.
 */
#include "fx/SetSystemScreenMgr.h"

#include "core/CoreEntry.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/device/Device.h"
#include "engine/object/Runtime.h"
#include "engine/script/ScriptTable.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "fx/CheckSwitchScreen.h"

namespace QEND {
namespace {

constexpr float minScale = 0.1f, maxScale = 4;  // times the screen's size; beyond these nobody could use the menus

// Reads a range such as "2#8", both ends included. Returns none if there aren't two numbers; throws ParseError if a
// part is no number.
std::optional<std::pair<int32_t, int32_t>> ReadRange(const std::string& text) {
    // "2#8" gives 2 and 8; "2" or "2#8#9" gives no range.
    std::vector<int32_t> numbers;
    for (std::string_view part : engine::Split(text, '#')) numbers.push_back(engine::Parse<int32_t>(part));
    if (numbers.size() != 2) return std::nullopt;
    return std::pair(numbers[0], numbers[1]);
}

}  // namespace

void SetSystemScreenMgr::Describe(engine::Type<SetSystemScreenMgr>& type) {
    type.StaticProperties<&SetSystemScreenMgr::Instance>()
        .ScriptOnlyFields<&SetSystemScreenMgr::CpuCount, &SetSystemScreenMgr::systemMemorySize,
                          &SetSystemScreenMgr::versionLevel>()
        .Methods<&SetSystemScreenMgr::SetScreenByConfig>();
}

SetSystemScreenMgr& SetSystemScreenMgr::Instance() { return engine::Shared<SetSystemScreenMgr>(); }

void SetSystemScreenMgr::SetScreenByConfig() {
    auto& device = engine::Shared<engine::Device>();
    CpuCount = device.processors;
    systemMemorySize = device.memoryMegabytes;
    versionLevel = device.shaderLevel;
    auto table = CoreEntry::gLuaMgr()->Globals()->Get<engine::Ptr<engine::ScriptTable>>("t_SystemScreen");
    if (!table) return log::Error("请检查 t_SystemScreen ");
    table->ForEachPair([&](const engine::Value& key, const engine::Value& item) {
        auto row = engine::FromValue<engine::Ptr<engine::ScriptTable>>(item);
        bool fits = true;
        for (auto [column, value] : {std::pair("processorCount", CpuCount),
                                     {"systemMemorySize", systemMemorySize},
                                     {"graphicsShaderLevel", versionLevel}}) {
            auto range = ReadRange(row->Get<std::string>(column));
            // Leaves the callback for this row, not the whole method.
            if (!range) return log::Error("SystemScreenConfigError:" + key.ToText());
            // Has no early exit, so a malformed later column is reported even if an earlier one
            // already rules the row out.
            fits &= value >= range->first && value <= range->second;
        }
        auto size = row->Get<float>("ScreenSize");
        if (!fits) return;
        // Written as a negated test so that NaN is refused, too.
        if (!(size >= minScale && size <= maxScale)) return log::Error("SystemScreenConfigError:" + key.ToText());
        // Drops the fraction: 1136 pixels at 0.7 become 795.
        auto scale = [size](int32_t& pixels) { pixels = static_cast<int32_t>(static_cast<float>(pixels) * size); };
        scale(device.screenWidth);
        scale(device.screenHeight);
        CheckSwitchScreen::NoteResolutionScaled(size);
        log::Info("SetScreenSize:" + engine::ToText(size));
    });
}

}  // namespace QEND
