#include "core/ProfilerData.h"

#include "core/CoreEntry.h"
#include "core/LuaMgr.h"
#include "engine/object/SceneObject.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

struct LoadedFiles {
    std::map<std::string, float> sizes;  // in megabytes, by the names under which the files were loaded
    std::set<std::string> names;         // the assets' own names, in lower case

    void Add(const std::string& name, const engine::Ptr<engine::TextAsset>& asset) {
        if (!asset) return;
        names.insert(engine::LowerCase(asset->Name()));
        if (ProfilerData::EnableProfilerSwitch())
            sizes[name] = static_cast<float>(engine::OwnMemorySizeOf(*asset)) / ProfilerData::M_;
    }
    ProfilerData::Result Sum() const {
        ProfilerData::Result result{static_cast<int32_t>(sizes.size())};
        for (const auto& [name, size] : sizes) result.MB += size;
        return result;
    }
};

struct Profile {
    bool enabled = true, isOverlayShown = false;
    LoadedFiles scripts, tables;
};
Profile& GetProfile() { return engine::Shared<Profile>(); }

template <LoadedFiles Profile::*files>
std::map<std::string, float>& Sizes() {
    return (GetProfile().*files).sizes;
}

float Megabytes(size_t bytes) { return static_cast<float>(bytes) / ProfilerData::M_; }

}  // namespace

void ProfilerData::Result::Describe(engine::Type<Result>& type) { type.Fields<&Result::count, &Result::MB>(); }

void ProfilerData::Describe(engine::Type<ProfilerData>& type) {
    using Data = ProfilerData;
    type.StaticProperty<&Data::EnableProfilerSwitch, &Data::SetEnableProfilerSwitch>()
        .StaticProperty<&Data::IsProfiling, &Data::SetOverlayShown>()
        .StaticProperties<&Data::Flag>()
        .StaticField<&Sizes<&Profile::scripts>>("luaSrcDict")
        .StaticField<&Sizes<&Profile::tables>>("csvDict")
        .Constant("K_", K_)
        .Constant("M_", M_)
        .Statics<&Data::AddLuaFile, &Data::AddCSVFile, &Data::IsLua, &Data::IsCSV>()
        .Static("GetMemByType",
                static_cast<Result (*)(const engine::TypeInfo&, const Check&)>(&ProfilerData::GetMemByType))
        .Defaults(Check())
        .Statics<&Data::GetLuaSrcResMem, &Data::GetCSVResMem, &Data::GetGameObjectMem, &Data::GetTotalMem,
                 &Data::GetUnusedMem, &Data::GetMonoHeapMem, &Data::GetMonoUsedMem, &Data::GetLuaRuntimeMem>();
}

bool ProfilerData::EnableProfilerSwitch() { return GetProfile().enabled; }
void ProfilerData::SetEnableProfilerSwitch(bool on) { GetProfile().enabled = on; }
bool ProfilerData::IsProfiling() { return GetProfile().isOverlayShown; }
void ProfilerData::SetOverlayShown(bool shown) { GetProfile().isOverlayShown = shown; }

void ProfilerData::AddLuaFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta) {
    GetProfile().scripts.Add(name, ta);
}
void ProfilerData::AddCSVFile(const std::string& name, const engine::Ptr<engine::TextAsset>& ta) {
    GetProfile().tables.Add(name, ta);
}
bool ProfilerData::IsLua(const std::string& name) {
    return GetProfile().scripts.names.contains(engine::LowerCase(name));
}
bool ProfilerData::IsCSV(const std::string& name) {
    return GetProfile().tables.names.contains(engine::LowerCase(name));
}
ProfilerData::Result ProfilerData::GetLuaSrcResMem() { return GetProfile().scripts.Sum(); }
ProfilerData::Result ProfilerData::GetCSVResMem() { return GetProfile().tables.Sum(); }

ProfilerData::Result ProfilerData::GetMemByType(const engine::TypeInfo& type, const Check& check) {
    if (!type.Is(engine::TypeOf<engine::Asset>())) throw engine::TypeMismatch(type.Name() + " is no kind of asset");
    Result result;
    for (const auto& asset : engine::Shared<engine::Assets>().Loaded(type)) {
        if (check && !check(asset)) continue;
        ++result.count;
        result.MB += Megabytes(engine::OwnMemorySizeOf(*asset));
    }
    return result;
}

ProfilerData::Result ProfilerData::MeasureLoadedScripts() {
    std::set<std::string> counted;
    return GetMemByType(engine::TypeOf<engine::TextAsset>(), [&](const engine::Ptr<engine::Asset>& asset) {
        const std::string name = engine::LowerCase(asset->Name());
        return (IsLua(name) || name.find(".lua") != name.npos) && counted.insert(name).second;
    });
}

ProfilerData::Result ProfilerData::GetGameObjectMem() {
    Result result;
    for (const engine::SceneObject* object : engine::Runtime::Current().Objects()) {
        if (!object->ActiveInHierarchy()) continue;
        ++result.count;
        if (!object->Name().empty()) result.MB += Megabytes(engine::OwnMemorySizeOf(*object));
    }
    return result;
}

float ProfilerData::GetTotalMem() { return Megabytes(engine::Memory::Now().reserved); }
float ProfilerData::GetUnusedMem() { return Megabytes(engine::Memory::Now().unused); }
float ProfilerData::GetMonoHeapMem() { return Megabytes(engine::Memory::Now().heap); }
float ProfilerData::GetMonoUsedMem() { return Megabytes(engine::Memory::Now().heapUsed); }
float ProfilerData::GetLuaRuntimeMem() {
    engine::ScriptEnvironment* scripts = CoreEntry::gLuaMgr()->GetLuaEnv();
    return scripts ? static_cast<float>(scripts->MemoryKilobytes()) / K_ : 0;
}

}  // namespace QEND
