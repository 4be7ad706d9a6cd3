/*
 * Packs the files of a folder into single compressed bundles, together with a manifest of what
 * bundles need and a list with their digests and sizes. The packer first sorts out files that
 * can't be assets, then loads the others, which gives their bundle names and fills in the kinds
 * and dependencies of their records. Then the rows are checked, and writing starts only when no
 * error has been collected. Writing relies on this order, as it looks up what loading has left
 * behind.
 */
#include "packer/ServerBundles.h"

#include <algorithm>
#include <map>

#include "engine/assets/Assets.h"
#include "engine/assets/Manifest.h"
#include "engine/codec/Compression.h"
#include "engine/codec/Md5.h"
#include "engine/io/Files.h"
#include "engine/io/TempFolder.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Scene.h"
#include "engine/text/Format.h"
#include "engine/text/Json.h"
#include "engine/text/Text.h"
#include "packer/SourceAssets.h"
#include "res/AssetBundleLoadManager.h"
#include "res/BundleCommon.h"
#include "update/XMLTool.h"

namespace packer {
namespace {

using Bundle::BundleCommon;
using engine::BundleFile;
using engine::Json;

constexpr const char* groupsFile = "Groups.json";

// Returns the name of a bundle's row, which is the name of an XML element, too.
std::string RowName(const std::string& bundle) {
    std::string name = bundle;
    for (char& letter : name) {
        auto byte = static_cast<unsigned char>(letter);
        // A slash becomes '-' and other ASCII signs except the point become '_', so "a/b c" gives
        // "a-b_c". Bytes from 0x80 stay, which keeps letters of UTF-8 whole. Different names can
        // end up alike: "b c" and "b_c" both give "b_c".
        if (byte < 0x80 && !std::isalnum(byte) && letter != '.') letter = letter == '/' ? '-' : '_';
    }
    return name;
}

class ServerBundlePacker {
public:
    ServerBundlePacker(std::string source, std::string target)
        : source_(std::move(source)),
          target_(std::move(target)),
          files_(FindFiles(source_)),
          assets_(source_, files_, result_) {
        if (files_.erase(groupsFile)) ReadGroups();
        std::erase_if(files_, [this](const auto& file) { return assets_.HintIfUnknownKind(file.first); });
    }

    PackResult Run() {
        for (const auto& [path, file] : files_) {
            // A failed load has left its error in result_ already. The loop goes on, so that one
            // run tells the mistakes of all files.
            auto asset = assets_.Load(path);
            if (!asset) continue;
            names_[path] = Bundle::AssetBundleLoadManager::MakeBundleName(
                path.substr(0, path.rfind('.')), *asset->RuntimeType(),
                asset->RuntimeType()->Is(engine::TypeOf<engine::Scene>()));
        }
        std::map<std::string, std::string> rows;  // with their files
        for (const auto& [path, name] : names_) {
            const auto row = MakeRow(path, name);
            const auto [known, isNew] = rows.try_emplace(row->ABName, path);
            if (!isNew)
                result_.errors.push_back(
                    engine::Format("{0}: this would be packed as {1}, as {2} is; rename one of them", path, row->ABName,
                                   known->second));
            if (!Bundle::XMLTool::IsValidRow(*row))
                result_.errors.push_back(engine::Format("{0}: its group in {3} is {1}, but can be 0 to {2}", path,
                                                        row->Build, Bundle::XMLTool::GroupLimit - 1, groupsFile));
        }
        result_.fileCount = files_.size();
        result_.readCount = assets_.CountReadFiles();
        // names_ lacks the files that failed, and Write looks names up with at(), which would
        // throw for them.
        if (result_.errors.empty()) result_.writtenCount = Write();
        return result_;
    }

private:
    void ReadGroups() try {
        const Json groups = Json::ParseContentFile(engine::files::ReadText(source_ + "/" + groupsFile));
        for (const auto& [part, group] : groups.Members())
            groups_.emplace_back(part, static_cast<int32_t>(group.Int()));
    } catch (const std::exception& failure) {
        throw std::runtime_error(groupsFile + (": " + std::string(failure.what())));
    }
    int32_t GroupOf(const std::string& path) const {
        // The first entry that begins the path wins. It is compared as text, not by folders: "Sea"
        // holds for "Season/Winter.png", too.
        for (const auto& [part, group] : groups_) {
            if (path.starts_with(part)) return group;
        }
        return 0;
    }

    // Leaves digest and size open, as they are known once the bundle is made: Run checks rows
    // without them, and Write makes the rows anew. The name "a/b" gives the ABName "a-b" and the
    // RelativePath "/a/b".
    engine::Ptr<Bundle::AssetBundleConfig> MakeRow(const std::string& path, const std::string& name) const {
        auto row = engine::New<Bundle::AssetBundleConfig>();
        row->ABName = RowName(name);
        row->RelativePath = '/' + name;
        row->Build = GroupOf(path);
        return row;
    }

    size_t Write() {
        engine::Manifest::Bundles bundles;
        Bundle::ABConfigs rows;
        for (const auto& [path, name] : names_) {
            const FileRecord& record = files_.at(path);
            for (const std::string& use : record.dependencies) bundles[name].push_back(names_.at(use));
            // Makes an empty entry for a bundle that needs nothing, so that the manifest knows it,
            // too.
            bundles[name];
            const std::vector<uint8_t> content = engine::files::ReadBytes(source_ + "/" + path);
            const std::string bytes =
                MakeBundle(path, record.kind, record.dependencies, {content.begin(), content.end()});
            auto& row = rows.emplace_back(MakeRow(path, name));
            // Digest and size are those of the bundle before compression, not of the file in the
            // target folder.
            row->MD5Value = engine::Md5::Of(bytes).UpperHex();
            row->FileSize = static_cast<int64_t>(bytes.size());
            WriteCompressed(name, bytes);
        }
        const std::string manifest(engine::Manifest::AssetName);
        WriteCompressed(BundleCommon::AssetBundleManifest,
                        MakeBundle(manifest + ".manifest", engine::TypeOf<engine::Manifest>().Name(), {},
                                   engine::Manifest(std::move(bundles)).ToText()));
        // The list is written last, after the bundles that it names. It goes through a temporary
        // file, which is read back to be compressed.
        const std::string list = tempFolder_ / "list";
        Bundle::XMLTool::CreateXMLRoot(list);
        if (!Bundle::XMLTool::SaveABConfig(list, rows)) throw std::runtime_error("cannot write " + list);
        WriteCompressed(BundleCommon::MainVersionFile, engine::files::ReadText(list));
        return rows.size();
    }

    std::string MakeBundle(const std::string& path, const std::string& kind, const std::vector<std::string>& uses,
                           std::string bytes) const {
        // The same temporary file serves for one bundle after the other, so its content has to be
        // read back before the next call.
        BundleFile::Write(tempFolder_ / "bundle",
                          {{{.path = path, .kind = kind, .dependencies = uses}, std::move(bytes)}});
        return engine::files::ReadText(tempFolder_ / "bundle");
    }

    void WriteCompressed(const std::string& name, const std::string& bytes) const {
        const std::string file = target_ + "/" + name + std::string(BundleCommon::CompressedSuffix);
        engine::files::CreateFolder(file.substr(0, file.rfind('/')));
        engine::files::WriteAtomically(
            file, engine::Compress(engine::CompressionFormat::Lzma,
                                   {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
    }

    // The order of these members matters: files_ is found by source_, and assets_ keeps references
    // to files_ and result_, so those have to be built before it.
    const std::string source_, target_;
    std::map<std::string, FileRecord> files_;
    PackResult result_;
    SourceAssets assets_;
    std::vector<std::pair<std::string, int32_t>> groups_;  // by the beginnings of their files' paths
    std::map<std::string, std::string> names_;             // names of the bundles, by their files
    engine::TempFolder tempFolder_;
};

}  // namespace

PackResult PackForWebServer(const std::string& source, const std::string& target,
                            const std::function<void(engine::TypeList&)>& addTypes) {
    engine::Runtime runtime;
    if (addTypes) addTypes(runtime.Types());
    try {
        if (!engine::files::IsFolder(source)) throw engine::FileError("there is no folder " + source);
        return ServerBundlePacker(source, target).Run();
    } catch (const std::exception& failure) {
        // What stops the packing as a whole, such as a missing folder or unreadable groups,
        // becomes the one error of the result.
        return {.errors = {failure.what()}};
    }
}

}  // namespace packer
