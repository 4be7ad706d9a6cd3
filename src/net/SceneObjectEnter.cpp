#include "net/SceneObjectEnter.h"

#include "net/NetReadBuffer.h"

namespace QEND {
namespace {

using Object = engine::Ptr<MsgData_sSceneObjectEnterHead>;

template <class T>
Object MakeObject() {
    return engine::New<T>();
}

constexpr struct {
    EnEntType kind;
    Object (*make)();
} records[] = {
    {EnEntType_Item, MakeObject<MsgData_sSceneObjectEnterItem>},
    {EnEntType_Monster, MakeObject<MsgData_sSceneObjectEnterMonster>},
    {EnEntType_NPC, MakeObject<MsgData_sSceneObjectEnterNPC>},
    {EnEntType_Player, MakeObject<MsgData_sSceneObjectEnterHuman>},
    {EnEntType_StaticObj, MakeObject<MsgData_sSceneObjectEnterStaticObj>},
    {EnEntType_GatherObj, MakeObject<MsgData_sSceneObjectEnterCollection>},
    {EnEntType_Trap, MakeObject<MsgData_sSceneObjectEnterTrap>},
    {EnEntType_Pet, MakeObject<MsgData_sSceneObjectEnterPet>},
    {EnEntType_BiaoChe, MakeObject<MsgData_sSceneObjectEnterBiaoChe>},
    {EntType_VirtualPlayer, MakeObject<MsgData_sSceneObjectEnterVirtualPlayer>},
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
