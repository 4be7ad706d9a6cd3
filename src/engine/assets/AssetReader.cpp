/*
 * Finds the reader for a file by its extension, runs it and names the result. While a reader
 * works, its AssetSource loads the other assets it refers to and passes problems on to the caller.
 */
#include "engine/assets/AssetReader.h"

#include "engine/assets/AssetPath.h"
#include "engine/base/Find.h"
#include "engine/render/Atlas.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "engine/types.h"

namespace engine {

Ptr<Asset> AssetSource::LoadOfKindOrReport(std::string_view assetPath, const TypeInfo& kind) const {
    // "UI/Atlas/Common.atlas:Coin" loads the atlas and then looks for the part "Coin". Without a
    // colon, `substr` gets npos and takes the whole path.
    size_t colon = assetPath.rfind(':');
    Ptr<Asset> found = loadByPath ? loadByPath(assetPath.substr(0, colon)) : nullptr;
    if (found && colon != std::string_view::npos) found = found->FindPart(assetPath.substr(colon + 1));
    if (!found) {
        Report("there is no " + std::string(assetPath));
    } else if (!found->RuntimeType()->Is(kind)) {
        // Naming the atlas instead of a picture in it gets a message of its own, with the first
        // picture as an example.
        const auto atlas = &kind == &TypeOf<Sprite>() ? found.As<Atlas>() : nullptr;
        if (atlas && !atlas->Sprites().empty())
            Report(Format("{0} is a whole atlas; name a picture of it, such as {0}:{1}", assetPath,
                          atlas->Sprites().front()->Name()));
        else
            Report(std::string(assetPath) + " is no " + std::string(kind.ShortName()));
        return nullptr;
    }
    return found;
}

void AssetSource::Report(std::string_view problem) const {
    if (onProblem)
        onProblem(path + ": " + positionInFile + (positionInFile.empty() ? "" : ": ") + std::string(problem));
}

AssetReaders::AssetReaders() { AddEngineAssetReaders(*this); }

// A second reader for the same extension replaces the first. Find lowers the case of the path
// only, so a key with capitals would never match.
void AssetReaders::Add(std::string extension, Reader reader, ReaderThread thread) {
    readers_[std::move(extension)] = {std::move(reader), thread};
}

const AssetReaders::Entry* AssetReaders::Find(std::string_view path) const {
    return engine::Find(readers_, LowerCase(Extension(path)));
}

Ptr<Asset> AssetReaders::Read(const AssetSource& source) const {
    const Entry* entry = Find(source.path);
    if (!entry) throw std::runtime_error("no kind of asset has this extension");
    return Read(entry->reader, source);
}

// The result is empty for an unknown extension too; the error for that comes from Read.
AssetReaders::Reader AssetReaders::FindWorkerReader(std::string_view path) const {
    const Entry* entry = Find(path);
    return entry && entry->thread == ReaderThread::AnyThread ? entry->reader : Reader();
}

Ptr<Asset> AssetReaders::Read(const Reader& reader, const AssetSource& source) {
    Ptr<Asset> asset = reader(source);
    if (!asset) throw std::runtime_error("the file holds nothing");
    if (asset->Name().empty()) asset->SetName(std::string(Stem(source.path)));
    return asset;
}

}  // namespace engine
