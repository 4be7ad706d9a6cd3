#include "engine/ui/MethodBinding.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

void Describe(Type<MethodBinding>& type) {
    type.Field("object", &MethodBinding::object)
        .Field("component", &MethodBinding::component)
        .Field("method", &MethodBinding::method);
}

void MethodBinding::Call(std::span<const Value> arguments) const {
    if (!object) return;
    for (Component* candidate : object->Components()) {
        if (component && !candidate->GetType().Is(*component)) continue;
        const Member* member = candidate->GetType().Find(method);
        if (!member || member->kind != Member::Kind::Method) continue;
        TypeInfo::Call(*member, static_cast<Object*>(candidate),
                       arguments.first(std::min<size_t>(arguments.size(), member->arguments)));
        return;
    }
    log::Warning(object->Name() + " has nobody to answer " + method);
}

}  // namespace engine
