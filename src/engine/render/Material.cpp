/*
 * Keeps the values of a material in one list, searched by name, and falls back to the shader where
 * a vector was never set. Writes to that list pass through EditValue, which raises version_; the
 * setters for shader, keywords and queue raise it themselves. Whoever keeps something worked out
 * from a material can compare versions to see that it is out of date.
 */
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
        .ScriptOnlyFields<&Material::hidden>()
        .Methods<&Material::HasProperty, &Material::GetColor, &Material::SetColor, &Material::GetFloat,
                 &Material::SetFloat, &Material::GetVector, &Material::SetVector, &Material::GetTexture,
                 &Material::SetTexture>()
        .Method("GetTextureOffset", &Material::TextureOffset)
        .Methods<&Material::SetTextureOffset>()
        .Method("GetTextureScale", &Material::TextureScale)
        .Methods<&Material::SetTextureScale, &Material::HasKeyword, &Material::SetKeyword>();
}

// The copy has its own list of values, but its textures are the same objects as here. `hidden` is
// not taken over, and the version starts anew.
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

const Material::Value* Material::Find(std::string_view name) const { return engine::Find(values_, name, &Value::name); }

template <class T>
const T* Material::Get(std::string_view name) const {
    // Null means either that the name was never set or that it holds another type, so a name that
    // holds a texture reads as unset in GetVector.
    const Value* found = Find(name);
    return found ? std::get_if<T>(&found->value) : nullptr;
}

// Sets a value. If it has this value already, that is no change: effects write values in each frame, and the window has
// to work out a changed material anew.
template <class T>
void Material::Set(std::string_view name, T value) {
    const T* before = Get<T>(name);
    // Setting 1 twice raises the version once. A value of another type is replaced, as `before` is
    // null then. Only `value` is assigned, so the offset and scale of a texture outlast a change
    // of the texture.
    if (!before || *before != value) EditValue(name).value = std::move(value);
}

// Counts as a change even if the caller writes nothing new, so Set compares first. Use the
// reference at once: the next new name may make the list grow and move its entries.
Material::Value& Material::EditValue(std::string_view name) {
    ++version_;
    if (Value* found = engine::Find(values_, name, &Value::name)) return *found;
    return values_.emplace_back(Value{std::string(name), Vec4(), {}, {1, 1}});
}

// Returns the entry of a texture, whose offset and scale can be set before the texture itself.
Material::Value& Material::EditTextureValue(std::string_view name) {
    Value& slot = EditValue(name);
    // An entry that is new or holds a vector or matrix becomes an empty texture; one that holds a
    // texture keeps it.
    if (!std::holds_alternative<Ptr<Texture>>(slot.value)) slot.value = Ptr<Texture>();
    return slot;
}

Vec4 Material::GetVector(std::string_view name) const {
    if (const auto* vector = Get<Vec4>(name)) return *vector;
    // Reached if no vector is set under this name. The shader's default comes next, then zero if
    // there is no shader or it lacks the property.
    const Shader::Property* property = shader_ ? shader_->FindProperty(name) : nullptr;
    return property ? property->value : Vec4();
}

void Material::SetVector(std::string_view name, const Vec4& value) { Set(name, value); }

Color Material::GetColor(std::string_view name) const {
    Vec4 value = GetVector(name);
    return {value.x, value.y, value.z, value.w};
}

void Material::SetColor(std::string_view name, const Color& color) {
    SetVector(name, {color.r, color.g, color.b, color.a});
}

void Material::SetMatrix(std::string_view name, const Matrix4& value) { Set(name, value); }

Ptr<Texture> Material::GetTexture(std::string_view name) const {
    // Unlike GetVector, this does not ask the shader: a texture that was never set is null.
    const auto* texture = Get<Ptr<Texture>>(name);
    return texture ? *texture : nullptr;
}

void Material::SetTexture(std::string_view name, Ptr<Texture> texture) { Set(name, std::move(texture)); }

Vec2 Material::TextureOffset(std::string_view name) const {
    const Value* found = Find(name);
    return found ? found->offset : Vec2();
}

// Raises the version on each call, even with the same offset; SetTextureScale does so too.
void Material::SetTextureOffset(std::string_view name, Vec2 offset) { EditTextureValue(name).offset = offset; }

Vec2 Material::TextureScale(std::string_view name) const {
    const Value* found = Find(name);
    return found ? found->scale : Vec2{1, 1};
}

void Material::SetTextureScale(std::string_view name, Vec2 scale) { EditTextureValue(name).scale = scale; }

void Material::SetKeywords(std::vector<std::string> keywords) {
    keywords_ = std::move(keywords);
    ++version_;
}

bool Material::HasKeyword(std::string_view keyword) const { return Contains(keywords_, keyword); }

void Material::SetKeyword(std::string_view keyword, bool on) {
    // Without a change the version stays. This also keeps a keyword from being added twice; a list
    // given to SetKeywords may hold duplicates, and switching off removes them all.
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
