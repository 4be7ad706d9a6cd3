/*
 * Calls a method found by its name in the target's type; no target means no call, and an unknown
 * name only logs a warning.
 */
#include "engine/ui/MethodBinding.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

void Describe(Type<MethodBinding>& type) { type.Fields<&MethodBinding::target, &MethodBinding::method>(); }

void MethodBinding::Call(std::span<const Value> arguments) const {
    if (!target) return;
    const Member* member = target->GetType().Find(method);
    if (!member || member->kind != Member::Kind::Method) {
        log::Warning(target->GetType().Name() + " on " + target->Owner().Name() + " has no method " + method);
        return;
    }
    // Surplus arguments are dropped, so a method without parameters can be bound, too.
    size_t count = std::min<size_t>(arguments.size(), member->argumentCount);
    TypeInfo::Call(*member, static_cast<Object*>(target.Get()), arguments.first(count));
}

}  // namespace engine
