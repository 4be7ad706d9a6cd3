// A shader with the values of its properties: colours, numbers, textures by name ("_Color", "_MainTex"). All who use a
// material share it, so a change shows on all of them.
#pragma once

#include <string_view>
#include <variant>
#include <vector>

#include "engine/math/Matrix4.h"
#include "engine/render/Shader.h"

namespace engine {

class Material : public Asset {
public:
    static void Describe(Type<Material>& type);
    static void AddReaders(AssetReaders& readers);

    struct Value {
        std::string name;
        std::variant<Vec4, Matrix4, Ptr<Texture>> value;  // numbers and colours are vectors
        Vec2 offset, scale{1, 1};                         // of a texture
    };

    Material() = default;
    explicit Material(Ptr<Shader> shader) : shader_(std::move(shader)) {}
    // Returns a new material with the same shader, values and keywords.
    Ptr<Material> Copy() const;

    const Ptr<Shader>& GetShader() const { return shader_; }
    void SetShader(Ptr<Shader> shader);
    // The name that the shader reports; empty without a shader.
    std::string ShaderName() const { return shader_ ? shader_->ReportedName() : std::string(); }

    // Whether the shader has this property. Others can be set, too, but change nothing on the screen.
    bool HasProperty(std::string_view name) const { return shader_ && shader_->FindProperty(name); }

    // A value that was never set is the shader's default, or zero.
    Color GetColor(std::string_view name) const;
    void SetColor(std::string_view name, const Color& color);
    float GetFloat(std::string_view name) const { return GetVector(name).x; }
    void SetFloat(std::string_view name, float value) { SetVector(name, {value, 0, 0, 0}); }
    Vec4 GetVector(std::string_view name) const;
    void SetVector(std::string_view name, const Vec4& value);
    void SetMatrix(std::string_view name, const Matrix4& value);
    Ptr<Texture> GetTexture(std::string_view name) const;
    void SetTexture(std::string_view name, Ptr<Texture> texture);
    Vec2 TextureOffset(std::string_view name) const;
    void SetTextureOffset(std::string_view name, Vec2 offset);
    Vec2 TextureScale(std::string_view name) const;
    void SetTextureScale(std::string_view name, Vec2 scale);

    // The property "_Color".
    Color MainColor() const { return GetColor("_Color"); }
    void SetMainColor(const Color& color) { SetColor("_Color", color); }
    // The property "_MainTex".
    Ptr<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Ptr<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }

    const std::vector<std::string>& Keywords() const { return keywords_; }
    void SetKeywords(std::vector<std::string> keywords);
    bool HasKeyword(std::string_view keyword) const;
    void SetKeyword(std::string_view keyword, bool on);

    // Materials with a lower queue are drawn first. Set it to -1 to use the shader's own queue.
    int32_t Queue() const { return queue_ >= 0 ? queue_ : shader_ ? shader_->queue : 2000; }
    int32_t OwnQueue() const { return queue_; }
    void SetQueue(int32_t queue);

    // A mark for authoring tools: the material was made by code, and is not to be listed or saved.
    bool hidden = false;

    // For the window: returns the value that was set for a property, or null.
    const Value* Find(std::string_view name) const;
    // Grows with each change of the material.
    uint32_t Version() const { return version_; }

private:
    template <class T>
    const T* Get(std::string_view name) const;
    template <class T>
    void Set(std::string_view name, T value);
    Value& EditValue(std::string_view name);
    Value& EditTextureValue(std::string_view name);

    Ptr<Shader> shader_;
    std::vector<Value> values_;
    std::vector<std::string> keywords_;
    int32_t queue_ = -1;
    uint32_t version_ = 1;
};

}  // namespace engine
