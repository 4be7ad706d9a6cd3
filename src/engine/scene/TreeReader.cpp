/*
 * Builds detached object trees from JSON and wraps them in a `Template` or a `Scene`.
 * `CreateObjectTree` makes or copies an object, and `ReadObject` fills it and calls back for
 * children and for changes to copied objects. Component fields wait in `pendingFields_` until the
 * whole tree stands, since a path in them may name an object further down in the file. Until the
 * finished asset takes the roots over, the reader owns them and destroys them if an exception ends
 * the reading.
 */
#include "engine/scene/TreeReader.h"

#include "engine/assets/AssetPath.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace engine {
namespace {

// Turns an unknown class name into a TypeMismatch, so that callers can rely on the reference.
const TypeInfo& ComponentClass(const std::string& name) {
    const TypeInfo* type = Runtime::Current().Types().Find(name);
    if (!type) throw TypeMismatch("there is no class " + name);
    return *type;
}

// "Canvas/Frame/Ok", for messages.
std::string PathOf(const SceneObject& object) {
    return (object.Parent() ? PathOf(*object.Parent()) + "/" : std::string()) + object.Name();
}

}  // namespace

void TreeReader::AddReaders(AssetReaders& readers) {
    readers.Add(".template", &TreeReader::ReadTemplate);
    readers.Add(".scene", &TreeReader::ReadScene);
}

Ptr<Asset> TreeReader::ReadTemplate(const AssetSource& source) {
    // Must outlive `ReadPendingFields`, as the pending entries point into this tree.
    Json json = Json::ParseContentFile(source.bytes);
    TreeReader reader(source);
    reader.CreateObjectTree(json, Stem(source.path), nullptr);
    reader.ReadPendingFields();
    auto asset = New<Template>(*reader.roots_.front());
    asset->isIncomplete = reader.isIncomplete_;
    // The asset owns the tree now; a root left in the list would be destroyed with the reader.
    reader.roots_.clear();
    return asset;
}

Ptr<Asset> TreeReader::ReadScene(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    TreeReader reader(source);
    reader.isScene_ = true;
    for (const auto& [name, value] : json.Members()) {
        // An unknown field is reported, and the rest of the scene is still read.
        if (name != "objects") reader.fields_.Report(value, "a scene has no field " + name);
    }
    for (const Json& object : json.At("objects").Items()) reader.CreateObjectTree(object, "object", nullptr);
    reader.ReadPendingFields();
    return New<Scene>(std::exchange(reader.roots_, {}));
}

TreeReader::~TreeReader() {
    for (SceneObject* root : roots_) Runtime::Current().DestroyNow(root);
}

SceneObject& TreeReader::CreateObjectTree(const Json& json, std::string_view defaultName, Transform* parent) {
    Runtime& runtime = Runtime::Current();
    SceneObject* object = nullptr;
    if (const Json* path = json.Find("template")) {
        source_.positionInFile = "line " + std::to_string(path->Line());
        const auto source = source_.LoadOrReport<Template>(path->Text());
        if (source) {
            // The file gets its own copy, so changes made to it below leave the loaded template as
            // it is.
            object = runtime.CopyDetached(source->Root());
            // The copy is named like the template's root unless the file gives a name;
            // `defaultName` is only for new objects.
            object->SetName(source->Root()->Name());
        }
        // A template that was found but lacks one of its own counts too, since a path in this file
        // may lead into that gap.
        if (!source || source->isIncomplete) isIncomplete_ = true;
    }
    bool isNew = !object;
    if (isNew) {
        // The kind of transform is settled when the object is made, so "rect" has to be looked for
        // before anything else is read.
        const TypeInfo& transform = json.Has("rect") ? ComponentClass("RectTransform") : TypeOf<Transform>();
        object = runtime.CreateDetached(std::string(defaultName), transform);
    }
    // Attached before it is read, so that messages show its full path and the destructor reaches
    // it if reading throws. Objects with a parent stay out of `roots_`, as they go with their
    // tree.
    if (parent)
        object->GetTransform().SetParent(parent, false);
    else
        roots_.push_back(object);
    ReadObject(json, *object, isNew);
    return *object;
}

void TreeReader::ReadObject(const Json& json, SceneObject& object, bool isNew) {
    object.SetName(json.Text("name", object.Name()));
    fields_.describeOwner = [&object] { return PathOf(object); };
    for (const auto& [name, value] : json.Members()) {
        if (name == "tag") {
            object.SetTag(value.Text());
        } else if (name == "layer") {
            bool named = value.Is(Json::Kind::Text);
            int32_t layer = named ? LayerNumber(value.Text()) : static_cast<int32_t>(value.Int());
            // Names and numbers share this check: 31 is the last layer that is accepted, and 32 is
            // reported.
            if (layer >= 0 && layer < 32)
                object.SetLayer(layer);
            else
                fields_.Report(value, "there is no layer " + value.Write());
        } else if (name == "active") {
            object.SetActive(value.Bool());
        } else if (name == "components") {
            AddOrUpdateComponents(value, object, isNew);
        } else if (name != "name" && name != "template" && name != "children" && name != "changes" && name != "rect" &&
                   name != "position" && name != "rotation" && name != "scale") {
            fields_.Report(value, "an object has no field " + name);
        }
    }
    ReadTransform(json, object.GetTransform());

    const Json* changes = json.Find("changes");
    if (changes && isNew) {
        // A missing template has been reported already.
        if (!json.Has("template"))
            fields_.Report(*changes, "\"changes\" needs a \"template\" whose objects it changes");
    } else if (changes) {
        for (const auto& [path, change] : changes->Members()) {
            Transform* below = object.GetTransform().FindChild(path);
            // The object came with the template, so `isNew` is false and its listed components are
            // matched with those it has. A change may hold "changes" and "children" of its own.
            if (below)
                ReadObject(change, below->Owner(), false);
            else if (!isIncomplete_)
                fields_.Report(change, "the template has no object " + path);
        }
    }
    if (const Json* children = json.Find("children")) {
        // Added after "changes" was applied, so that the paths there cannot hit one of these new
        // children instead of an object of the template.
        for (const Json& child : children->Items()) CreateObjectTree(child, "object", &object.GetTransform());
    }
}

void TreeReader::ReadTransform(const Json& json, Transform& transform) {
    // Where a template is missing, a plain object stands for what may be a rectangle.
    const bool isStandIn = isIncomplete_ && &transform.GetType() == &TypeOf<Transform>();
    if (const Json* rect = json.Find("rect"); rect && !isStandIn)
        fields_.ReadFields(*rect, transform.GetType(), static_cast<Object*>(&transform));
    // The type to read follows from the current value, so one lambda serves position, rotation and
    // scale.
    auto read = [&](const char* name, auto currentValue) {
        const Json* value = json.Find(name);
        if (!value) return currentValue;
        return FromValue<decltype(currentValue)>(
            fields_.ReadValue(*value, ValueTypeOf<decltype(currentValue)>(), ToValue(currentValue)));
    };
    if (json.Has("position")) transform.SetLocalPosition(read("position", transform.LocalPosition()));
    if (json.Has("rotation")) transform.SetLocalRotation(read("rotation", transform.LocalRotation()));
    if (const Json* scale = json.Find("scale")) {
        bool isUniform = !scale->Is(Json::Kind::Array);
        // A single number counts for all three axes: 2 gives {2, 2, 2}. An array is read axis by
        // axis.
        float size = isUniform ? static_cast<float>(scale->Number()) : 1;
        transform.SetLocalScale(isUniform ? Vec3{size, size, size} : read("scale", transform.LocalScale()));
    }
}

void TreeReader::AddOrUpdateComponents(const Json& list, SceneObject& object, bool isNew) {
    // Components that an entry of this list already stands for. If the template has two of a class
    // and the list names that class three times, the first entry changes the first, the second
    // changes the second, and the third adds a new one. On a new object each entry adds a
    // component.
    std::vector<Component*> listedComponents;
    for (const Json& json : list.Items()) {
        try {
            const TypeInfo& type = ComponentClass(json.At("class").Text());
            Component* component = nullptr;
            // A component that the template already has is changed. If it has several of the same class, the entries of
            // the list stand for them in order.
            for (Component* existing : object.Components()) {
                if (isNew || &existing->GetType() != &type || std::ranges::count(listedComponents, existing)) continue;
                component = existing;
                break;
            }
            if (!component) component = object.AddComponent(type);
            listedComponents.push_back(component);
            component->SetEnabled(json.Bool("enabled", component->Enabled()));
            // Only noted here, since the fields may refer to objects that do not exist yet.
            pendingFields_.push_back({&json, component});
        } catch (const TypeMismatch& failure) {
            // An entry with an unknown class is reported and left out; the entries after it are
            // still read.
            fields_.Report(json, failure.what());
        }
    }
}

void TreeReader::ReadPendingFields() {
    for (const PendingFields& pending : pendingFields_) {
        Component& component = *pending.component;
        fields_.describeOwner = [&component] {
            return PathOf(component.Owner()) + " " + std::string(component.GetType().ShortName());
        };
        // Set anew for each component, because "." and "./" in a path start at the object that
        // owns it.
        fields_.findObject = [&](std::string_view path, const TypeInfo& type) {
            return RequireReference(path, type, component.Owner());
        };
        // "class" and "enabled" were used when the component was added, so they are no fields to
        // set.
        fields_.ReadFields(*pending.fields, component, {"class", "enabled"});
    }
}

Ref<Object> TreeReader::RequireReference(std::string_view path, const TypeInfo& type, SceneObject& dotObject) const {
    // "Frame/Ok:Button" splits into "Frame/Ok" and "Button". Without a colon, `substr` leaves the
    // path whole.
    size_t colon = path.rfind(':');
    SceneObject* object = FindObject(path.substr(0, colon), dotObject);
    // The object may lie in the missing template, which was reported already, so the reference
    // stays null without another message.
    if (!object && isIncomplete_) return nullptr;
    if (!object) throw TypeMismatch("there is no object " + std::string(path));
    // A field that can hold a SceneObject gets the object itself when the path names no component.
    if (colon == std::string_view::npos && TypeOf<SceneObject>().Is(type)) return object;
    if (colon == std::string_view::npos && &type == &TypeOf<Component>())
        throw TypeMismatch("name the component, as in " + std::string(path) + ":Button");
    // Without a colon the field's own type picks the component: "Frame/Ok" in a field for a Button
    // finds the Button of Ok.
    const TypeInfo& componentType =
        colon == std::string_view::npos ? type : ComponentClass(std::string(path.substr(colon + 1)));
    Component* component = object->GetComponent(componentType);
    if (!component && isIncomplete_) return nullptr;
    if (!component) throw TypeMismatch(PathOf(*object) + " has no component " + std::string(componentType.ShortName()));
    return component;
}

SceneObject* TreeReader::FindObject(std::string_view path, SceneObject& dotObject) const {
    Transform* at = nullptr;
    if (path == "." || path.starts_with("./")) {
        // "./Label" leaves "Label". The minimum keeps the start within the text for ".", which
        // leaves an empty path and so means the object itself.
        at = dotObject.GetTransform().FindChild(path.substr(std::min<size_t>(2, path.size())));
    } else if (!isScene_) {
        // A template has one root, whose name is not part of the path; "/" stands for the root
        // itself.
        at = roots_.front()->GetTransform().FindChild(path == "/" ? "" : path);
    } else {
        // A scene has several roots, so the path begins with a root's name: "Canvas/Frame/Ok"
        // looks for "Frame/Ok" below Canvas, and "Canvas" alone gives the root.
        std::string_view first = path.substr(0, path.find('/'));
        for (SceneObject* root : roots_) {
            // If roots share a name, the search goes on to the next until one of them has the rest
            // of the path.
            if (root->Name() != first || at) continue;
            at = root->GetTransform().FindChild(path.substr(std::min(first.size() + 1, path.size())));
        }
    }
    return at ? &at->Owner() : nullptr;
}

}  // namespace engine
