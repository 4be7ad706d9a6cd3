// Measures, for testers and scripts, how much memory the running game uses for what. Sizes are in megabytes.
#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/diagnostics/Memory.h"
#include "engine/object/Runtime.h"

namespace QEND {

class ProfilerData {
public:
    static constexpr float K_ = 1024;
    static constexpr float M_ = 1048576;

    struct Result {
        static void Describe(engine::Type<Result>& type);
        int32_t count = 0;
        float MB = 0;
    };

    static void Describe(engine::Type<ProfilerData>& type);

    // Whether memory is measured, and the overlay may be shown.
    static bool EnableProfilerSwitch();
    static void SetEnableProfilerSwitch(bool on);
    // Whether the overlay is shown.
    static bool IsProfiling();
    static void SetOverlayShown(bool shown);
    static bool Flag() { return EnableProfilerSwitch(); }

    // Notes a script that was loaded under this name.
    static void AddLuaFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta);
    // Notes a table that was loaded under this name.
    static void AddCSVFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta);
    // Returns whether a script with this asset name was loaded. Upper and lower case don't matter.
    static bool IsLua(const std::string& name);
    // Returns whether a table with this asset name was loaded. Upper and lower case don't matter.
    static bool IsCSV(const std::string& name);
    static Result GetLuaSrcResMem();
    static Result GetCSVResMem();

    using Check = engine::Callback<bool(const engine::Ptr<engine::Asset>& asset)>;
    // Measures the loaded assets of a kind: those for which `check` returns true, or all without a check.
    static Result GetMemByType(const engine::TypeInfo& type, const Check& check);
    // Measures the loaded assets of a kind that have a name.
    template <std::derived_from<engine::Asset> T>
    static Result GetMemByType() {
        return GetMemByType(engine::TypeOf<T>(), [](const auto& asset) { return !asset->Name().empty(); });
    }
    // Measures the loaded scripts. Each name counts once.
    static Result MeasureLoadedScripts();
    // Counts the active scene objects, and adds up the sizes of those with a name.
    static Result GetGameObjectMem();

    static float GetTotalMem();
    static float GetUnusedMem();
    static float GetMonoHeapMem();
    static float GetMonoUsedMem();
    static float GetLuaRuntimeMem();
};

}  // namespace QEND
