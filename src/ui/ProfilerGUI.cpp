/*
 * Measures memory and the frame rate, and shows the results on the screen or in the log.
 * ProfilerGUI keeps measuring apart from drawing: OnFrame stores new figures at most once a
 * second, and OnDraw prints the stored ones whenever the engine draws. TestProfiler writes its
 * report when IsPrint is set. FpsCaculate counts frames in OnFrame, and a scheduled call takes the
 * count over and starts it again at 0. The memory figures come from ProfilerData.
 */
#include "ui/ProfilerGUI.h"

#include <set>
#include <tuple>

#include "core/Clock.h"
#include "core/Log.h"
#include "engine/animation/AnimationClip.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/ImmediateUi.h"
#include "engine/diagnostics/Profiler.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"

namespace QEND {
// --- The overlay

void ProfilerGUI::Describe(engine::Type<ProfilerGUI>& type) {
    using Self = ProfilerGUI;
    type.Base<engine::Component>()
        .Statics<&Self::ShowMemo, &Self::ToMBStr>()
        .Methods<&Self::NextY, &Self::ShowLabel>()
        .ScriptOnlyFields<&Self::totalMem, &Self::unusedMem, &Self::monoHeapMem, &Self::monoUsedMem, &Self::luaMem,
                          &Self::texResult, &Self::meshResult, &Self::animClipResult, &Self::luaResult>();
}

// The overlay and the engine's profiler go on and off together. While EnableProfilerSwitch is off
// nothing changes, not even for a call that hides the overlay.
void ProfilerGUI::ShowMemo(bool visible) {
    if (!ProfilerData::EnableProfilerSwitch()) return;
    ProfilerData::SetOverlayShown(visible);
    engine::Shared<engine::Profiler>().on = visible;
}

std::string ProfilerGUI::ToMBStr(float megabytes) { return engine::Format("{0:0.000} MB", megabytes); }

// A quarter of the width from the left: 480 on a screen of 1920.
void ProfilerGUI::OnCreated() { startX = static_cast<float>(engine::Shared<engine::Device>().screenWidth / 4); }

void ProfilerGUI::OnFrame() {
    // lastTime starts at 0, so the first figures come once the game time is above 1.
    if (!ProfilerData::IsProfiling() || GameTime() - lastTime <= 1) return;
    lastTime = GameTime();
    totalMem = ProfilerData::GetTotalMem();
    unusedMem = ProfilerData::GetUnusedMem();
    monoHeapMem = ProfilerData::GetMonoHeapMem();
    monoUsedMem = ProfilerData::GetMonoUsedMem();
    texResult = ProfilerData::GetMemByType<engine::Texture>();
    meshResult = ProfilerData::GetMemByType<engine::Mesh>();
    animClipResult = ProfilerData::GetMemByType<engine::AnimationClip>();
    luaResult = ProfilerData::MeasureLoadedScripts();
    luaMem = ProfilerData::GetLuaRuntimeMem();
}

void ProfilerGUI::DrawRow(std::string text) {
    engine::Shared<engine::ImmediateUi>().Label({startX, NextY(), width, height}, std::move(text), {0, 0, 1, 1}, 20);
}

void ProfilerGUI::ShowLabel(const std::string& fieldName, const Result& result) {
    DrawRow(engine::Format("{0}数:{1}  {0}内存:{2}", fieldName, result.count, ToMBStr(result.MB)));
}

void ProfilerGUI::OnDraw() {
    if (!ProfilerData::IsProfiling()) return;
    // NextY counts the rows up, so each drawing has to begin at 0 again, or the rows would wander
    // down the screen. Their tops are 130, 160, 190 and so on, to 310 for the seventh.
    yIndex = 0;
    DrawRow(engine::Format("总申请内存:{0}  未使用内存:{1}", ToMBStr(totalMem), ToMBStr(unusedMem)));
    DrawRow(engine::Format("MonoUsed:{0}  MonoHeap:{1}", ToMBStr(monoUsedMem), ToMBStr(monoHeapMem)));
    ShowLabel("纹理", texResult);
    ShowLabel("mesh", meshResult);
    ShowLabel("animation clip", animClipResult);
    ShowLabel("lua文件残留", luaResult);
    DrawRow("Lua内存:" + ToMBStr(luaMem));
}

// --- The report

void TestProfiler::Describe(engine::Type<TestProfiler>& type) {
    type.Base<engine::Component>()
        .Fields<&TestProfiler::IsPrint>()
        .Methods<&TestProfiler::Print1, &TestProfiler::TickPrint>();
}

void TestProfiler::OnFirstFrame() {
    if (ProfilerData::Flag()) engine::Shared<engine::Profiler>().on = true;
}

void TestProfiler::OnFrame() {
    // IsPrint is cleared before the report, or there would be one in each frame.
    if (std::exchange(IsPrint, false)) Print1();
}

void TestProfiler::Print1() {
    using Data = ProfilerData;
    auto logResult = [](const char* label, const Data::Result& result) {
        log::Error("{0}{1},   内存 ： {2} MB", label, result.count, result.MB);
    };
    // The report sets the figures of GetLuaSrcResMem and GetCSVResMem beside those counted from
    // the text assets, for comparison.
    logResult("lua文件数 : ", Data::GetLuaSrcResMem());
    log::Error("lua总内存 : {0} MB", Data::GetLuaRuntimeMem());
    logResult("### 实际 lua文件数 : ", Data::GetMemByType(engine::TypeOf<engine::TextAsset>(), [](const auto& asset) {
                  return Data::IsLua(asset->Name());
              }));
    logResult("### 实际 lua文件数 2 : ", Data::MeasureLoadedScripts());
    logResult("csv文件数 : ", Data::GetCSVResMem());
    std::set<std::string> nameSet;  // each name counts once
    // The insertion fails for a name that is already in the set, so "Items.csv" and "items.csv"
    // count as one file. The filter holds the set by reference, so the set has to outlive the
    // call.
    logResult("### 实际 csv文件数 : ", Data::GetMemByType(engine::TypeOf<engine::TextAsset>(), [&](const auto& asset) {
                  return nameSet.insert(engine::LowerCase(asset->Name())).second && Data::IsCSV(asset->Name());
              }));
    const Data::Result textures = Data::GetMemByType<engine::Texture>();
    log::Error("纹理数 : {0},   纹理内存 ： {1} MB", textures.count, textures.MB);
}

// --- The frame rate

void FpsCaculate::Describe(engine::Type<FpsCaculate>& type) {
    type.Base<engine::Component>().ScriptOnlyFields<&FpsCaculate::Fps>().Methods<&FpsCaculate::CaculateFps>();
}

void FpsCaculate::OnDraw() {
    auto& screen = engine::Shared<engine::ImmediateUi>();
    screen.Box({0, 0, 100, 50}, std::to_string(Fps));
    // The button is true only in the drawing in which it is pressed. The limit stays afterwards;
    // nothing here lifts it.
    if (screen.Button({0, 50, 100, 50}, "限制帧数")) engine::Shared<engine::Device>().targetFrameRate = 60;
}

// --- The machine

void SystemChecker::Describe(engine::Type<SystemChecker>& type) {
    type.Base<engine::Component>().Methods<&SystemChecker::Check, &SystemChecker::onClose>();
}

engine::Task SystemChecker::Check() {
    std::ignore = engine::Shared<engine::Device>().memoryMegabytes;
    // The one wait makes the check end a frame later, not at once.
    co_await engine::NextFrame();
}

void SystemChecker::onClose() { engine::Runtime::Current().Quit(); }

}  // namespace QEND
