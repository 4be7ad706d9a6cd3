// The payload of one event, taken from a pool and given back by the bus after the dispatch. Listeners use it during
// their call and copy what they keep.
#pragma once

#include <string>

#include "core/CacheObject.h"
#include "engine/object/SceneObject.h"
#include "engine/type/Type.h"
#include "net/MsgData.h"

namespace QEND {

class EventParameter : public CacheObject {
public:
    static void Describe(engine::Type<EventParameter>& type);

    // Returns an empty parameter from the pool. Any thread may call it.
    static engine::Ptr<EventParameter> Get();
    static engine::Ptr<EventParameter> Get(engine::Ptr<MsgData> msg);
    static engine::Ptr<EventParameter> Get(int32_t intparam);
    static engine::Ptr<EventParameter> Get(int32_t intparam1, int32_t intparam2);
    static engine::Ptr<EventParameter> Get(int64_t longparam1, int64_t longparam2);
    static engine::Ptr<EventParameter> Get(float floatparam);
    static engine::Ptr<EventParameter> Get(std::string param);
    // Gives a parameter back to the pool. Any thread may call it. TriggerEvent does so by itself.
    static void Cache(engine::Ptr<EventParameter> ep);

    // Returns an empty parameter, for native listeners of an event that scripts have raised without one.
    static EventParameter* StandIn();

    void Reset();
    void OnRecycle() override { Reset(); }

    int32_t intParameter = 0;
    int32_t intParameter1 = 0;
    int32_t intParameter2 = 0;
    int64_t longParameter = 0;
    int64_t longParameter1 = 0;
    int64_t longParameter2 = 0;
    std::string stringParameter;
    float floatParameter = 0;
    engine::Ref<engine::SceneObject> goParameter;
    engine::Ref<engine::SceneObject> goParameter1;
    engine::Ptr<MsgData> msgParameter;
    engine::Value objParameter;
    engine::Value objParameter1;
    engine::Value objParameter2;
    // When false, TriggerEvent doesn't give the parameter back: whoever raised the event keeps it.
    bool autoRecycle = true;
};

}  // namespace QEND
