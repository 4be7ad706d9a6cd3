// Reading packed content, compared with the files from which the packer has made it.
#include "Compare.h"
#include "engine/assets/AssetReader.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/render/ImageFile.h"
#include "engine/text/Encoding.h"
#include "engine/text/PackedJson.h"

namespace engine::bench {
namespace {

TEST(Content, PackedPicturesLoadFaster) {
    // The path is relative, so the test must run in the directory that contains sample.
    auto bytes = files::ReadBytes("sample/content/UI/Faces.png");
    const std::string png(CharsOf(bytes)), packed = PackImageOrEmpty(png);
    // Both sides call the same decoder, which has to tell the format from the bytes. The packed
    // picture is made from the PNG itself, so both hold the same image.
    auto read = [&] { benchmark::DoNotOptimize(DecodeImageOrEmpty(png)); };
    auto unpack = [&] { benchmark::DoNotOptimize(DecodeImageOrEmpty(packed)); };
    EXPECT_LE(MeasureRatio("packed pixels against a PNG file", read, unpack), 0.25);
}

TEST(Content, PackedTemplatesLoadFaster) {
    Json children = Json::Array();
    // 500 parts with one renderer each, every second one disabled, placed along x from 0 to 49.9.
    for (int i = 0; i < 500; ++i) {
        Json renderer = Json::Object({{"class", "MeshRenderer"}, {"enabled", i % 2 == 0}});
        children.Add(Json::Object({{"name", "Part " + std::to_string(i)},
                                   {"layer", "ground"},
                                   {"position", Json::Array({i * 0.1, 0, 2.5})},
                                   {"rotation", Json::Array({0, 90, 0})},
                                   {"components", Json::Array({renderer})}}));
    }
    const Json tree = Json::Object({{"children", children}});
    // One tree written in two ways, so that only the format differs.
    const std::string text = tree.Write(), packed = PackJson(tree);
    Runtime runtime;
    // Passes the same path for both formats, so the reader gets no hint from the name and the cost
    // of recognising the format is included.
    auto load = [](const std::string& bytes) {
        return Shared<AssetReaders>().Read({.path = "Thing.template", .bytes = bytes});
    };
    // Covers the whole loading, not only the parsing; the packed form must save at least 15
    // percent of it.
    EXPECT_LE(MeasureRatio(
                  "a packed template against its text", [&] { load(text); }, [&] { load(packed); }),
              0.85);
}

}  // namespace
}  // namespace engine::bench
