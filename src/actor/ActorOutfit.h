// The things that a character wears. Each is a model of its own, loaded in the background. Until it is there, the old
// one stays, also if the new one can't be loaded; only a mount, and a magic key that gets other stars, are removed
// first. A model that is no longer wanted when it arrives is destroyed.
#pragma once

#include "engine/object/SceneObject.h"
#include "res/LoadedCallback.h"

namespace QEND {

class ActorObj;

class ActorOutfit {
public:
    struct Part {
        engine::Ref<engine::SceneObject> model;
        int32_t wantedID = 0;  // the id that was asked for last; 0 takes it off
        int32_t loadedID = 0;  // the id of the model that is there; for a magic key, set already while that loads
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
    // Loads a mount and puts it at the character's place, who doesn't sit on it yet: Ride does both. A present mount of
    // another skin is gone at once. `onLoaded` gets the mount, or nothing if it can't be loaded.
    void LoadAndAttachMount(int32_t skin, const LoadedCallback& onLoaded);
    void Dismount();
    // Call these two for another id only: with the present one, the part only counts as taken off, and the next `Show`
    // hides it. The same happens while the character is morphed.
    void ChangeWing(int32_t modelID) { ChangeBackPart(Wing, modelID); }
    void ChangeCrossbow(int32_t modelID) { ChangeBackPart(Crossbow, modelID); }
    void ChangeDisc(int32_t id);
    void ChangeMagicKey(int32_t id);
    void ChangeStars(int32_t magicKeyStars);
    void ChangeWeapon(int32_t modelID);
    void ChangeClothes(int32_t id);  // only loads them: SceneLoader::ChangeBody puts somebody into others
    // Takes everything off, for the next character with this body.
    void RemoveAllParts();

    // Show shows or hides one part, ShowAll all but the weapon. After everything on the body was switched on,
    // RestoreMountAndDiscVisibility hides these two again if they are not to be seen.
    void Show(Part& part, bool shown);
    void ShowAll(bool shown);
    void RestoreMountAndDiscVisibility();
    // Puts what hangs on the back of another player onto the layer on which other players are drawn.
    void SetOtherPlayerBackLayer();
    // Moves the bar above the character's head to where the mount or the wings leave room for it.
    void MoveHealthBar();
    // Lets the wings and the crossbow on its back move, or stops them: on a dead character they are still.
    void AnimateBackParts(bool animated);

private:
    template <Part ActorOutfit::*part, bool shown>
    void Show() {
        Show(this->*part, shown);
    }
    template <class F>
    LoadedCallback MakeAttachCallback(const Part& part, F attach);
    bool IsMorphed() const;
    void SeatOnMount(engine::SceneObject& mount);
    void ReturnSeatToBody();
    void DestroyMountModel();
    void ChangeBackPart(Part& part, int32_t modelID);
    // These two get null for a model that can't be loaded. The character then keeps the old one.
    void AttachToBack(Part& part, engine::SceneObject* model);
    void AttachWeapon(int32_t modelID, engine::SceneObject* weapon);

    ActorObj* m_actor;
    engine::Ref<engine::SceneObject> m_leftWeapon;
    engine::Ref<engine::Transform> m_mountBack;
    // Parts of the body, looked for once. The seat goes to the mount's back, and returns.
    engine::Ref<engine::Transform> m_back, m_rightHand, m_leftHand, m_seat;
    engine::Vec3 m_seatPosition;
    engine::Quat m_seatRotation;
};

}  // namespace QEND
