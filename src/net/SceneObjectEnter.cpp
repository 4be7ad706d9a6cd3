#include "net/SceneObjectEnter.h"

#include "net/NetReadBuffer.h"

namespace QEND {
namespace {

engine::Ptr<MsgData_sSceneObjectEnterHead> New(uint8_t kind) {
    switch (kind) {
        case EnEntType_Item:
            return engine::New<MsgData_sSceneObjectEnterItem>();
        case EnEntType_Monster:
            return engine::New<MsgData_sSceneObjectEnterMonster>();
        case EnEntType_NPC:
            return engine::New<MsgData_sSceneObjectEnterNPC>();
        case EnEntType_Player:
            return engine::New<MsgData_sSceneObjectEnterHuman>();
        case EnEntType_StaticObj:
            return engine::New<MsgData_sSceneObjectEnterStaticObj>();
        case EnEntType_GatherObj:
            return engine::New<MsgData_sSceneObjectEnterCollection>();
        case EnEntType_Trap:
            return engine::New<MsgData_sSceneObjectEnterTrap>();
        case EnEntType_Pet:
            return engine::New<MsgData_sSceneObjectEnterPet>();
        case EnEntType_BiaoChe:
            return engine::New<MsgData_sSceneObjectEnterBiaoChe>();
        case EntType_VirtualPlayer:
            return engine::New<MsgData_sSceneObjectEnterVirtualPlayer>();
        default:
            return nullptr;
    }
}

}  // namespace

engine::Ptr<MsgData_sSceneObjectEnterHead> UnpackSceneObject(NetReadBuffer& buffer) {
    int32_t start = buffer.Pos();
    MsgData_sSceneObjectEnterHead head;
    head.unpack(buffer);
    auto object = New(head.ObjType);
    if (object) {
        buffer.SetPos(start);
        object->unpack(buffer);
    }
    return object;
}

}  // namespace QEND
