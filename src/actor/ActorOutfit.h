// What a character wears. Each part is a model of its own that arrives when it is loaded. Until then the old one stays,
// and so it does when the new one cannot be had; only a mount and a magic key with other stars go first. One that
// nobody wants any more by then is thrown away.
#pragma once

#include "engine/object/SceneObject.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ActorObj;

class ActorOutfit {
public:
    struct Part {
        engine::Ref<engine::SceneObject> model;
        int32_t wanted = 0;  // the id that was asked for last; 0 takes it off
        int32_t there = 0;   // that of the model which hangs there; for a magic key already while it loads
        bool worn = false;
        bool shown = true;
    };

    static void Describe(engine::Type<ActorObj>& type);
    explicit ActorOutfit(ActorObj& actor);

    Part Mount, Wing, Crossbow;
    Part Disc;          // under its feet
    Part MagicKey;      // flies beside it
    int32_t Stars = 0;  // of the magic key
    Part Weapon;
    int32_t Clothes = 0;

    bool IsRiding() const { return Mount.model && Mount.worn; }
    bool HasWing() const { return Wing.model.Alive(); }
    bool HasCrossbow() const { return Crossbow.model.Alive(); }

    void Ride(int32_t skin);
    void LoadMount(int32_t skin, const LoadedCallback& onLoaded);
    void Dismount();
    void ChangeWing(int32_t id) { ChangeBack(Wing, id); }
    void ChangeCrossbow(int32_t id) { ChangeBack(Crossbow, id); }
    void ChangeDisc(int32_t id);
    void ChangeMagicKey(int32_t id);
    void ChangeStars(int32_t stars);
    void ChangeWeapon(int32_t id);
    void ChangeClothes(int32_t id);  // only loads them: SceneLoader::ChangeBody puts somebody into others
    // Nothing is left for the next one with this body.
    void TakeOff();

    // What it has on; or whatever of that may be seen, after all that belongs to the body has been shown.
    void Show(Part& part, bool shown);
    void ShowAll(bool shown);
    void ShowAgain();
    // What is on its back, on the layer of others.
    void LayBack();
    // The bar above its head hangs where the outfit leaves room for it.
    void PlaceBar();
    // They rest with the dead, and so does what else is on its back.
    void MoveWings(bool moves);

private:
    template <Part ActorOutfit::*part, bool shown>
    void Show() {
        Show(this->*part, shown);
    }
    template <class F>
    LoadedCallback IfWanted(const Part& part, F attach);
    bool IsMorphed() const;
    void GetOn(engine::SceneObject* mount);
    void ReturnSeat();
    void DropMount();
    void ChangeBack(Part& part, int32_t id);
    void PutOnBack(Part& part, engine::SceneObject* model);
    void TakeWeapon(int32_t id, engine::SceneObject* weapon);

    ActorObj* m_actor;
    engine::Ref<engine::SceneObject> m_leftWeapon;
    engine::Ref<engine::Transform> m_mountBack;
    // Parts of the body, looked for once. The seat goes to the mount's back, and returns.
    engine::Ref<engine::Transform> m_back, m_rightHand, m_leftHand, m_seat;
    engine::Vec3 m_seatPosition;
    engine::Quat m_seatRotation;
};

}  // namespace QEND
