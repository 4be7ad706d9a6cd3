#include "core/EventParameter.h"

#include <algorithm>
#include <mutex>

#include "core/CachePool.h"
#include "core/SharedEmptyRecord.h"

namespace QEND {
namespace {

// Parameters that are not in use, for all games and threads of the process. They were cleared when they came back.
struct Pool {
    // Recursive: clearing a record may destroy an object, which may raise an event, which takes a record from here.
    std::recursive_mutex lock;
    CachePool<EventParameter> cache{20};
};

Pool& IdlePool() {
    static auto* pool = new Pool;
    return *pool;
}

// Get(a, b) exists for 32-bit and for 64-bit numbers, and a script's numbers fit both: so its pair is written into the
// int and the long fields.
engine::Ptr<EventParameter> PairFromScript(int64_t first, int64_t second) {
    auto parameter = EventParameter::Get(first, second);
    auto narrow = [](int64_t number) {
        return static_cast<int32_t>(std::clamp<int64_t>(number, INT32_MIN, INT32_MAX));
    };
    parameter->intParameter1 = narrow(first);
    parameter->intParameter2 = narrow(second);
    return parameter;
}

}  // namespace

void EventParameter::Describe(engine::Type<EventParameter>& type) {
    using Self = EventParameter;
    type.Fields<&Self::intParameter, &Self::intParameter1, &Self::intParameter2, &Self::longParameter,
                &Self::longParameter1, &Self::longParameter2, &Self::stringParameter, &Self::floatParameter,
                &Self::goParameter, &Self::goParameter1, &Self::msgParameter, &Self::objParameter, &Self::objParameter1,
                &Self::objParameter2, &Self::autoRecycle>()
        .Methods<&Self::Reset>()
        .Static("Get", static_cast<engine::Ptr<EventParameter> (*)()>(&Self::Get))
        .Static("Get", static_cast<engine::Ptr<EventParameter> (*)(engine::Ptr<MsgData>)>(&Self::Get))
        .Static("Get", static_cast<engine::Ptr<EventParameter> (*)(int32_t)>(&Self::Get))
        .Static("Get", static_cast<engine::Ptr<EventParameter> (*)(float)>(&Self::Get))
        .Static("Get", static_cast<engine::Ptr<EventParameter> (*)(std::string)>(&Self::Get))
        .Static("Get", &PairFromScript)
        .Statics<&Self::Cache>();
}

engine::Ptr<EventParameter> EventParameter::Get() {
    std::lock_guard lock(IdlePool().lock);
    return IdlePool().cache.Get();
}

engine::Ptr<EventParameter> EventParameter::Get(engine::Ptr<MsgData> msg) {
    auto parameter = Get();
    parameter->msgParameter = std::move(msg);
    return parameter;
}

engine::Ptr<EventParameter> EventParameter::Get(int32_t intparam) {
    auto parameter = Get();
    parameter->intParameter = intparam;
    return parameter;
}

engine::Ptr<EventParameter> EventParameter::Get(int32_t intparam1, int32_t intparam2) {
    auto parameter = Get();
    parameter->intParameter1 = intparam1;
    parameter->intParameter2 = intparam2;
    return parameter;
}

engine::Ptr<EventParameter> EventParameter::Get(int64_t longparam1, int64_t longparam2) {
    auto parameter = Get();
    parameter->longParameter1 = longparam1;
    parameter->longParameter2 = longparam2;
    return parameter;
}

engine::Ptr<EventParameter> EventParameter::Get(float floatparam) {
    auto parameter = Get();
    parameter->floatParameter = floatparam;
    return parameter;
}

engine::Ptr<EventParameter> EventParameter::Get(std::string param) {
    auto parameter = Get();
    parameter->stringParameter = std::move(param);
    return parameter;
}

void EventParameter::Cache(engine::Ptr<EventParameter> ep) {
    std::lock_guard lock(IdlePool().lock);
    IdlePool().cache.Cache(std::move(ep));
}

EventParameter* EventParameter::StandIn() { return SharedEmptyRecord<EventParameter>(); }

void EventParameter::Reset() { *this = EventParameter(); }

}  // namespace QEND
