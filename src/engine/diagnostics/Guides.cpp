#include "engine/diagnostics/Guides.h"

#include "engine/object/Runtime.h"

namespace engine {

Guides Guides::CollectAll() {
    Guides guides;
    for (Component* component : Runtime::Current().FindComponents(TypeOf<Component>())) {
        if (component->Running())
            RunAndLogFailure(component->GetType().Name(), [&] { component->OnDrawGuides(guides); });
    }
    return guides;
}

}  // namespace engine
