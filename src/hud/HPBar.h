// What stands over a character's head: its name in the colour of what it is to the player, its title, and how much of
// its health is left. HPBarManager hands the bars out and tells them what changes; `HPBarBoss` is that of bosses.
#pragma once

#include "actor/ActorType.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "hud/OverWorld.h"

namespace QEND {

class ActorObj;
class OtherPlayer;
class StatueObj;

class HPBar : public OverWorld {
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

    // For the template. The parent of `ValueImage` is the frame of the bar, and the trailing fill follows a loss of
    // health within `AniBaseTime` and `AniTime` for a whole bar, in seconds.
    engine::Ref<engine::Image> ValueImage, MoveImage;
    engine::Ref<engine::Text> LordText, NameText;
    engine::Ref<engine::Image> PkLogo, ImageHeroTitle;
    float AniTime = 0.2f;
    float AniBaseTime = 0.3f;

    engine::Ref<engine::SceneObject> m_Owner;
    engine::Ref<engine::Transform> BindNode;  // where it hangs
    ActorType BarType = AT_NONE;              // whose pool it belongs to
    int64_t Health = 0;                       // as last told

    // Shows this one from now on. `num` is the number of sections, for bosses.
    virtual void Init(engine::SceneObject* owner, float value, int32_t num, bool ani);
    // Shares of the health, 0 to 1.
    virtual void SetValue(float v, bool ani);
    virtual void UpdateHPShow();
    virtual void SetPetLevel(ActorObj* actor);
    void UpdatePosition() override;
    // Has it hang at the node of this path below `owner`, else at the owner itself.
    void SetBindNode(engine::SceneObject* owner, const std::string& name);

    // The colours: the main player's by his own PK status, another player's by what he is to the main one.
    void InitPKStatus(int32_t status);
    void InitPKStatus(OtherPlayer* player);
    void ChangeFaction(int32_t iCamp);
    // An empty text takes the title away.
    void ChangeHeroTitle(const std::string& strIcon);
    void SetNameTextValue(const std::string& rgb);
    void SetHpImageType(bool isPk);
    float Value() const { return m_CurValue; }  // the share of the health

    void OnCreated() override;
    void OnFrame() override { UpdateHPShow(); }

protected:
    // A share that can be shown, whatever the server's figures make of it.
    static float Share(float value);
    static void Fill(const engine::Ref<engine::Image>& image, float share);
    static void Write(const engine::Ref<engine::Text>& label, const std::string& text);

    engine::Ref<engine::RectTransform> SelfRT;
    float m_CurValue = 0;   // the health
    float m_MoveValue = 0;  // the trailing fill
    float m_AniSpeed = 0;   // of that, a second

private:
    void ShowName(ActorObj& actor);
    void ShowFrame(bool shown);
    void ShowTitle(int32_t id);

    std::string lordName, playerName;
    int32_t playerLvl = 1;
    bool self = false;  // looks like that of the main player
    engine::Ref<StatueObj> statueObj;
    // What the template has. Other players' bars have a frame in any case.
    engine::Ptr<engine::Sprite> usualFill;
    bool hasFrame = false;
};

}  // namespace QEND
