// Creates the bodies in the world from the pools of models: those of everybody whom the server announces and of the
// main player, and what they wear. Reached through CoreEntry::gSceneLoader.
//
// Announced objects are created in the same way, by a row for each kind in SceneLoader.kinds.cpp. Camps and statues
// have functions of their own.
#pragma once

#include "engine/object/SceneObject.h"
#include "net/msg/SceneObject.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ActorObj;
class OtherPlayer;
class PlayerObj;
struct AnnouncedKind;
struct SpawnPlan;
struct MsgData_sSceneStatueData;
struct SceneObj;

class SceneLoader : public engine::Component {
public:
    using SceneObject = engine::SceneObject;
    using Vec3 = engine::Vec3;
    using Announcement = engine::Ptr<MsgData_sSceneObjectEnterHead>;

    static void Describe(engine::Type<SceneLoader>& type);

    // --- Objects that the server announces

    // Returns whether there is a record, and whether it fits this kind.
    static bool AcceptsRecord(EnEntType type, const Announcement& record);
    // Reads the attributes of an announced object from its record.
    static void ReadAnnouncedAttributes(SceneObj& sceneObj);
    // Brings somebody who was announced into the world: at once if `now`, else when his model is loaded and SceneObjMgr
    // still expects him. If he is here already, only what is new about him is taken over.
    SceneObject* Load(const engine::Ptr<SceneObj>& sceneObj, bool now);
    // Brings somebody into the world by his record, once his model is loaded.
    template <EnEntType type, class Record>
    void LoadAsync(const engine::Ptr<Record>& announced) {
        Load(type, announced, false);
    }
    // Brings somebody into the world by his record, at once. Returns null if nobody comes.
    template <EnEntType type, class Record>
    SceneObject* LoadNow(const engine::Ptr<Record>& announced) {
        return Load(type, announced, true);
    }
    // Creates the marked ground of a camp. `pos` and `scale` are in the client's units.
    SceneObject* LoadCamp(int64_t serverID, Vec3 pos, const Vec3& scale);
    // Puts up the statues that do not stand yet.
    void LoadStatue();
    SceneObject* LoadStatueGameObject(const engine::Ptr<MsgData_sSceneStatueData>& data);

    // --- The main player

    // Creates the main player where he enters the map, in the clothes that he wears. Then tells the server, which shows
    // him everything around.
    SceneObject* LoadPlayer();
    // Creates the main player in a body of this model, and leaves that where it is. Returns null if there is no body at
    // all.
    SceneObject* LoadPlayer(int32_t modelID);

    // --- Another body for a player who is here. He keeps the old one until the new one is there, also if that can't be
    // loaded.

    // Once the body for the player's present looks is loaded, a new OtherPlayer with it takes the place of `oldPlayer`,
    // whose body goes back to its pool.
    void RefreshBodyAsync(OtherPlayer& oldPlayer);
    // Gives the main player another body at once. Returns false if he keeps the old one.
    bool ChangeBody(PlayerObj& oldMainPlayer, int32_t modelID);

    // Makes this character known to the pets that are his, and to the one with this id.
    static void LinkPetsTo(ActorObj& master, int64_t extraPetID = 0);

    // --- Bodies

    // Returns a body of this model; null if it can't be made.
    SceneObject* CreateGameObject(int32_t modelID);
    // Returns a body that was put to its place, at the height of the ground there if `grounded`.
    SceneObject* CreateGameObject(int32_t modelID, const Vec3& position, const Vec3& eulerAngle, const Vec3& scale,
                                  bool grounded);
    SceneObject* CreateGameObject(int32_t modelID, const Vec3& position, const Vec3& eulerAngle, bool grounded) {
        return CreateGameObject(modelID, position, eulerAngle, {1, 1, 1}, grounded);
    }
    // Creates the body in the background. Calls back with nothing if it can't be made.
    void CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded);
    void CreateGameObjectAsync(int32_t modelID, const LoadedCallback& onLoaded, const Vec3& position,
                               const Vec3& eulerAngle, const Vec3& scale, bool grounded);
    // Returns a player's body without a character on it.
    SceneObject* LoadOtherPlayer(int32_t modelID);
    void LoadOtherPlayerAsync(int32_t modelID, const LoadedCallback& onLoaded);

    // --- Parts

    // Loads the model of something to wear. Returns an object in the world, or its template with `isprefab`; nothing if
    // it can't be loaded.
    static engine::Value LoadModelObject(int32_t id, bool isprefab);
    static void LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab);
    // Puts a weapon into the hands of a body without a character. Characters have ActorOutfit, which remembers what
    // they wear.
    void LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);
    void LoadWeaponAsync(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon);
    // Creates a magic key, which floats behind its master.
    SceneObject* LoadMagicKey(ActorObj* master, int32_t magickeyID, const Vec3& position, const Vec3& eularAngles,
                              const Vec3& scale);
    void LoadMagicKeyAsync(ActorObj* master, const LoadedCallback& onLoaded, int32_t magickeyID, const Vec3& position,
                           const Vec3& eularAngles, const Vec3& scale);

    // Puts on everything that a player wears, one part in each frame.
    engine::Task ChangePlayerShow(engine::Ref<PlayerObj> player);
    engine::Task ChangeOtherPlayerShow(engine::Ref<OtherPlayer> player,
                                       engine::Ptr<MsgData_sSceneObjectEnterHuman> hes);
    engine::Task ChangeVirtualPlayerShow(engine::Ref<OtherPlayer> player,
                                         engine::Ptr<MsgData_sSceneObjectEnterVirtualPlayer> hes);
    void Dress(OtherPlayer& player);  // as he looks now

private:
    SceneObject* Load(EnEntType type, const Announcement& record, bool now);
    static int32_t ModelIDOf(const SceneObj& sceneObj);
    // Brings an announced character into the world in this body.
    SceneObject* SpawnWithBody(SceneObj& sceneObj, SceneObject& body);
    SceneObject* SpawnWithBody(const AnnouncedKind& kind, SceneObj& sceneObj, const SpawnPlan& plan, SceneObject* body);
    void MakeMainPlayer(SceneObject& body, int32_t modelID);
};

}  // namespace QEND
