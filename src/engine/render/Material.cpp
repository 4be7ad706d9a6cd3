#include "engine/render/Material.h"

#include "engine/base/Find.h"

namespace engine {

void Material::Describe(Type<Material>& type) {
    type.Base<Asset>()
        .Constructor<Ptr<Shader>>()
        .Methods<&Material::Copy>()
        .Property("shader", &Material::GetShader, &Material::SetShader)
        .Property("shaderName", &Material::ShaderName)
        .Property("color", &Material::MainColor, &Material::SetMainColor)
        .Property("mainTexture", &Material::MainTexture, &Material::SetMainTexture)
        .Property("renderQueue", &Material::Queue, &Material::SetQueue)
        .Property("keywords", &Material::Keywords, &Material::SetKeywords)
        .States<&Material::hidden>()
        .Methods<&Material::HasProperty, &Material::GetColor, &Material::SetColor, &Material::GetFloat,
                 &Material::SetFloat, &Material::GetVector, &Material::SetVector, &Material::GetTexture,
                 &Material::SetTexture>()
        .Method("GetTextureOffset", &Material::TextureOffset)
        .Methods<&Material::SetTextureOffset>()
        .Method("GetTextureScale", &Material::TextureScale)
        .Methods<&Material::SetTextureScale, &Material::HasKeyword, &Material::SetKeyword>();
}

Ptr<Material> Material::Copy() const {
    auto copy = New<Material>(shader_);
    copy->SetName(Name());
    copy->values_ = values_;
    copy->keywords_ = keywords_;
    copy->queue_ = queue_;
    return copy;
}

void Material::SetShader(Ptr<Shader> shader) {
    shader_ = std::move(shader);
    ++version_;
}

const Material::Value* Material::Find(std::string_view name) const {
    return FindIf(values_, [&](const Value& value) { return value.name == name; });
}

Material::Value& Material::Slot(std::string_view name) {
    ++version_;
    if (const Value* found = Find(name)) return const_cast<Value&>(*found);
    return values_.emplace_back(Value{std::string(name), Vec4(), {}, {1, 1}});
}

Vec4 Material::GetVector(std::string_view name) const {
    if (const Value* found = Find(name)) {
        if (auto* vector = std::get_if<Vec4>(&found->value)) return *vector;
    }
    const Shader::Property* property = shader_ ? shader_->FindProperty(name) : nullptr;
    return property ? property->value : Vec4();
}

// What many write again in each frame is not new to the window.
void Material::SetVector(std::string_view name, const Vec4& value) {
    const Value* known = Find(name);
    const auto* before = known ? std::get_if<Vec4>(&known->value) : nullptr;
    if (!before || *before != value) Slot(name).value = value;
}

Color Material::GetColor(std::string_view name) const {
    Vec4 value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}

void Material::SetColor(std::string_view name, const Color& color) {
    SetVector(name, {color.r, color.g, color.b, color.a});
}

void Material::SetMatrix(std::string_view name, const Matrix4& value) {
    const Value* known = Find(name);
    const auto* before = known ? std::get_if<Matrix4>(&known->value) : nullptr;
    if (!before || *before != value) Slot(name).value = value;
}

Ptr<Texture> Material::GetTexture(std::string_view name) const {
    const Value* found = Find(name);
    auto* texture = found ? std::get_if<Ptr<Texture>>(&found->value) : nullptr;
    return texture ? *texture : nullptr;
}

void Material::SetTexture(std::string_view name, Ptr<Texture> texture) {
    const Value* known = Find(name);
    const auto* before = known ? std::get_if<Ptr<Texture>>(&known->value) : nullptr;
    if (!before || before->Get() != texture.Get()) Slot(name).value = std::move(texture);
}

Vec2 Material::TextureOffset(std::string_view name) const {
    const Value* found = Find(name);
    return found ? found->offset : Vec2();
}

// A texture's place can be set before the texture.
void Material::SetTextureOffset(std::string_view name, Vec2 offset) {
    Value& slot = Slot(name);
    if (!std::holds_alternative<Ptr<Texture>>(slot.value)) slot.value = Ptr<Texture>();
    slot.offset = offset;
}

Vec2 Material::TextureScale(std::string_view name) const {
    const Value* found = Find(name);
    return found ? found->scale : Vec2{1, 1};
}

void Material::SetTextureScale(std::string_view name, Vec2 scale) {
    Value& slot = Slot(name);
    if (!std::holds_alternative<Ptr<Texture>>(slot.value)) slot.value = Ptr<Texture>();
    slot.scale = scale;
}

void Material::SetKeywords(std::vector<std::string> keywords) {
    keywords_ = std::move(keywords);
    ++version_;
}

bool Material::HasKeyword(std::string_view keyword) const { return Contains(keywords_, keyword); }

void Material::SetKeyword(std::string_view keyword, bool on) {
    if (HasKeyword(keyword) == on) return;
    if (on)
        keywords_.emplace_back(keyword);
    else
        std::erase(keywords_, keyword);
    ++version_;
}

void Material::SetQueue(int32_t queue) {
    queue_ = queue;
    ++version_;
}

}  // namespace engine
