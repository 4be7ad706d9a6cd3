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
    using Self = DataEvent;
    type.StaticProperty("DE_LAST_ENTER_SCENE", &Get<&Self::DE_LAST_ENTER_SCENE>, &Set<&Self::DE_LAST_ENTER_SCENE>)
        .StaticProperty("DE_COUNT_FICTITIOUS_COIN", &Get<&Self::DE_COUNT_FICTITIOUS_COIN>,
                        &Set<&Self::DE_COUNT_FICTITIOUS_COIN>)
        .StaticProperty("DE_YUANBAO", &Get<&Self::DE_YUANBAO>, &Set<&Self::DE_YUANBAO>)
        .StaticProperty("DE_TILI", &Get<&Self::DE_TILI>, &Set<&Self::DE_TILI>)
        .StaticProperty("DE_JINLI", &Get<&Self::DE_JINLI>, &Set<&Self::DE_JINLI>)
        .StaticProperty("DE_GOLD", &Get<&Self::DE_GOLD>, &Set<&Self::DE_GOLD>)
        .StaticProperty("DE_KOF_1V1_FINISH", &Get<&Self::DE_KOF_1V1_FINISH>, &Set<&Self::DE_KOF_1V1_FINISH>)
        .StaticProperty("DE_KOF_3V3_FINISH", &Get<&Self::DE_KOF_3V3_FINISH>, &Set<&Self::DE_KOF_3V3_FINISH>)
        .StaticProperty("ItemType", &Get<&Self::m_ItemType>);
}

}  // namespace QEND
