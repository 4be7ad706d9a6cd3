/*
 * Checks where a material's values come from: its own settings first, then the defaults of its
 * shader. The first test follows one material through setting, copying and losing its shader, and
 * shows that a copy keeps its own values while it shares the texture. The second covers the list
 * of keywords.
 */
#include "engine/render/Material.h"

#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace engine {
namespace {

TEST(Materials, PropertiesDefaultToShaderAndCopySeparately) {
    Runtime runtime;
    EXPECT_EQ(Shader::Find("no such shader"), nullptr);
    // The shader is found by a shorter name than the one it reports.
    auto material = New<Material>(Shader::Find("Transparent/Diffuse"));
    EXPECT_EQ(material->ShaderName(), "Legacy Shaders/Transparent/Diffuse");
    EXPECT_EQ(material->MainColor(), (Color{1, 1, 1, 1})) << "the shader's default";
    EXPECT_EQ(material->Queue(), 3000);
    EXPECT_FALSE(material->HasProperty("_Odd"));
    uint32_t version = material->Version();
    // A value the shader does not know is stored and can be read back, but HasProperty goes by the
    // shader alone.
    material->SetFloat("_Odd", 0.5f);
    EXPECT_EQ(material->GetFloat("_Odd"), 0.5f);
    EXPECT_FALSE(material->HasProperty("_Odd"));
    EXPECT_GT(material->Version(), version);

    material->SetTextureOffset("_MainTex", {0.5f, 0});
    auto texture = New<Texture>(1, 1);
    material->SetMainTexture(texture);
    material->SetQueue(10);
    auto copy = material->Copy();
    copy->SetMainColor({1, 0, 0, 1});
    // -1 drops the copied 10 and lets the shader's 3000 apply again.
    copy->SetQueue(-1);
    EXPECT_EQ(copy->MainTexture(), texture);
    EXPECT_EQ(copy->TextureOffset("_MainTex"), (Vec2{0.5f, 0}));
    EXPECT_EQ(copy->Queue(), 3000);
    EXPECT_EQ(material->MainColor(), (Color{1, 1, 1, 1}));
    EXPECT_EQ(material->Queue(), 10);

    material->SetShader(nullptr);
    EXPECT_EQ(material->ShaderName(), "");
    EXPECT_FALSE(material->HasProperty("_Color"));
}

TEST(Materials, KeywordsAreListedOnceUntilRemoved) {
    Material material;
    material.SetKeyword("MASK_ON", true);
    material.SetKeyword("MASK_ON", true);
    material.SetKeyword("OTHER", true);
    material.SetKeyword("OTHER", false);
    EXPECT_EQ(material.Keywords(), std::vector<std::string>{"MASK_ON"});
}

}  // namespace
}  // namespace engine
