#include "net/SceneObjectEnter.h"

#include "net/NetReadBuffer.h"

namespace QEND {
namespace {

using Object = engine::Ptr<MsgData_sSceneObjectEnterHead>;

template <class T>
Object Make() {
    return engine::New<T>();
}

constexpr struct {
    EnEntType kind;
    Object (*make)();
} records[] = {
    {EnEntType_Item, Make<MsgData_sSceneObjectEnterItem>},
    {EnEntType_Monster, Make<MsgData_sSceneObjectEnterMonster>},
    {EnEntType_NPC, Make<MsgData_sSceneObjectEnterNPC>},
    {EnEntType_Player, Make<MsgData_sSceneObjectEnterHuman>},
    {EnEntType_StaticObj, Make<MsgData_sSceneObjectEnterStaticObj>},
    {EnEntType_GatherObj, Make<MsgData_sSceneObjectEnterCollection>},
    {EnEntType_Trap, Make<MsgData_sSceneObjectEnterTrap>},
    {EnEntType_Pet, Make<MsgData_sSceneObjectEnterPet>},
    {EnEntType_BiaoChe, Make<MsgData_sSceneObjectEnterBiaoChe>},
    {EntType_VirtualPlayer, Make<MsgData_sSceneObjectEnterVirtualPlayer>},
};

}  // namespace

engine::Ptr<MsgData_sSceneObjectEnterHead> UnpackSceneObject(NetReadBuffer& buffer) {
    int32_t start = buffer.Pos();
    MsgData_sSceneObjectEnterHead head;
    head.unpack(buffer);
    for (const auto& record : records) {
        if (record.kind != head.ObjType) continue;
        // The record of every kind begins with the head, so it is read again.
        buffer.SetPos(start);
        Object object = record.make();
        object->unpack(buffer);
        return object;
    }
    return nullptr;
}

}  // namespace QEND
