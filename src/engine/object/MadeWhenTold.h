// The base of components that have to be made before somebody talks to them, who may come first: a panel's script says
// in its "Awake" what the panel shall show, or speaks to a tab that nobody has opened yet.
//
//     class NumberScroll : public MadeWhenTold<MeshEffect> { ... };
//     void NumberScroll::SetValue(int64_t value) {
//         Make();
#pragma once

#include "engine/object/Component.h"
#include "engine/object/MadeOnce.h"

namespace engine {

template <std::derived_from<Component> Base>
class MadeWhenTold : public Base, public MadeOnce {
public:
    void OnCreated() final { Make(); }

protected:
    // Whoever needs it first calls this; the others find it done.
    void Make() {
        if (isMade_ || !this->InGame()) return;
        isMade_ = true;
        OnMade();
    }
    // In place of OnCreated.
    virtual void OnMade() = 0;

private:
    bool isMade_ = false;
};

}  // namespace engine
