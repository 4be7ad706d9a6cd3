// The base of components that may be used before their OnCreated is called: a panel's script sets up its widgets in
// "Awake", or speaks to a tab that nobody has opened yet. Methods that need the component made call `Make` first, which
// runs `OnMade` once:
//
//     class NumberScroll : public MadeWhenTold<MeshEffect> { ... };
//     void NumberScroll::SetValue(int64_t value) {
//         Make();
//         ...
//     }
#pragma once

#include "engine/object/Component.h"
#include "engine/object/MadeOnce.h"

namespace engine {

template <std::derived_from<Component> Base>
class MadeWhenTold : public Base, public MadeOnce {
public:
    void OnCreated() final { Make(); }

protected:
    // Calls OnMade, unless that was done before. Does nothing in a template.
    void Make() {
        if (isMade_ || !this->InGame()) return;
        isMade_ = true;
        OnMade();
    }
    // Called once, by Make. Classes override this instead of OnCreated.
    virtual void OnMade() = 0;

private:
    bool isMade_ = false;
};

}  // namespace engine
