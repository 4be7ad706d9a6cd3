// Tools for testers: an overlay with the memory in use, a report for the log, the frame rate with a button that limits
// it, and a check of the machine. Cameras of the world carry the overlay, scenes the others.
#pragma once

#include "core/ProfilerData.h"
#include "engine/object/Component.h"
#include "engine/task/Task.h"

namespace QEND {

class ProfilerGUI : public engine::Component {
public:
    using Result = ProfilerData::Result;

    static void Describe(engine::Type<ProfilerGUI>& type);

    static void ShowMemo(bool visible);
    static std::string ToMBStr(float megabytes);

    void OnCreated() override;
    void OnFrame() override;
    void OnDraw() override;
    // Returns the top of the next row of the overlay.
    float NextY() { return startY + static_cast<float>(yIndex++) * ySpace; }
    void ShowLabel(const std::string& fieldName, const Result& result);

    // In megabytes, updated once a second.
    float totalMem = 0, unusedMem = 0, monoHeapMem = 0, monoUsedMem = 0, luaMem = 0;
    Result texResult, meshResult, animClipResult, luaResult;

private:
    void DrawRow(std::string text);

    float startX = 0, startY = 130, width = 200, height = 200, ySpace = 30;
    int32_t yIndex = 0;
    double lastTime = 0;
};

class TestProfiler : public engine::Component {
public:
    static void Describe(engine::Type<TestProfiler>& type);

    bool IsPrint = false;  // set it to get one report

    void OnFirstFrame() override;
    void OnFrame() override;
    void Print1();
    void TickPrint() {}  // scripts may call it
};

// Shows how many frames the last second had, and a button that limits them to 60.
class FpsCaculate : public engine::Component {
public:
    static void Describe(engine::Type<FpsCaculate>& type);

    int32_t Fps = 0;  // frames in the last second

    void OnFirstFrame() override { Schedule<&FpsCaculate::CaculateFps>(1, 1); }
    void OnFrame() override { ++fram; }
    void OnDraw() override;
    void CaculateFps() { Fps = std::exchange(fram, 0); }

private:
    int32_t fram = 0;
};

class SystemChecker : public engine::Component {
public:
    static void Describe(engine::Type<SystemChecker>& type);

    // Reads the memory of the machine; every machine passes.
    engine::Task Check();
    void onClose();
};

}  // namespace QEND
