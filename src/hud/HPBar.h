// The bar over a character's head: the name in a colour that shows whether he is a friend or an enemy of the player,
// the title, and the health that is left. HPBarManager makes the bars and passes on what changes; HPBarBoss is the bar
// of bosses.
#pragma once

#include "actor/ActorType.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "hud/WorldOverlay.h"

namespace QEND {

class ActorObj;
class OtherPlayer;
class StatueObj;

class HPBar : public WorldOverlay {
public:
    static constexpr const char* BIND_NAME = "E_top";
    static constexpr const char* InFly_Name = "Wing_E_top";

    static constexpr const char* NormalRgb = "FFFFFF";
    static constexpr const char* YellowRgb = "E6E09DFF";
    static constexpr const char* GreenRgb = "00DE15";
    static constexpr const char* GreyRgb = "ABABAB";
    static constexpr const char* RedRgb = "F91515";
    static constexpr const char* BlueRgb = "32CFF1";
    static constexpr const char* OrangeRgb = "FF6100";
    static constexpr const char* StrawberryRgb = "872657";
    static constexpr const char* MonsterColor = "EEE048";
    static constexpr const char* EliteColor = "EEE048";
    // The glow around items, by quality.
    static const std::vector<std::string> QuaPfxs;

    static void Describe(engine::Type<HPBar>& type);

    // Set by the template. The parent of `ValueImage` is the frame of the bar. After a loss of health `MoveImage`
    // follows in `AniBaseTime` seconds, plus `AniTime` times the share of the bar that was lost.
    engine::Ref<engine::Image> ValueImage, MoveImage;
    engine::Ref<engine::Text> LordText, NameText;
    engine::Ref<engine::Image> PkLogo, ImageHeroTitle;
    float AniTime = 0.2f;
    float AniBaseTime = 0.3f;

    engine::Ref<engine::SceneObject> m_Owner;
    engine::Ref<engine::Transform> BindNode;  // the node over which the bar hangs
    ActorType BarType = AT_NONE;              // the kind of character to whose pool it belongs
    int64_t Health = 0;                       // the character's health by the last event

    // Shows the name and the health of `owner` from now on. Only the bar of a boss has sections.
    virtual void Init(engine::SceneObject* owner, float healthShare, int32_t sectionCount, bool animated);
    // Shows this share of the health, 0 to 1. With `animated`, a lost part disappears slowly.
    virtual void SetValue(float healthShare, bool animated);
    virtual void UpdateHPShow();
    virtual void SetPetLevel(ActorObj* actor);
    void UpdatePosition() override;
    // Puts the bar over the node with this path below `owner`, else over the owner itself.
    void SetBindNode(engine::SceneObject* owner, const std::string& nodePath);

    // Colours the main player's name by his own PK status. The function below colours another player's name and bar by
    // whether he is a friend or an enemy.
    void InitPKStatus(int32_t status);
    void InitPKStatus(OtherPlayer* player);
    void ChangeFaction(int32_t camp);
    // Shows a title by its picture. An empty text removes the title.
    void ChangeHeroTitle(const std::string& strIcon);
    void SetNameTextValue(const std::string& rgb);
    void SetHpImageType(bool isPk);
    float Value() const { return m_CurValue; }

    void OnCreated() override;
    void OnFrame() override { UpdateHPShow(); }

protected:
    // Returns a share between 0 and 1, whatever the server's figures give.
    static float ClampShare(float value);
    static void SetFillAmount(const engine::Ref<engine::Image>& image, float share);
    static void SetLabelText(const engine::Ref<engine::Text>& label, const std::string& text);

    engine::Ref<engine::RectTransform> SelfRT;
    float m_CurValue = 0;   // the share of health that is left
    float m_MoveValue = 0;  // the share that the trailing fill shows
    float m_AniSpeed = 0;   // the share by which the trailing fill shrinks in a second

private:
    // Returns the name that a player has chosen, with dots at the end if it is too long to stand over a head. Measures
    // it in `NameText`, whose text has to be set afterwards.
    std::string ShortenName(const std::string& name);
    void ShowNameAndTitle(ActorObj& actor);
    void SetHealthVisible(bool shown);
    void ChangeTitleIfAny(int32_t titleId);

    std::string lordName, playerName;
    int32_t playerLvl = 1;
    bool self = false;  // the bar looks like that of the main player
    engine::Ref<StatueObj> statueObj;
    // The fill's picture in the template, and whether the bar is visible there. Other players' bars are visible in any
    // case.
    engine::Ptr<engine::Sprite> templateFillSprite;
    bool templateShowsBar = false;
};

}  // namespace QEND
