// Reads shaders and materials from content files. docs/models.md shows them.
#include "engine/assets/FieldReader.h"
#include "engine/render/Material.h"
#include "engine/text/Format.h"

namespace engine {
namespace {

Vec4 ReadNumbers(const Json& json) {
    Vec4 result;
    float* members[] = {&result.x, &result.y, &result.z, &result.w};
    const auto& items = json.Items();
    // This has to come before the loop: `members` has four entries, and a fifth number would be
    // written beyond them.
    if (items.size() > 4)
        throw TypeMismatch(Format("line {0}: this has {1} numbers, but can have 4 at most", json.Line(), items.size()));
    // A shorter list sets the first members and leaves the others as Vec4 makes them: [1, 2] sets
    // x and y.
    for (size_t i = 0; i < items.size(); ++i) *members[i] = float(items[i].Number());
    return result;
}

// Reads a number, a list of up to four, or a colour as "#FF8000".
Vec4 ReadVector(FieldReader& reader, const Json& json) {
    if (json.Is(Json::Kind::Array)) return ReadNumbers(json);
    // A single number goes into x, where number properties are kept: 0.5 becomes {0.5, 0, 0, 0}.
    if (!json.Is(Json::Kind::Text)) return {float(json.Number()), 0, 0, 0};
    auto color = FromValue<Color>(reader.ReadValue(json, ValueTypeOf<Color>()));
    return {color.r, color.g, color.b, color.a};
}

Ptr<Asset> ReadShader(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    FieldReader reader(source);
    auto shader = New<Shader>();
    shader->SetName(json.At("name").Text());
    reader.ReadFields(json, *shader, {"name", "properties"});
    if (const Json* properties = json.Find("properties")) {
        for (const auto& [name, value] : properties->Members()) {
            using Kind = Shader::Property::Kind;
            // The word "texture" has to be recognised before ReadVector sees the value, which
            // would read any text as a colour.
            bool texture = value.Is(Json::Kind::Text) && value.Text() == "texture";
            bool number = value.Is(Json::Kind::Int) || value.Is(Json::Kind::Number);
            // The form of the value decides the kind, and the value becomes the default: 0.5 makes
            // a Number, "#FF8000" or a list a Vector, "texture" a white Texture.
            shader->properties.push_back({name,
                                          texture  ? Kind::Texture
                                          : number ? Kind::Number
                                                   : Kind::Vector,
                                          texture ? Vec4{1, 1, 1, 1} : ReadVector(reader, value)});
        }
    }
    // Registered last, so a file that throws while it is read leaves no half-filled shader to be
    // found by name.
    Shader::Register(shader);
    return shader;
}

Ptr<Asset> ReadMaterial(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    FieldReader reader(source);
    const std::string& name = json.At("shader").Text();
    // A name that ends in ".shader" is a file to load; another, such as "Unlit", has to be
    // registered already.
    auto shader = name.ends_with(".shader") ? source.LoadOrReport<Shader>(name) : Shader::Find(name);
    if (!shader) reader.Report(json.At("shader"), "there is no shader " + name);
    auto material = New<Material>(shader);
    if (const Json* queue = json.Find("queue")) material->SetQueue(static_cast<int32_t>(queue->Int()));
    if (const Json* keywords = json.Find("keywords")) {
        for (const Json& keyword : keywords->Items()) material->SetKeyword(keyword.Text(), true);
    }
    const Json* values = json.Find("values");
    if (!values) return material;
    for (const auto& [property, value] : values->Members()) {
        // Without a shader there is nothing to check against, so the values are taken as they are.
        // An unknown property is reported, and its value is still set if the reader goes on.
        if (shader && !shader->FindProperty(property)) reader.Report(value, name + " has no property " + property);
        bool isObject = value.Is(Json::Kind::Object);
        // A value is either the content itself or an object around it, such as {"texture":
        // "a.png", "scale": [2, 2]}; there the missing offset becomes (0, 0).
        const Json& content = isObject ? value.At("texture") : value;
        // Text that starts with '#' is a colour and goes to ReadVector; other text names a texture
        // file.
        if (content.Is(Json::Kind::Text) && !content.Text().starts_with('#')) {
            source.positionInFile = "line " + std::to_string(content.Line());
            material->SetTexture(property, source.LoadOrReport<Texture>(content.Text()));
        } else {
            material->SetVector(property, ReadVector(reader, content));
        }
        auto readPair = [&](const char* member, Vec2 fallback) {
            const Json* found = isObject ? value.Find(member) : nullptr;
            Vec4 numbers = found ? ReadNumbers(*found) : Vec4{fallback.x, fallback.y, 0, 0};
            return Vec2{numbers.x, numbers.y};
        };
        // A plain value leaves the material's offset and scale for this property untouched.
        if (isObject) {
            material->SetTextureOffset(property, readPair("offset", {0, 0}));
            material->SetTextureScale(property, readPair("scale", {1, 1}));
        }
    }
    return material;
}

}  // namespace

void Shader::AddReaders(AssetReaders& readers) { readers.Add(".shader", &ReadShader); }
void Material::AddReaders(AssetReaders& readers) { readers.Add(".material", &ReadMaterial); }

}  // namespace engine
