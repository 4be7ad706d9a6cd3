#include "engine/scene/Template.h"

#include "engine/object/Runtime.h"

namespace engine {

void Template::Describe(Type<Template>& type) { type.Base<Asset>().Property("root", &Template::Root); }

void Template::Release() {
    MarkReleased();
    // A template may be held longer than the game exists; then the tree is gone already.
    if (root_ && Runtime::HasCurrent()) Runtime::Current().DestroyNow(root_);
}

}  // namespace engine
