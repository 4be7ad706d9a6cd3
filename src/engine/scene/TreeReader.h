// Makes object trees from template and scene files: first all objects with their components, then the fields, so that
// they may refer to each other in any order. docs/content.md describes the files.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/FieldReader.h"
#include "engine/object/SceneObject.h"

namespace engine {

class TreeReader {
public:
    static void AddReaders(AssetReaders& readers);

private:
    static Ptr<Asset> ReadTemplate(const AssetSource& source);
    static Ptr<Asset> ReadScene(const AssetSource& source);

    explicit TreeReader(const AssetSource& source) : source_(source), fields_(source) {}
    ~TreeReader();

    // Creates an object and all objects below it.
    SceneObject& CreateObjectTree(const Json& json, std::string_view defaultName, Transform* parent);
    // Reads everything that a file can say about an existing object. `isNew` is false when that comes from a template.
    void ReadObject(const Json& json, SceneObject& object, bool isNew);
    void ReadTransform(const Json& json, Transform& transform);
    void AddOrUpdateComponents(const Json& list, SceneObject& object, bool isNew);
    void ReadPendingFields();

    // Returns the object or component that `path` names. "Frame/Ok" starts at the top of the file, "./Label" at
    // `dotObject`, whose component has the field; ":Button" behind a path names one of the object's components. Throws
    // TypeMismatch if there is none, but returns null for one that may lie in a missing template.
    Ref<Object> RequireReference(std::string_view path, const TypeInfo& type, SceneObject& dotObject) const;
    SceneObject* FindObject(std::string_view path, SceneObject& dotObject) const;

    struct PendingFields {
        const Json* fields;
        Component* component;
    };

    const AssetSource& source_;
    FieldReader fields_;
    std::vector<SceneObject*> roots_;  // destroyed with the reader unless they were handed over
    bool isScene_ = false;
    bool isIncomplete_ = false;  // a template is missing, which was reported; what isn't found may lie in it
    std::vector<PendingFields> pendingFields_;
};

}  // namespace engine
