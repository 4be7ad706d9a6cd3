// The base of components that may be used before their OnCreated is called: a panel's script sets up its widgets in
// "Awake", or speaks to a tab that nobody has opened yet. Methods that need the component made call `EnsureInitialized`
// first, which runs `OnInitialized` once:
//
//     class NumberScroll : public LazyComponent<MeshEffect> { ... };
//     void NumberScroll::SetValue(int64_t value) {
//         EnsureInitialized();
//         ...
//     }
#pragma once

#include "engine/object/Component.h"
#include "engine/object/NotReusable.h"

namespace engine {

template <std::derived_from<Component> Base>
class LazyComponent : public Base, public NotReusable {
public:
    void OnCreated() final { EnsureInitialized(); }

protected:
    // Calls OnInitialized, unless that was done before. Does nothing in a template.
    void EnsureInitialized() {
        if (isInitialized_ || !this->InGame()) return;
        isInitialized_ = true;
        OnInitialized();
    }
    // Called once, by EnsureInitialized. Classes override this instead of OnCreated.
    virtual void OnInitialized() = 0;

private:
    bool isInitialized_ = false;
};

}  // namespace engine
