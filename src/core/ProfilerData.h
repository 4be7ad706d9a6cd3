// What the running game takes in memory, by kind, for testers and scripts. Sizes are in megabytes.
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

    // The switch for all of it, and whether the overlay shows.
    static bool EnableProfilerSwitch();
    static void SetEnableProfilerSwitch(bool on);
    static bool IsProfiling();
    static void SetIsProfiling(bool on);
    static bool Flag() { return EnableProfilerSwitch(); }

    // Scripts and tables as they are loaded, by the names they were asked for.
    static void AddLuaFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta);
    static void AddCSVFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta);
    // By the asset's own name, in any case.
    static bool IsLua(const std::string& name);
    static bool IsCSV(const std::string& name);
    static Result GetLuaSrcResMem();
    static Result GetCSVResMem();

    // Every loaded asset of a kind that passes; all of them without a check.
    using Check = engine::Callback<bool(const engine::Ptr<engine::Asset>& asset)>;
    static Result GetMemByType(const engine::TypeInfo& type, const Check& check);
    // Those with a name.
    template <std::derived_from<engine::Asset> T>
    static Result GetMemByType() {
        return GetMemByType(engine::TypeOf<T>(), [](const auto& asset) { return !asset->Name().empty(); });
    }
    // Each name once.
    static Result GetLoadedScripts();
    // Of the scene: all active objects, and the size of those with a name.
    static Result GetGameObjectMem();

    static float GetTotalMem();
    static float GetUnusedMem();
    static float GetMonoHeapMem();
    static float GetMonoUsedMem();
    static float GetLuaRuntimeMem();
};

}  // namespace QEND
