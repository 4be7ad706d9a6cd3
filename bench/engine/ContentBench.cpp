// What the packer makes of content files, against the files themselves.
#include "Compare.h"
#include "engine/io/Files.h"
#include "engine/render/ImageFile.h"
#include "engine/text/Encoding.h"

namespace engine::bench {
namespace {

TEST(Content, ASheetOfFaces) {
    auto bytes = files::ReadBytes("sample/content/UI/Faces.png");
    const std::string png(CharsOf(bytes)), packed = PackImage(png);
    auto read = [&] { benchmark::DoNotOptimize(DecodeImage(png)); };
    auto unpack = [&] { benchmark::DoNotOptimize(DecodeImage(packed)); };
    EXPECT_LE(Ratio("packed pixels against a PNG file", read, unpack), 0.25);
}

}  // namespace
}  // namespace engine::bench
