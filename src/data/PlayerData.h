// The main player's data: who he is, his attributes, money and looks, and whom he may fight. Each feature's data has a
// manager of its own, which is derived from DataMgr. Scripts reach all of them from here:
// `PlayerData.Instance.BagData`.
#pragma once

#include "actor/BaseAttr.h"
#include "data/DataMgr.h"

namespace QEND {

class OtherPlayer;
struct MsgData_sClientAttr;
struct MsgData_sMeInfo;
struct MsgData_sModleFightChange;
struct MsgData_sPlayerShowChanged;
struct MsgData_sSetPKRule;
struct MsgData_sTeleportFreeTime;
struct MsgData_sWorldLevel;

// The player's kinds of money.
struct CurrencyType {
    enum : int32_t {
        CURRENCY_TYPE_BIND_GOLD,
        CURRENCY_TYPE_UNBIND_GOLD,
        CURRENCY_TYPE_BIND_MONEY,
        CURRENCY_TYPE_UNBIND_MONEY,
        CURRENCY_TYPE_HONOR_MONEY,
        CURRENCY_TYPE_LingZhi_MONEY,
        CURRENCY_TYPE_Rongyao_MONEY,
        CURRENCY_TYPE_GUBI_MONEY,
        CURRENCY_TYPE_NUMBER
    };
    static void Describe(engine::Type<CurrencyType>& type);
    // Returns the currency for a value of the server's EStatType; -1 if that is no currency.
    static int32_t GetCurrencyTypeFromStatType(int32_t type);
};

// The players whom the main player wants to be able to attack.
enum PKMode : int32_t {
    PK_MODE_PEACE,
    PK_MODE_TEAM,
    PK_MODE_GUILD,
    PK_MODE_SERVER,
    PK_MODE_CAMP,
    PK_MODE_EVIL,
    PK_MODE_ALL,
    PK_MODE_CUSTOM,
    PK_MODE_ALLY
};

// The player's state after fights against other players.
enum PKStatus : int32_t { PK_STATUS_NONE, PK_STATUS_NEWBIE, PK_STATUS_RED, PK_STATUS_GRAY, PK_STATUS_PROTECT };

class PlayerData : public DataMgr<PlayerData> {
public:
    static void Describe(engine::Type<PlayerData>& type);

    // Called for each new connection: registers the handlers of messages and events, also those of the managers and of
    // the scripts.
    void RegisterNetMsg();
    // Removes only the handlers of FunctionData; all others stay.
    void UnregisterNetMsg();

    int64_t RoleID = 0;  // 0 until the server has told which role plays
    int32_t Icon = 0;
    int32_t ServerGroup = 0;  // the number of the server in the player's full name, 0 without one
    int32_t ShenBingId = 0;   // the divine weapon that the model shows
    int32_t TeleportFreeTime = 0;
    int32_t CurPKMode = PKMode::PK_MODE_PEACE;
    int32_t SelfPK = 0;  // sent back to the server with each change of the PK mode
    int32_t CurPKState = PKStatus::PK_STATUS_NONE;
    int64_t MagicGardenPower = 0;
    // When the player was last reminded of the PK mode, in real seconds since the start.
    float LastNoteSwitchPKTime = 0;
    int32_t ReviceHideLessTime = 0;  // seconds that the countdown after the player's death has left
    engine::Vec3 PathTarget;         // the place to which MoveToPos has sent the player last

    const engine::Ptr<QEND::BaseAttr> BaseAttr = engine::New<QEND::BaseAttr>();

    int32_t Job() const { return BaseAttr->Prof(); }
    void SetJob(int32_t job) { BaseAttr->SetProf(job); }

    // Returns the player's money of one kind, which is a CurrencyType. For any other number it returns 0 and logs an
    // error.
    int64_t GetCurrency(int32_t type) const;
    // Changes nothing and logs an error if `type` is no CurrencyType.
    void SetCurrency(int32_t type, int64_t num);
    int64_t GetCurrencyByStatType(int32_t serverType) const;
    // Returns how much the player can pay where bound money counts, too.
    int64_t GetBindDiomandCost() const;

    // Returns whether the rules let the main player attack this one.
    bool IsCanAttack(const OtherPlayer& player) const;

    // Sends the main player to a place, through portals if need be. Map 0 is the present one. Returns false if nobody
    // can stand there. `near` has no effect.
    bool MoveToPos(const engine::Vec3& end, int32_t mapId, int32_t near);

    // Asks for another PKMode. The mode changes only when the server answers.
    void SendSetPKRuleRequest(int32_t mode);
    void SendUseAttrDanRequest(int32_t type);

    // Takes over attributes and money of the main player that the server has sent.
    void OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs);
    // Takes over one part of the player's look; `type` is an EModelChange.
    void OnShowChanged(int32_t type, int32_t value);

    // The server sends names as "[12]Anna". Returns the name and writes the number into `server`. Any other name is
    // returned as it is, with server 0.
    static std::string GetPlayerName(const std::string& sname, int32_t& server);
    // Returns the name without the number.
    static std::string NameWithoutServer(const std::string& fullName);

    // Returns the model of the player's clothes; 0 if there is none.
    int32_t GetDressModelID() const;
    // Returns the model of the player's weapon; 0 if there is none.
    int32_t GetWeaponModelID() const;
    // Returns the model of the player's wings; 0 if there is none.
    int32_t GetWingModelID() const;
    int32_t GetZhanNuModelID() const;
    // Returns the place of the player's body; null before the first map.
    engine::Transform* GetPlayer() const;

private:
    template <class T>
    T& Manager() const {
        return T::Instance();
    }
    static void DescribeManagers(engine::Type<PlayerData>& type);
    static void RegisterManagerHandlers();

    void OnTeleportFreeTime(MsgData_sTeleportFreeTime& msg);
    void OnInitData(MsgData_sMeInfo& msg);
    void OnInitWorldlevel(MsgData_sWorldLevel& msg);
    void OnPowerChange(MsgData_sModleFightChange& msg);
    void OnSetPKRule(MsgData_sSetPKRule& msg);
    void OnGameEventEnterScene(GameEvent ge, EventParameter* parameter);
    void OnPlayerShowChanged(MsgData_sPlayerShowChanged& msg);
    void OnBagChange(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);
    void ResetAttributes();
    // Raises the events for all that has changed since `before`, and updates the player's body. Panels show the gains
    // since `gainBaseline`. `moneyChanged`: money has changed.
    void HandleAttributeChanges(const QEND::BaseAttr& before, const QEND::BaseAttr& gainBaseline, bool moneyChanged);

    // Calls a function of the scripts' table "ModelManager", if they have it.
    static void CallModelManager(const char* function);
    void StoreWornItemAndRaiseEvent(int32_t& lastWornItem, int32_t wornItem, int32_t coveringFashion,
                                    int32_t modelChange);
    template <auto member>
    const auto& BaseAttrField() const {
        return (*BaseAttr).*member;
    }
    template <int32_t type>
    int64_t Currency() const {
        return mCurrency[type];
    }
    template <int32_t type>
    void SetCurrencyOf(int64_t num) {
        mCurrency[type] = num;
    }

    std::array<int64_t, CurrencyType::CURRENCY_TYPE_NUMBER> mCurrency{};
    bool mInit = false;  // the player has been in a scene
    // The attributes that have come for this role.
    std::array<bool, static_cast<size_t>(BasicAttrEnum::Max)> m_receivedAttributes{};
    // The time by which the server has told all that the player had as he came into the world.
    std::optional<double> m_initialDataEndTime;
};

}  // namespace QEND
