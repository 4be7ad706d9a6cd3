// Makes the bodies that stand in the world, out of the pools of models, and brings the main player into his map.
// Reached through CoreEntry::gSceneLoader.
#pragma once

#include "engine/object/SceneObject.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ActorObj;

class SceneLoader : public engine::Component {
public:
    static void Describe(engine::Type<SceneLoader>& type);

    // A body of this model; none when it cannot be had.
    engine::SceneObject* CreateGameObject(int32_t modelID);
    // Put to its place, at the height of the ground there if `grounded`.
    engine::SceneObject* CreateGameObject(int32_t modelID, engine::Vec3 position, const engine::Vec3& eulerAngle,
                                          const engine::Vec3& scale, bool grounded);

    // The main player where he enters the map, as he is dressed. Then the server shows him everything around.
    engine::SceneObject* LoadPlayer();
    // The main player in this body, wherever that stands; none when there is no body at all.
    engine::SceneObject* LoadPlayer(int32_t modelID);

    // The model of a part, when it is loaded: an object in the world, or its template with `isprefab`. None when it
    // cannot be had.
    void LoadModelObjectAsync(int32_t id, const LoadedCallback& onLoaded, bool isprefab);
    // What floats behind its master.
    void LoadMagicKeyAsync(ActorObj* master, const LoadedCallback& onLoaded, int32_t magickeyID,
                           const engine::Vec3& position, const engine::Vec3& eularAngles, const engine::Vec3& scale);

    // --- The models of what a character wears; 0 for none. Ids of fashion come first, 0 stands for nothing worn.

    static int32_t GetClothesModelID(int32_t fashion, int32_t equip, int32_t job, int32_t equipStarMin);
    static int32_t GetWingModelID(int32_t fashion, int32_t equip, int32_t job);
    // The companion on the back.
    static int32_t GetZhanNuModelID(int32_t lev, int32_t prof);
    // `honourWeapon` is a model already.
    static int32_t GetWeaponModelID(int32_t fashion, int32_t honourWeapon, int32_t magicweapon, int32_t equip,
                                    int32_t job);
};

}  // namespace QEND
