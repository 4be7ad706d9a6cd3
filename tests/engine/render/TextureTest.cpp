/*
 * Checks decoding, packing and editing of texture pixels, the texture coordinates of sprites, and
 * the lending of render textures. Two small pictures in Base64 serve as input: the PNG for exact
 * colors, the JPEG for approximate ones. Decode reports failure by returning false, while
 * DecodeOnDemand throws.
 */
#include "engine/render/Texture.h"

#include <gtest/gtest.h>

#include "engine/codec/Base64.h"
#include "engine/object/Runtime.h"
#include "engine/render/ImageFile.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/Sprite.h"

namespace engine {
namespace {

// Top row red, green; bottom row half transparent blue, white.
constexpr char png[] =
    "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAYAAABytg0kAAAAFElEQVR42mP4z8DwHwyBdMN/IAAAR00JeHmo6E4AAAAASUVORK5CYII=";
// 4 by 2 pixels of about (200, 100, 50).
constexpr char jpeg[] =
    "/9j/4AAQSkZJRgABAQAAAQABAAD/"
    "2wBDAAMCAgMCAgMDAwMEAwMEBQgFBQQEBQoHBwYIDAoMDAsKCwsNDhIQDQ4RDgsLEBYQERMUFRUVDA8XGBYUGBIU"
    "FRT/2wBDAQMEBAUEBQkFBQkUDQsNFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBQUFBT/"
    "wAARCAACAAQDAREA"
    "AhEBAxEB/8QAFAABAAAAAAAAAAAAAAAAAAAABP/EABQQAQAAAAAAAAAAAAAAAAAAAAD/xAAVAQEBAAAAAAAAAAAAAAAAAAAHCP/"
    "EABQRAQAAAAAAAAAA"
    "AAAAAAAAAAD/2gAMAwEAAhEDEQA/ACA9SD//2Q==";

TEST(Textures, FailedDecodeKeepsOldPicture) {
    Texture texture(8, 8);
    uint32_t version = texture.Version();
    ASSERT_TRUE(texture.Decode(DecodeBase64(png)));
    EXPECT_EQ(texture.Width(), 2);
    // Pixels start with the bottom row, so the blue and white of the picture's lower row come
    // before red and green.
    EXPECT_EQ(texture.Pixels(),
              (std::vector<Pixel>{{0, 0, 255, 128}, {255, 255, 255, 255}, {255, 0, 0, 255}, {0, 255, 0, 255}}));
    EXPECT_NE(texture.Version(), version);

    auto truncated = DecodeBase64(png);
    // In a PNG the signature and header take 33 bytes, so 50 keep the size readable and cut off
    // the pixels. A decoder that resized the texture before it had them would lose the old
    // picture.
    truncated.resize(50);
    EXPECT_FALSE(texture.Decode(truncated));
    EXPECT_FALSE(texture.Decode({}));
    EXPECT_EQ(texture.Pixels().size(), 4u);

    ASSERT_TRUE(texture.Decode(DecodeBase64(jpeg)));
    EXPECT_EQ(texture.Width(), 4);
    EXPECT_NEAR(texture.Pixels()[7].r, 200, 3);
}

TEST(Textures, DeferredDecodeRestoresDroppedPixels) {
    auto bytes = DecodeBase64(png);
    Texture texture;
    texture.DecodeOnDemand(std::string(bytes.begin(), bytes.end()));
    EXPECT_EQ(texture.Height(), 2);
    EXPECT_EQ(texture.Pixels()[2], (Pixel{255, 0, 0, 255}));
    // Dropping is invisible to callers: the next access decodes the kept file again. After a Write
    // this no longer works, so those pixels have to stay.
    texture.DropCachedPixels();
    EXPECT_EQ(texture.Pixels()[2], (Pixel{255, 0, 0, 255}));
    Pixel written{1, 2, 3, 4};
    texture.Write(0, 0, 1, 1, {&written, 1});
    texture.DropCachedPixels();
    EXPECT_EQ(texture.Pixels()[0], written) << "what code wrote cannot be read from the file again";
    EXPECT_THROW(texture.DecodeOnDemand("no picture"), std::runtime_error);
}

TEST(Textures, PackedImageKeepsPixelsUnlessDamaged) {
    auto bytes = DecodeBase64(png);
    std::string file(bytes.begin(), bytes.end()), packed = PackImageOrEmpty(file);
    EXPECT_EQ(DecodeImageOrEmpty(packed), DecodeImageOrEmpty(file));
    // Packing what is already packed changes nothing, so callers may pack without checking first.
    EXPECT_EQ(PackImageOrEmpty(packed), packed);
    Texture texture;
    texture.DecodeOnDemand(packed);
    EXPECT_EQ(texture.Width(), 2);
    EXPECT_EQ(texture.Pixels()[2], (Pixel{255, 0, 0, 255}));

    for (size_t length = 0; length < packed.size(); ++length)
        EXPECT_TRUE(DecodeImageOrEmpty(packed.substr(0, length)).empty()) << length;
    for (size_t side : {8, 12}) {  // width and height
        std::string larger = packed, vast = packed;
        // A raised width or height no longer agrees with the pixels that follow. The second
        // variant changes the fourth byte of the number instead, and DecodeOnDemand has to refuse
        // it right away.
        larger[side] = 3;
        EXPECT_TRUE(DecodeImageOrEmpty(larger).empty());
        vast[side + 3] = '\x7f';
        EXPECT_THROW(texture.DecodeOnDemand(vast), std::runtime_error);
    }
    EXPECT_TRUE(PackImageOrEmpty(file.substr(0, 50)).empty());
}

TEST(Textures, RectanglesAreCutAtTheEdges) {
    Texture texture(3, 2);
    std::vector<Pixel> red(16, Pixel{255, 0, 0, 255});
    // The rectangle covers x 2 to 5 and y -1 to 0, of which only pixel (2, 0) is inside. Reading
    // from x = 1 therefore gives an empty pixel, the red one, and an empty one for the place
    // outside.
    texture.Write(2, -1, 4, 2, red);
    EXPECT_EQ(texture.Read(1, 0, 3, 1), (std::vector<Pixel>{{}, red[0], {}}));
    for (auto [x, y] : {std::pair{-5, -5}, {-5, 0}, {0, -5}, {9, 0}, {0, 9}})
        EXPECT_EQ(texture.Read(x, y, 2, 2), std::vector<Pixel>(4)) << x << " " << y;
    EXPECT_EQ(texture.Read(2, 1, 1, 1), std::vector<Pixel>(1));
    // 5 by 5 needs 25 pixels, but red has 16. Too many are fine, as the 4 by 2 above shows.
    EXPECT_THROW(texture.Write(0, 0, 5, 5, red), std::invalid_argument);
}

TEST(Textures, SpriteAreaBecomesTextureCoordinates) {
    auto texture = New<Texture>(200, 100);
    EXPECT_EQ(Sprite(texture).SizeInPixels(), (Vec2{200, 100}));
    Sprite part(texture, {50, 25, 100, 50});
    EXPECT_EQ(part.UvArea(), (Rect{0.25f, 0.25f, 0.5f, 0.5f}));
}

TEST(RenderTextures, ReturnedTextureIsReusedForSameFormat) {
    Runtime runtime;
    auto first = RenderTexture::Borrow(64, 32, 16);
    EXPECT_FALSE(RenderTexture::Borrow(64, 32, 16) == first);
    first->SetFilter(Texture::Filter::Point);
    RenderTexture::GiveBack(first);
    // Giving back twice has to count once. Otherwise the texture would be lent a second time at
    // the end, while its borrower still has it.
    RenderTexture::GiveBack(first);
    EXPECT_FALSE(RenderTexture::Borrow(64, 32, 0) == first);
    EXPECT_EQ(RenderTexture::Borrow(64, 32, 16), first);
    EXPECT_EQ(first->GetFilter(), Texture::Filter::Linear) << "like a new one";
    EXPECT_FALSE(RenderTexture::Borrow(64, 32, 16) == first);
}

}  // namespace
}  // namespace engine
