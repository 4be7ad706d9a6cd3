// Textures, atlases, shaders, materials and meshes from content files, and what their readers complain about.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/codec/Base64.h"
#include "engine/math/Near.h"
#include "engine/render/Atlas.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ContentFiles.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Tests put the texts of more files into files, read one of them and take the problems. Taking
// them empties the list, so each check sees just what was reported since the last one.
class RenderFiles : public testing::Test {
protected:
    RenderFiles() {
        // 2 by 2 pixels.
        auto png = DecodeBase64(
            "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAYAAABytg0kAAAAFElEQVR42mP4z8DwHwyBdMN/IAAAR00JeHmo6E4AAAAASUVORK5CYII=");
        files["Two.png"].assign(png.begin(), png.end());
    }
    Runtime runtime;
    ContentFiles files;
};

TEST_F(RenderFiles, AtlasProvidesItsSprites) {
    files["Common.atlas"] = R"({"texture": "Two.png", "sprites": {
        "Back": [0, 0, 2, 1], "Arrow.png": [1, 1, 1, 1, 0, 1],
        "Wide": [1, 0, 2, 1],
        "Odd": [1, 2]}})";
    auto atlas = files.Read<Atlas>("Common.atlas");
    ASSERT_TRUE(atlas);
    // Wide starts at 1 and is 2 wide, so it would end at 3 in a texture of width 2. A bad sprite
    // is reported and left out, and the others are still made.
    EXPECT_THAT(
        files.TakeProblems(),
        ElementsAre("Common.atlas: line 3: Wide lies outside the texture",
                    "Common.atlas: line 4: Odd must be [x, y, width, height], or have the x and y of a pivot, too"));
    ASSERT_EQ(atlas->Sprites().size(), 2u);
    // The file counts y from the top, the sprite from the bottom: height 2 - y 0 - height 1 = 1.
    EXPECT_EQ(atlas->Sprites()[0]->Area(), (Rect{0, 1, 2, 1}));
    EXPECT_EQ(atlas->Sprites()[1]->Pivot(), (Vec2{0, 1}));

    // This loader answers every path with the atlas, so only the name after the colon decides
    // which sprite comes back.
    AssetSource source{.path = "x", .bytes = {}, .loadByPath = [&](std::string_view) { return atlas; }};
    EXPECT_EQ(source.LoadOrReport<Sprite>("Common.atlas:Back"), atlas->Sprites()[0]);
    EXPECT_EQ(source.LoadOrReport<Sprite>("Common.atlas:Front"), nullptr);
    std::string problem;
    source.onProblem = [&](std::string_view text) { problem = text; };
    EXPECT_EQ(source.LoadOrReport<Sprite>("Common.atlas"), nullptr);
    EXPECT_EQ(problem, "x: Common.atlas is a whole atlas; name a picture of it, such as Common.atlas:Back");
}

TEST_F(RenderFiles, MaterialReadsShaderAndValues) {
    files["Water.shader"] = R"({"name": "World/Water", "program": "lit", "blend": "Alpha", "queue": 3000,
        "properties": {"_Color": "#FF0000", "_Speed": 0.5, "_MainTex": "texture"}})";
    files["Sea.material"] = R"({"shader": "Water.shader", "queue": 3100, "keywords": ["DEEP"], "values": {
        "_Color": [0, 0.5, 1, 1], "_MainTex": {"texture": "Two.png", "scale": [4, 2], "offset": [0.5, 0]},
        "_Foam": 1}})";
    auto sea = files.Read<Material>("Sea.material");
    ASSERT_TRUE(sea);
    // A value that the shader doesn't declare is reported and skipped; the rest of the material is
    // kept.
    EXPECT_THAT(files.TakeProblems(), ElementsAre("Sea.material: line 3: Water.shader has no property _Foam"));
    EXPECT_EQ(sea->ShaderName(), "World/Water");
    // Reading the material also makes its shader known, under the name written inside the shader
    // file and not under its path.
    EXPECT_EQ(Shader::Find("World/Water"), sea->GetShader());
    EXPECT_EQ(sea->GetShader()->blend, Shader::Blend::Alpha);
    EXPECT_EQ(sea->MainColor(), (Color{0, 0.5f, 1, 1}));
    // The material doesn't set _Speed, so the shader's default shows through. The queue below is
    // the other case: the material's 3100 wins over the shader's 3000.
    EXPECT_EQ(sea->GetFloat("_Speed"), 0.5f);
    EXPECT_EQ(sea->MainTexture()->Width(), 2);
    EXPECT_EQ(sea->TextureScale("_MainTex"), (Vec2{4, 2}));
    EXPECT_TRUE(sea->HasKeyword("DEEP"));
    EXPECT_EQ(sea->Queue(), 3100);

    files["Lost.material"] = R"({"shader": "None", "values": {"_MainTex": "Gone.png"}})";
    // A missing shader or texture is reported but still leaves a material, unlike the broken
    // meshes below, which are refused as a whole.
    EXPECT_TRUE(files.Read<Material>("Lost.material"));
    EXPECT_THAT(files.TakeProblems(), ElementsAre("Lost.material: line 1: there is no shader None",
                                                  "Lost.material: line 1: there is no Gone.png"));
}

TEST_F(RenderFiles, MeshCombinesShapesAndVertices) {
    files["Body.mesh"] = R"({
        "bones": {"Hip": [0, 1, 0], "Head": {"position": [0, 2, 0], "rotation": [0, 90, 0]}},
        "parts": [
            [{"shape": "Box", "position": [0, 1, 0], "scale": 0.5, "bone": "Hip"},
             {"shape": "Box", "position": [0, 2, 0], "color": "#00FF00", "bone": "Head"}],
            [{"positions": [0, 0, 0, 0, 0, 1, 1, 0, 0], "triangles": [0, 1, 2],
              "weights": [[0, 1], [0, 1, 1, 3], [1, 1]]}]]})";
    auto mesh = files.Read<Mesh>("Body.mesh");
    EXPECT_THAT(files.TakeProblems(), IsEmpty());
    ASSERT_TRUE(mesh);
    ASSERT_EQ(mesh->parts.size(), 2u);
    // A box has 6 sides of 2 triangles, so 36 indices, and the first part holds two boxes: the
    // second part starts at 72.
    EXPECT_EQ(mesh->parts[1].first, 72u);
    // Indices in the file count from the first corner of their own piece. The two boxes before it
    // have 24 corners each, so corner 2 becomes 48 + 2 = 50.
    EXPECT_EQ(mesh->triangles[74], 50u);
    EXPECT_EQ(mesh->colors[24], (Color{0, 1, 0, 1}));
    EXPECT_EQ(mesh->influences[24].bones[0], 1);
    // Weights are written as pairs of bone and weight and are scaled to a sum of 1. Here bone 0
    // has 1 and bone 1 has 3, which gives 1/4 and 3/4.
    EXPECT_EQ(mesh->influences[49].weights, (std::array<float, 4>{0.25f, 0.75f, 0, 0}));
    EXPECT_THAT(mesh->normals[48], Near({0, 1, 0})) << "worked out when missing";
    // The point lies 1 along x from the head. The head's 90 degrees about y turn z into x, so seen
    // from the head that is 1 along z.
    EXPECT_THAT(TransformPoint(mesh->bones[1].fromMesh, {1, 2, 0}), Near({0, 0, 1}));
    // The upper box reaches y = 2 + 0.5, and the loose triangle reaches 1 along x and z.
    EXPECT_THAT(mesh->GetBounds().MaxCorner(), Near({1, 2.5f, 1}));
    EXPECT_FALSE(mesh->coarser) << "nothing is round";
}

TEST_F(RenderFiles, RoundMeshesHaveCoarserVersions) {
    files["Ball.mesh"] = R"({"bones": {"Hip": [0, 0, 0]}, "parts": [
        [{"shape": "Box"}], [{"shape": "Sphere", "position": [0, 1, 0], "scale": 0.4, "bone": "Hip"}]]})";
    auto ball = files.Read<Mesh>("Ball.mesh");
    ASSERT_TRUE(ball->coarser);
    Mesh& coarser = *ball->coarser;
    EXPECT_EQ(coarser.parts.size(), 2u);
    // The box names no bone, yet its corners need entries too, because influences are matched to
    // positions by index.
    EXPECT_EQ(coarser.influences.size(), coarser.positions.size());
    EXPECT_LT(coarser.parts[1].count, ball->parts[1].count / 2);
    ASSERT_TRUE(coarser.coarser);
    EXPECT_LT(coarser.coarser->parts[1].count, coarser.parts[1].count);
    // The sides of the ball are close enough to its true surface.
    for (const Mesh* mesh : {ball.Get(), &coarser, coarser.coarser.Get()}) {
        // The ball is the last part, so its triangles run to the end of the list. With scale 0.4
        // its radius is 0.2. A flat side lies deepest below the true surface around the middle of
        // its edges, so each edge's midpoint is measured from the centre (0, 1, 0).
        for (size_t i = mesh->parts[1].first; i < mesh->triangles.size(); i += 3) {
            auto corner = [&](size_t k) { return mesh->positions[mesh->triangles[i + k]] - Vec3{0, 1, 0}; };
            for (size_t k = 0; k < 3; ++k)
                EXPECT_GT(Length(corner(k) + corner((k + 1) % 3)) / 2, 0.2f - 2 * mesh->shapeTolerance);
        }
    }
}

TEST_F(RenderFiles, BrokenMeshesReportTheirProblem) {
    // An unfinished text with three valid corners; the cases that use it add one faulty field and
    // close the brackets.
    const char* corners = R"({"parts": [[{"positions": [0, 0, 0, 0, 0, 1, 1, 0, 0], )";
    std::pair<std::string, const char*> cases[] = {
        {R"({"parts": [[{"shape": "Box", "bone": "Tail"}]]})", "line 1: there is no bone Tail"},
        {R"({"parts": [[{"shape": "Blob"}]]})", "Shape can't be \"Blob\"; it can be "},
        {corners + std::string(R"("triangles": [0, 1, 3]}]]})"), "there is no corner 3"},
        {corners + std::string(R"("triangles": [0, 1]}]]})"), "needs 3 corners for each triangle, but has 2"},
        {corners + std::string(R"("normals": [0, 1], "triangles": []}]]})"),
         "\"normals\" needs 3 numbers for each corner, but has 2"},
        {corners + std::string(R"("triangles": [], "weights": [[0, 1], [0, 1], [0, 1]]}]]})"), "there is no bone 0"},
        {R"({"parts": [[{"positions": [0, 0], "triangles": []}]]})",
         "\"positions\" needs 3 numbers for each corner, but has 2"},
    };
    for (const auto& [text, problem] : cases) {
        files["Bad.mesh"] = text;
        EXPECT_FALSE(files.Read("Bad.mesh")) << text;
        // Exactly one problem is expected for each case, so a reader that carried on and
        // complained about what follows would fail here.
        EXPECT_THAT(files.TakeProblems(), ElementsAre(HasSubstr(problem))) << text;
    }
}

TEST_F(RenderFiles, TemplateCreatesShapeRenderer) {
    files["Red.material"] = R"({"shader": "Diffuse", "values": {"_Color": "#FF0000"}})";
    files["Crate.template"] = R"({"components": [
        {"class": "MeshRenderer", "shape": "Box", "materials": ["Red.material"], "sortingOrder": 2}]})";
    SceneObject* crate = runtime.Copy(files.Read<Template>("Crate.template")->Root());
    auto* renderer = crate->GetComponent<MeshRenderer>();
    EXPECT_THAT(files.TakeProblems(), IsEmpty());
    EXPECT_EQ(renderer->GetMesh(), Mesh::OfShape(Mesh::Shape::Box));
    EXPECT_EQ(renderer->SharedMaterial()->MainColor(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(renderer->sortingOrder, 2);
}

}  // namespace
}  // namespace engine
