#include "platform/DataEvent.h"

#include "ui/MyLoc.h"

namespace QEND {
namespace {

template <auto field>
auto& Get() {
    return engine::Shared<DataEvent>().*field;
}
template <auto field>
void Set(std::string name) {
    Get<field>() = std::move(name);
}

}  // namespace

DataEvent::DataEvent()
    : DE_LAST_ENTER_SCENE(MyLoc::Get("CS.EventDefine.10.0")),
      DE_COUNT_FICTITIOUS_COIN(MyLoc::Get("CS.EventDefine.12.0")),
      DE_YUANBAO(MyLoc::Get("CS.EventDefine.15.0")),
      DE_TILI(MyLoc::Get("CS.EventDefine.16.0")),
      DE_JINLI(MyLoc::Get("CS.EventDefine.17.0")),
      DE_GOLD(MyLoc::Get("CS.EventDefine.18.0")),
      DE_KOF_1V1_FINISH(MyLoc::Get("CS.EventDefine.34.0")),
      DE_KOF_3V3_FINISH(MyLoc::Get("CS.EventDefine.35.0")) {}

void DataEvent::Describe(engine::Type<DataEvent>& type) {
    type.StaticProperty("DE_LAST_ENTER_SCENE", &Get<&DataEvent::DE_LAST_ENTER_SCENE>,
                        &Set<&DataEvent::DE_LAST_ENTER_SCENE>)
        .StaticProperty("DE_COUNT_FICTITIOUS_COIN", &Get<&DataEvent::DE_COUNT_FICTITIOUS_COIN>,
                        &Set<&DataEvent::DE_COUNT_FICTITIOUS_COIN>)
        .StaticProperty("DE_YUANBAO", &Get<&DataEvent::DE_YUANBAO>, &Set<&DataEvent::DE_YUANBAO>)
        .StaticProperty("DE_TILI", &Get<&DataEvent::DE_TILI>, &Set<&DataEvent::DE_TILI>)
        .StaticProperty("DE_JINLI", &Get<&DataEvent::DE_JINLI>, &Set<&DataEvent::DE_JINLI>)
        .StaticProperty("DE_GOLD", &Get<&DataEvent::DE_GOLD>, &Set<&DataEvent::DE_GOLD>)
        .StaticProperty("DE_KOF_1V1_FINISH", &Get<&DataEvent::DE_KOF_1V1_FINISH>, &Set<&DataEvent::DE_KOF_1V1_FINISH>)
        .StaticProperty("DE_KOF_3V3_FINISH", &Get<&DataEvent::DE_KOF_3V3_FINISH>, &Set<&DataEvent::DE_KOF_3V3_FINISH>)
        .StaticProperty("ItemType", &Get<&DataEvent::m_ItemType>);
}

}  // namespace QEND
