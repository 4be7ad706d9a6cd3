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

    // Any thread may take a record and give it back.
    static engine::Ptr<EventParameter> Get();
    static engine::Ptr<EventParameter> Get(engine::Ptr<MsgData> msg);
    static engine::Ptr<EventParameter> Get(int32_t intparam);
    static engine::Ptr<EventParameter> Get(int32_t intparam1, int32_t intparam2);
    static engine::Ptr<EventParameter> Get(int64_t longparam1, int64_t longparam2);
    static engine::Ptr<EventParameter> Get(float floatparam);
    static engine::Ptr<EventParameter> Get(std::string param);
    static void Cache(engine::Ptr<EventParameter> ep);

    // An empty one, for native listeners of what was raised with nothing.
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
    // Cleared by a raiser who keeps the record: it is his to give back then.
    bool autoRecycle = true;
};

}  // namespace QEND
