#include "actor/OtherPlayer.h"

namespace QEND {

void OtherPlayer::Describe(engine::Type<OtherPlayer>& type) {
    type.Base<ActorObj>().Method("ShowModel", &OtherPlayer::ShowModel).Method("HideModel", &OtherPlayer::HideModel);
}

void OtherPlayer::ShowModel() {
    Visiable = true;
    ShowSelf();
    ShowBlobShadow();
    ShowEffect();
    ShowHorse();
    ShowWing();
    ShowMagic();
    ShowZhenFa();
    ShowZhanNu();
}

void OtherPlayer::HideModel() {
    Visiable = false;
    HideSelf();
    HideBlobShadow();
    HideEffect();
    HideHorse();
    HideWing();
    HideMagic();
    HideZhenFa();
    HideZhanNu();
}

}  // namespace QEND
