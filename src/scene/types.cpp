/*
 * Enters the types of the scene folder in the engine's list, one Add for each. Add takes the type
 * as a template argument, so a new type needs both its header above and an entry below. Classes,
 * enums and nested types are entered alike.
 */
#include "types.h"

#include "engine/type/TypeList.h"
#include "scene/Broked.h"
#include "scene/CampObj.h"
#include "scene/CollectionObj.h"
#include "scene/CurentScene.h"
#include "scene/CutSceneManager.h"
#include "scene/Door.h"
#include "scene/DropMgr.h"
#include "scene/DungeonMono.h"
#include "scene/Elevator.h"
#include "scene/ExplosionMgr.h"
#include "scene/FogDoor.h"
#include "scene/GameLogicMgr.h"
#include "scene/LoadingWindowImpl.h"
#include "scene/MainUIScene.h"
#include "scene/MapGuides.h"
#include "scene/MapMgr.h"
#include "scene/MonsterItem.h"
#include "scene/PlayAction.h"
#include "scene/PortalObj.h"
#include "scene/SceneMgr.h"
#include "scene/SceneObjMgr.h"
#include "scene/SpawnMarks.h"
#include "scene/StartFailure.h"
#include "scene/StatueMgr.h"
#include "scene/StatueObj.h"
#include "scene/StoryEvents.h"
#include "scene/StoryMgr.h"
#include "scene/StoryPlayCountSave.h"
#include "scene/StoryTriggerOnBossBorn.h"
#include "scene/Trap.h"
#include "scene/TriggerMovie.h"
#include "scene/TriggerTrap.h"

namespace QEND {

// Add can be chained, so the split into statements only groups the entries.
void AddSceneTypes(engine::TypeList& types) {
    types.Add<CurentScene>()
        .Add<DropMgr>()
        .Add<DROP_TYPE>()
        .Add<GameLogicMgr>()
        .Add<SceneMgr>()
        .Add<SceneObjMgr>()
        .Add<PVP_TYPE>();
    // WaveTriggerDesc.h isn't among the includes above; its types come in through one of the other
    // headers. WTL_TYPE, its second enum, is entered at the end.
    types.Add<DropItem>().Add<DropBuffItem>().Add<WaveTriggerDesc>().Add<WTC_TYPE>();
    types.Add<SceneObj>().Add<ScenePlayerData>().Add<CollectionObj>().Add<CollectionType>().Add<PowerObject>();
    types.Add<PortalObj>().Add<Trap>().Add<CampObj>().Add<CampType>();
    types.Add<StatueMgr>().Add<StatueObj>().Add<RankingStatue>();
    // A nested type such as PA_Param needs an entry of its own beside its outer class.
    types.Add<Broked>().Add<StoryMgr>().Add<StoryTriggerOnBossBorn>().Add<PlayAction>().Add<PlayAction::PA_Param>();
    // The leading colons name the WayPoint outside QEND.
    types.Add<TriggerRoot>().Add<::WayPoint>();
    // StoryActorEvent is entered too, though it has no OnFire of its own: StoryPlayAnim,
    // StorySetPositoin and StoryMoveTo name it as their base in Describe.
    types.Add<CutSceneManager>().Add<StoryPlayCountSave>().Add<StoryActorEvent>().Add<StoryPlayAnim>();
    types.Add<StorySetPositoin>().Add<StoryMoveTo>().Add<StoryGameObjectMoveTo>().Add<StoryGameObjectPlayAnimEvent>();
    // StoryEnableJoyStick has to stay in the list although it does nothing, since sequences may
    // contain it.
    types.Add<StoryNpcTalkEvent>().Add<StoryBossName>().Add<SetInStory>().Add<StoryEnableJoyStick>();
    types.Add<ParamFunction>().Add<ActionWrap>().Add<SkipTheAnimation>().Add<TriggerMovie>();
    types.Add<MapMgr>().Add<MapMgr::MapType>().Add<LoadingWindowImpl>().Add<MainUIScene>().Add<StartFailure>();
    types.Add<MonsterItem>()
        .Add<PointMapArea>()
        .Add<MonsterMapArea>()
        .Add<MapObstacleGizmos>()
        .Add<MapMeshMono>()
        .Add<EditPrefabPath>()
        .Add<DBTest>();
    // TriggerTrap is a class apart from Trap above: it derives from ActorObj, not directly from
    // Entity, and brings the enum for its m_shape.
    types.Add<Door>().Add<Elevator>().Add<FogDoor>().Add<TriggerTrap>().Add<TriggerTrap::TrapShape>();
    types.Add<ExplosionMgr>().Add<ExplosionNode>().Add<DungeonMono>();
    types.Add<SpawnWave>().Add<SpawnZone>().Add<RectangleZone>().Add<WTL_TYPE>();
}

}  // namespace QEND
