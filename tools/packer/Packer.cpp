#include "packer/Packer.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

#include "engine/assets/AssetPath.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleNames.h"
#include "engine/assets/Manifest.h"
#include "engine/assets/TextAsset.h"
#include "engine/base/Find.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Scene.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "engine/text/PackedJson.h"
#include "engine/text/Text.h"
#include "packer/ContentChecks.h"
#include "packer/SourceAssets.h"
#include "packer/WalkGrid.h"

namespace packer {
namespace {

using engine::BundleFile;
using engine::Json;

constexpr const char* recordFile = "packed.json";
// Packages that the program doesn't come with: lists of paths, by the names of the packages.
constexpr const char* packagesFile = "Packages.json";
// Files below this folder are copied as they are.
constexpr std::string_view plainFolder = "Files/";
// The game asks for shaders by the name of their bundle, not by a path.
constexpr std::string_view shaderFolder = "Shaders/";
// All materials of this folder share a bundle.
constexpr std::string_view materialFolder = "UI/Materials/";

// Returns the output into which a file goes, as a path below the target folder.
std::string OutputOf(const std::string& path) {
    if (path.starts_with(plainFolder)) return path.substr(plainFolder.size());
    if (path.starts_with(engine::Assets::ResourcesFolder)) return std::string(engine::Assets::ResourcesFile);
    std::string bundle = engine::BundleNameOf(path.starts_with(shaderFolder)     ? "shaders"
                                              : path.starts_with(materialFolder) ? "ui/materials"
                                                                                 : path.substr(0, path.rfind('.')));
    return std::string(engine::ManifestThatLists(bundle)) + "/" + bundle;
}

// Returns the scene with `mesh` in each place that has ground to walk on but no mesh yet.
Json AddMeshReferences(const Json& json, const std::string& mesh) {
    if (json.Is(Json::Kind::Array)) {
        Json result = Json::Array();
        for (const Json& item : json.Items()) result.Add(AddMeshReferences(item, mesh));
        return result;
    }
    if (!json.Is(Json::Kind::Object)) return json;
    Json result = Json::Object();
    for (const auto& [name, value] : json.Members()) result.Set(name, AddMeshReferences(value, mesh));
    if (const Json* type = json.Find("class"); type && *type == Json("NavigationGround") && !json.Has("mesh"))
        result.Set("mesh", mesh);
    return result;
}

// Files of JSON that are assets of their own kind. Files that code and scripts read as text stay text.
constexpr std::string_view jsonAssetExtensions[] = {".template", ".scene",    ".mesh",   ".clip",
                                                    ".animator", ".material", ".shader", ".gradient",
                                                    ".curve",    ".atlas",    ".screen", ".font"};

// Returns a file in the form in which the game uses it. JPEG files stay what they are: photos are many times larger as
// pixels.
std::string ToPackedForm(const std::string& path, std::string_view bytes) {
    const std::string extension = engine::LowerCase(engine::Extension(path));
    if (engine::Contains(jsonAssetExtensions, extension)) return engine::PackJson(Json::ParseContentFile(bytes));
    if (extension != ".png") return std::string(bytes);
    std::string pixels = engine::PackImageOrEmpty(bytes);
    if (pixels.empty()) throw std::runtime_error(path + ": the picture is damaged");
    return pixels;
}

class ContentPacker {
public:
    ContentPacker(std::string source, std::string target)
        : source_(std::move(source)),
          target_(std::move(target)),
          lastRecord_(PackRecord::Load(target_ + "/" + recordFile)),
          assets_(source_, newRecord_.files, result_) {
        newRecord_.programTime = std::filesystem::last_write_time("/proc/self/exe").time_since_epoch().count();
        newRecord_.files = FindFiles(source_);
        const bool hasPackages = newRecord_.files.erase(packagesFile) > 0;
        std::erase_if(newRecord_.files, [this](const auto& file) {
            const std::string& path = file.first;
            return !path.starts_with(plainFolder) && !path.ends_with(TableList::Extension) &&
                   assets_.HintIfUnknownKind(path);
        });
        for (const auto& [path, file] : newRecord_.files) {
            if (!path.ends_with(TableList::Extension)) outputs_[OutputOf(path)].push_back(path);
        }
        for (const auto& [output, paths] : outputs_) outputPaths_[output] = output;
        if (hasPackages) SeparatePackages();
    }

    PackResult Run() {
        result_.fileCount = newRecord_.files.size();
        FindChanges();
        auto isGround = [this](const std::string& grid, engine::Vec2 at) {
            const std::string& cells = WalkGridCells(grid);
            return cells.empty() || IsWalkable(cells, at);  // what can't be read has been told
        };
        ContentChecks checks(source_, newRecord_.files, isGround, result_.errors, newRecord_.hints);
        for (const std::string& path : changedFiles_) {
            if (path.starts_with(plainFolder) || path.ends_with(TableList::Extension)) continue;
            auto asset = assets_.Load(path);
            if (auto scene = asset.As<engine::Scene>()) {
                for (const auto& root : scene->Roots()) checks.CheckLoadedObjects(path, *root);
            } else if (auto object = asset.As<engine::Template>(); object && !object->isIncomplete) {
                checks.CheckLoadedObjects(path, *object->Root());
            }
        }
        if (HasChanges())
            checks.Run();
        else
            newRecord_.hints = lastRecord_.hints;
        result_.hints.insert(result_.hints.end(), newRecord_.hints.begin(), newRecord_.hints.end());
        result_.readCount = assets_.CountReadFiles();
        CheckBundles();
        if (result_.errors.empty()) result_.writtenCount = Write();
        return result_;
    }

private:
    void AddPackageError(const std::string& problem) { result_.errors.push_back(packagesFile + (": " + problem)); }
    void SeparatePackages() {
        try {
            const Json packages = Json::ParseContentFile(engine::files::ReadText(source_ + "/" + packagesFile));
            std::map<int32_t, std::string> names;
            for (const auto& [package, parts] : packages.Members()) {
                const int32_t number = LeadingPackageNumber(package);
                if (number <= 0 || names.try_emplace(number, package).first->second != package)
                    AddPackageError("\"" + package +
                                    "\" must begin with a number that no other package has, such as \"3-winter\"");
                for (const Json& part : parts.Items()) MoveToPackage(package, part.Text());
            }
        } catch (const std::exception& failure) {
            AddPackageError(failure.what());
        }
    }
    // Returns the beginning that the paths of all files of a bundle share: their folder, or "Effect/Glow." for files of
    // one name.
    static std::string CommonPathPrefix(const std::vector<std::string>& paths) {
        std::string begin = paths.front();
        for (const std::string& path : paths) begin.erase(std::ranges::mismatch(begin, path).in1, begin.end());
        return begin.substr(0, begin.find_last_of("/.") + 1);
    }
    // Puts the bundles of all that lies at a path into a package.
    void MoveToPackage(const std::string& package, const std::string& part) {
        auto isInPart = [&](const std::string& path) { return path.starts_with(part); };
        bool hasMatch = false;
        for (const auto& [output, paths] : outputs_) {
            if (std::ranges::none_of(paths, isInPart)) continue;
            hasMatch = true;
            if (output == engine::Assets::ResourcesFile)
                AddPackageError("what lies in Resources/ can't be in a package");
            else if (!std::ranges::all_of(paths, isInPart))
                AddPackageError(engine::Format("{0} is packed together with others; write {1} to name all of them",
                                               part, CommonPathPrefix(paths)));
            outputPaths_[output] = std::string(PackagesFolder) + "/" + package + "/" + output;
        }
        if (!hasMatch) AddPackageError("there is no " + part);
    }
    std::string TargetFileOf(const std::string& output) const { return target_ + "/" + outputPaths_.at(output); }
    // Returns whether a file of the target is there, and nobody has touched it since the record was written, which
    // comes last.
    bool IsAsWritten(const std::string& file) const {
        std::error_code error;
        auto written = std::filesystem::last_write_time(file, error);
        return !error && written <= std::filesystem::last_write_time(target_ + "/" + recordFile, error) && !error;
    }

    bool HasChanges() const { return !changedFiles_.empty() || lastRecord_.files.size() != newRecord_.files.size(); }
    // Finds the files that differ from last time, those that refer to such ones, and all that share a bundle with them.
    void FindChanges() {
        bool isOtherProgram = lastRecord_.programTime != newRecord_.programTime;
        std::set<std::string> deletedFiles;
        for (const auto& [path, file] : lastRecord_.files) {
            if (!newRecord_.files.contains(path)) deletedFiles.insert(path);
        }
        for (auto& [path, file] : newRecord_.files) {
            const FileRecord* known = engine::Find(lastRecord_.files, path);
            if (isOtherProgram || !known || !file.HasSameSizeAndTime(*known))
                changedFiles_.insert(path);
            else
                file = *known;
        }
        auto differs = [&](const std::string& path) {
            return changedFiles_.contains(path) || deletedFiles.contains(path);
        };
        for (size_t count = ~size_t{0}; count != changedFiles_.size();) {
            count = changedFiles_.size();
            for (const auto& [path, file] : newRecord_.files) {
                if (std::ranges::any_of(file.dependencies, differs)) changedFiles_.insert(path);
            }
        }
        std::set<std::string> outputsOfDeletedFiles;
        for (const std::string& path : deletedFiles) outputsOfDeletedFiles.insert(OutputOf(path));
        for (const auto& [output, paths] : outputs_) {
            // Plain files such as settings may be edited in the target folder, so it is enough that they are there.
            const std::string file = TargetFileOf(output);
            bool isThere = paths.front().starts_with(plainFolder) ? engine::files::IsFile(file) : IsAsWritten(file);
            bool isStale = outputsOfDeletedFiles.contains(output) || !isThere || std::ranges::any_of(paths, differs);
            if (!isStale) continue;
            staleOutputs_.insert(output);
            // Scenes are made again for their navigation mesh, and walk grids out of scenes.
            for (const std::string& path : paths) {
                if (path.ends_with(".scene") || path.ends_with(walkGridExtension)) changedFiles_.insert(path);
            }
        }
    }

    void CheckBundles() {
        std::set<std::string> outputNames;
        for (const auto& [output, paths] : outputs_) {
            if (!outputNames.insert(engine::LowerCase(output)).second)
                result_.errors.push_back(
                    engine::Format("two files would be packed as {0}, since capitals don't count; rename one in {1}",
                                   output, plainFolder));
            std::map<std::pair<std::string, std::string>, std::string> names;
            for (const std::string& path : paths) {
                const FileRecord& file = newRecord_.files.at(path);
                if (path.starts_with(plainFolder) || file.kind.empty()) continue;
                std::string name = engine::LowerCase(
                    output == engine::Assets::ResourcesFile ? path.substr(0, path.rfind('.')) : engine::Stem(path));
                auto [other, added] = names.try_emplace({name, file.kind}, path);
                if (!added)
                    result_.errors.push_back(path + ": this has the same name as " + other->second +
                                             "; rename one of them");
                if (!path.starts_with(engine::Assets::ResourcesFolder)) continue;
                for (const std::string& use : file.dependencies) {
                    if (!use.starts_with(engine::Assets::ResourcesFolder))
                        result_.errors.push_back(path + ": this uses " + use +
                                                 ", but what lies in Resources/ can use only files in there");
                }
            }
        }
    }

    size_t Write() {
        for (const auto& [output, path] : outputPaths_) newRecord_.outputs.push_back(path);
        auto removed = lastRecord_.outputs;
        std::erase_if(removed, [&](const std::string& path) { return engine::Contains(newRecord_.outputs, path); });
        const bool isListed = std::ranges::all_of(engine::Manifests, [this](std::string_view manifest) {
            return IsAsWritten(engine::Format("{0}/{1}/{1}", target_, manifest));
        });
        if (staleOutputs_.empty() && removed.empty() && isListed) {
            if (HasChanges()) newRecord_.Save(target_ + "/" + recordFile);
            return 0;
        }
        // If the packing is broken off from here on, the next one makes everything anew, but knows what may lie here.
        PackRecord unfinishedRecord;
        unfinishedRecord.outputs = removed;
        unfinishedRecord.outputs.insert(unfinishedRecord.outputs.end(), newRecord_.outputs.begin(),
                                        newRecord_.outputs.end());
        unfinishedRecord.Save(target_ + "/" + recordFile);
        for (const std::string& path : removed) engine::files::Delete(target_ + "/" + path);
        for (const std::string& output : staleOutputs_) {
            std::string file = TargetFileOf(output);
            engine::files::CreateFolder(file.substr(0, file.rfind('/')));
            const auto& paths = outputs_[output];
            if (paths.front().starts_with(plainFolder))
                engine::files::Copy(source_ + "/" + paths.front(), file);
            else
                WriteBundle(file, paths);
        }
        for (std::string_view manifest : engine::Manifests) WriteManifest(std::string(manifest));
        // The bundles are flushed to the disk before the record is written. Otherwise it could name bundles that a
        // power cut has lost.
        engine::files::SyncWholeDisk(target_);
        newRecord_.Save(target_ + "/" + recordFile);
        return staleOutputs_.size();
    }

    void WriteBundle(const std::string& file, const std::vector<std::string>& paths) {
        std::vector<BundleFile::Content> contents;
        size_t main = 0;
        for (const std::string& path : paths) {
            if (engine::EqualIgnoringCase(engine::Stem(path), engine::Stem(file))) main = contents.size();
            if (path.ends_with(walkGridExtension)) {
                contents.push_back(ReadWalkGrid(path));
                continue;
            }
            const FileRecord& record = newRecord_.files.at(path);
            auto bytes = engine::files::ReadBytes(source_ + "/" + path);
            BundleFile::Content content{{.path = path, .kind = record.kind, .dependencies = record.dependencies},
                                        ToPackedForm(path, engine::CharsOf(bytes))};
            auto mesh = path.ends_with(".scene") ? AddNavigationMesh(content) : std::nullopt;
            contents.push_back(std::move(content));
            if (mesh) contents.push_back(std::move(*mesh));
        }
        BundleFile::Write(file, contents, main);
    }

    // Adds the navigation mesh of a scene, so that it is worked out here and not each time that the scene is entered.
    // Returns nothing when the scene needs none.
    std::optional<BundleFile::Content> AddNavigationMesh(BundleFile::Content& scene) {
        std::string path = scene.entry.path.substr(0, scene.entry.path.rfind('.')) + ".navmesh";
        Json json = Json::ParseContentFile(scene.bytes), changed = AddMeshReferences(json, path);
        if (changed == json) return std::nullopt;
        auto mesh = FindOrBuildMesh(*assets_.Load(scene.entry.path).As<engine::Scene>());
        if (!mesh) return std::nullopt;
        scene.bytes = engine::PackJson(changed);
        scene.entry.dependencies.push_back(path);
        return BundleFile::Content{{.path = path, .kind = mesh->RuntimeType()->Name()}, mesh->ToBytes()};
    }

    // Returns a walk grid as the game reads it, without the scene that it was made from.
    BundleFile::Content ReadWalkGrid(const std::string& path) {
        auto grid = assets_.Load(path).As<engine::TextAsset>();
        std::string name = path.substr(0, path.size() - walkGridExtension.size()) + ".bytes";
        return {{.path = name, .kind = grid->RuntimeType()->Name()}, std::string(grid->Bytes())};
    }

    // Returns the cells of a walk grid. A grid that has not changed is taken from the packed content.
    const std::string& WalkGridCells(const std::string& path) {
        auto [cached, isNew] = cells_.try_emplace(path);
        if (!isNew) return cached->second;
        const std::string output = OutputOf(path);
        try {
            if (!changedFiles_.contains(path)) return cached->second = PackedWalkGridCells(TargetFileOf(output), path);
        } catch (const std::exception&) {
            staleOutputs_.insert(output);  // it is damaged
        }
        if (assets_.Load(path)) cached->second = ReadWalkGrid(path).bytes;
        return cached->second;
    }
    static std::string PackedWalkGridCells(const std::string& file, const std::string& path) {
        const BundleFile bundle(file);
        for (const auto& entry : bundle.Entries()) {
            if (engine::Stem(entry.path) == engine::Stem(path) && entry.path.ends_with(".bytes"))
                return bundle.Read(entry);
        }
        return {};
    }

    void WriteManifest(const std::string& name) {
        engine::Manifest::Bundles bundles;
        std::string folder = name + "/";
        for (const auto& [output, paths] : outputs_) {
            if (!output.starts_with(folder)) continue;
            auto& needs = bundles[output.substr(folder.size())];
            for (const std::string& path : paths) {
                if (path.ends_with(walkGridExtension)) continue;
                for (const std::string& use : newRecord_.files.at(path).dependencies) {
                    std::string other = OutputOf(use);
                    if (other == output || other == engine::Assets::ResourcesFile) continue;
                    other.erase(0, other.find('/') + 1);
                    if (!engine::Contains(needs, other)) needs.push_back(other);
                }
            }
        }
        std::string asset(engine::Manifest::AssetName);
        engine::files::CreateFolder(target_ + "/" + name);
        BundleFile::Write(target_ + "/" + folder + name,
                          {{{.path = asset + ".manifest", .kind = engine::TypeOf<engine::Manifest>().Name()},
                            engine::Manifest(std::move(bundles)).ToText()}});
    }

    std::string source_, target_;
    PackRecord lastRecord_, newRecord_;
    PackResult result_;
    SourceAssets assets_;
    std::map<std::string, std::vector<std::string>> outputs_;  // with the files that each is made of
    std::map<std::string, std::string> outputPaths_;           // the path of each output, below the target folder
    std::map<std::string, std::string> cells_;                 // of walk grids
    std::set<std::string> changedFiles_;                       // files to look at
    std::set<std::string> staleOutputs_;                       // outputs to write
};

}  // namespace

int32_t LeadingPackageNumber(std::string_view name) {
    return engine::ParseOr<int32_t>(name.substr(0, name.find('-')), 0);
}

void PrintProblems(const PackResult& result) {
    for (const std::string& hint : result.hints) std::fprintf(stderr, "hint: %s\n", hint.c_str());
    for (const std::string& error : result.errors) std::fprintf(stderr, "error: %s\n", error.c_str());
}

PackResult Pack(const std::string& source, const std::string& target,
                const std::function<void(engine::TypeList&)>& addTypes) {
    engine::Runtime runtime;
    if (addTypes) addTypes(runtime.Types());
    engine::Shared<engine::AssetReaders>().Add(std::string(walkGridExtension), &MakeWalkGrid);
    try {
        if (!engine::files::IsFolder(source)) throw engine::FileError("there is no folder " + source);
        engine::files::CreateFolder(target);
        return ContentPacker(source, target).Run();
    } catch (const std::exception& failure) {
        return {.errors = {failure.what()}};
    }
}

}  // namespace packer
