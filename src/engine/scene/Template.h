// An object tree from a file, ready to be copied: a body, an effect, a panel.
//
//     SceneObject* monster = Runtime::Current().Copy(body->Root(), place, rotation);
//
// The tree stands outside every scene: no hook of it runs and no search finds it, but it can be read and changed, and
// later copies take the change. Keep the template itself as long as the tree is needed: references to objects inside
// don't keep it.
#pragma once

#include "engine/assets/AssetReader.h"
#include "engine/object/SceneObject.h"

namespace engine {

class Template : public Asset {
public:
    static void Describe(Type<Template>& type);
    // Takes over a tree that is not part of the game.
    explicit Template(SceneObject& root) : root_(&root) {}
    Template(const Template&) = delete;
    ~Template() override { Release(); }

    // Null once the template was released.
    SceneObject* Root() const { return root_.Get(); }
    Object* RootObject() const override { return Root(); }
    // Destroys the tree; its copies live on.
    void Release() override;

    bool isIncomplete = false;  // a template that it should contain is missing

private:
    Ref<SceneObject> root_;
};

}  // namespace engine
