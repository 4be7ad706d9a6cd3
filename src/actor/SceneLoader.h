// Makes the bodies that stand in the world, out of the pools of models: everybody whom the server announces, the main
// player, and what they wear. Reached through CoreEntry::gSceneLoader.
//
// Whoever is announced comes in one way, with a row for each kind in SceneLoader.kinds.cpp.
#pragma once

#include "engine/object/SceneObject.h"
#include "net/msg/SceneObject.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ActorObj;
class OtherPlayer;
class PlayerObj;
struct AnnouncedKind;
struct Coming;
struct MsgData_sSceneStatueData;
struct SceneObj;

class SceneLoader : public engine::Component {
public:
    using SceneObject = engine::SceneObject;
    using Vec3 = engine::Vec3;
    using Announcement = engine::Ptr<MsgData_sSceneObjectEnterHead>;

    static void Describe(engine::Type<SceneLoader>& type);

    // --- Whom the server announces

    // Whether there is a record, and no other kind's.
    static bool IsOf(EnEntType type, const Announcement& record);
    // What his record says of his figures.
    static void Read(SceneObj& being);
    // Comes when its model is loaded, or `now`, unless SceneObjMgr has let it go by then. One that stands there already
    // takes over what is new about it.
    SceneObject* Load(const engine::Ptr<SceneObj>& being, bool now);
    // The same for one kind, whose record it takes.
    template <EnEntType type, class Record>
    void LoadLater(const engine::Ptr<Record>& announced) {
        Load(type, announced, false);
    }
    // At once; none when nobody comes.
    template <EnEntType type, class Record>
    SceneObject* LoadNow(const engine::Ptr<Record>& announced) {
        return Load(type, announced, true);
    }
    // A marked ground; our units.
    SceneObject* LoadCamp(int64_t serverID, Vec3 pos, const Vec3& scale);
    // Puts up the statues that do not stand yet.
    void LoadStatue();
    SceneObject* LoadStatueGameObject(const engine::Ptr<MsgData_sSceneStatueData>& data);

    // --- The main player

    // Where he enters the map, as he is dressed. Then the server shows him everything around.
    SceneObject* LoadPlayer();
    // In this body, wherever that stands; none when there is no body at all.
    SceneObject* LoadPlayer(int32_t modelID);

    // --- Another body for somebody who stands there. He keeps the old one until the new one is there, and when it
    // cannot be had.

    // As he looks now, when that body is loaded.
    void ChangeBody(OtherPlayer& player);
    // At once; false when he keeps the old one.
    bool ChangeBody(PlayerObj& player, int32_t modelID);

    // The pets that are his know him from now on, and so does the one with this id.
    static void JoinPets(ActorObj& master, int64_t pet = 0);

    // --- Bodies

    // A body of this model; none when it cannot be had.
    SceneObject* CreateGameObject(int32_t modelID);
    // Put to its place, at the height of the ground there if `grounded`.
    SceneObject* CreateGameObject(int32_t modelID, const Vec3& position, const Vec3& eulerAngle, const Vec3& scale,
                                  bool grounded);
    SceneObject* CreateGameObject(int32_t modelID, const Vec3& position, const Vec3& eulerAngle, bool grounded) {
        return CreateGameObject(modelID, position, eulerAngle, {1, 1, 1}, grounded);
    }
    // The same when the model is loaded; calls back with none when it cannot be had.
    void CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded);
    void CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded, const Vec3& position,
                               const Vec3& eulerAngle, const Vec3& scale, bool grounded);
    // A player's body without the player.
    SceneObject* LoadOtherPlayer(int32_t modelID);
    void LoadOtherPlayerAsync(int32_t modelID, const LoadedCallback& onLoaded);

    // --- Parts

    // The model of a part: an object in the world, or its template with `isprefab`. None when it cannot be had.
    static engine::Value LoadModelObject(int32_t id, bool isprefab);
    static void LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab);
    // Into the hands of a body that no character keeps account of.
    void LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);
    void LoadWeaponAsync(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);
    // What floats behind its master.
    SceneObject* LoadMagicKey(ActorObj* master, int32_t magickeyID, const Vec3& position, const Vec3& eularAngles,
                              const Vec3& scale);
    void LoadMagicKeyAsync(ActorObj* master, const LoadedCallback& onLoaded, int32_t magickeyID, const Vec3& position,
                           const Vec3& eularAngles, const Vec3& scale);

    // Puts on what somebody wears, a part in each frame.
    engine::Task ChangePlayerShow(engine::Ref<PlayerObj> player);
    engine::Task ChangeOtherPlayerShow(engine::Ref<OtherPlayer> player,
                                       engine::Ptr<MsgData_sSceneObjectEnterHuman> hes);
    engine::Task ChangeVirtualPlayerShow(engine::Ref<OtherPlayer> player,
                                         engine::Ptr<MsgData_sSceneObjectEnterVirtualPlayer> hes);
    void Dress(OtherPlayer& player);  // as he looks now

private:
    SceneObject* Load(EnEntType type, const Announcement& record, bool now);
    static int32_t BodyOf(const SceneObj& being);
    // In a body that is there already.
    SceneObject* Enter(SceneObj& being, SceneObject& body);
    SceneObject* Enter(const AnnouncedKind& kind, SceneObj& being, const Coming& coming, SceneObject* body);
    void BecomePlayer(SceneObject& body, int32_t modelID);
};

}  // namespace QEND
