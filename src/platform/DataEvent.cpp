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
#define NAME(field) type.StaticProperty(#field, &Get<&DataEvent::field>, &Set<&DataEvent::field>);
    NAME(DE_LAST_ENTER_SCENE)
    NAME(DE_COUNT_FICTITIOUS_COIN)
    NAME(DE_YUANBAO)
    NAME(DE_TILI)
    NAME(DE_JINLI)
    NAME(DE_GOLD)
    NAME(DE_KOF_1V1_FINISH)
    NAME(DE_KOF_3V3_FINISH)
#undef NAME
    type.StaticProperty("ItemType", &Get<&DataEvent::m_ItemType>);
}

}  // namespace QEND
