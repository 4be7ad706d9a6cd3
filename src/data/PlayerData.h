// The main player's data: who he is, what he is worth and wears, whom he may fight. Each feature's data has a manager
// of its own (DataMgr.h); scripts reach them all from here.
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
    // Of the server's EStatType; -1 for everything else that it counts.
    static int32_t GetCurrencyTypeFromStatType(int32_t type);
};

// Whom the player wants to be able to attack.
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

// What he has come to by fighting others.
enum PKStatus : int32_t { PK_STATUS_NONE, PK_STATUS_NEWBIE, PK_STATUS_RED, PK_STATUS_GRAY, PK_STATUS_PROTECT };

class PlayerData : public DataMgr<PlayerData> {
public:
    static void Describe(engine::Type<PlayerData>& type);

    // Hears of the server, and has the managers and the scripts do so; for each new connection.
    void RegisterNetMsg();
    // Only FunctionData stops hearing: all others go on.
    void UnregisterNetMsg();

    int64_t RoleID = 0;  // 0 until the server has told who plays
    int32_t Icon = 0;
    int32_t ServerGroup = 0;  // the number of the server in the player's full name, 0 without one
    int32_t ShenBingId = 0;   // the divine weapon that the model shows
    int32_t TeleportFreeTime = 0;
    int32_t CurPKMode = PKMode::PK_MODE_PEACE;
    int32_t SelfPK = 0;  // goes back to the server with each change of the mode
    int32_t CurPKState = PKStatus::PK_STATUS_NONE;
    int64_t MagicGardenPower = 0;
    float LastNoteSwitchPKTime = 0;  // when he was last reminded of the mode, in real seconds since the start
    int32_t ReviceHideLessTime = 0;  // seconds that the countdown after his death has left
    engine::Vec3 PathTarget;         // where MoveToPos has led him last

    const engine::Ptr<QEND::BaseAttr> BaseAttr = engine::New<QEND::BaseAttr>();

    int32_t Job() const { return BaseAttr->Prof(); }
    void SetJob(int32_t job) { BaseAttr->SetProf(job); }

    // By CurrencyType. Another number is an error in the log, reads as 0 and stores nothing.
    int64_t GetCurrency(int32_t type) const;
    void SetCurrency(int32_t type, int64_t num);
    int64_t GetCurrencyByStatType(int32_t serverType) const;
    // What he can pay with where bound money counts too.
    int64_t GetBindDiomandCost() const;

    // Whether the rules let the main player attack this one.
    bool IsCanAttack(const OtherPlayer& player) const;

    // Sends the main player to a place, through portals if need be; map 0 is the one that he is in. False when nobody
    // can stand there.
    bool MoveToPos(const engine::Vec3& end, int32_t mapId, int32_t near);

    // The mode changes when the server answers.
    void SendSetPKRuleRequest(int32_t id);
    void SendUseAttrDanRequest(int32_t type);

    // The server tells these figures of the main player anew.
    void OnUpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs);
    // One part of his look, by EModelChange.
    void OnShowChanged(int32_t type, int32_t value);

    // The server sends names as "[12]Anna". Gives the name and writes the number into `server`; a name that does not
    // begin so is given as it is, with server 0.
    static std::string GetPlayerName(const std::string& sname, int32_t& server);
    // The same without the number.
    static std::string PlainName(const std::string& sname);

    // The models of what he wears; 0 when there is none.
    int32_t GetDressModelID() const;
    int32_t GetWeaponModelID() const;
    int32_t GetWingModelID() const;
    int32_t GetZhanNuModelID() const;
    // Where he stands; none before the first map.
    engine::Transform* GetPlayer() const;

private:
    template <class T>
    T& Manager() const {
        return T::Instance();
    }
    static void DescribeManagers(engine::Type<PlayerData>& type);
    static void RegisterManagers();

    void OnTeleportFreeTime(MsgData_sTeleportFreeTime& msg);
    void OnInitData(MsgData_sMeInfo& msg);
    void OnInitWorldlevel(MsgData_sWorldLevel& msg);
    void OnPowerChange(MsgData_sModleFightChange& msg);
    void OnSetPKRule(MsgData_sSetPKRule& msg);
    void OnGameEventEnterScene(GameEvent ge, EventParameter* parameter);
    void OnPlayerShowChanged(MsgData_sPlayerShowChanged& msg);
    void OnBagChange(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);
    void ForgetFigures();
    // Tells what has changed since `before`: his body, and everybody by events. Panels show the gains since `from`.
    void TellFigures(const QEND::BaseAttr& before, QEND::BaseAttr& from, bool paid);

    // A function of the scripts' table "ModelManager", when they have it.
    static void CallModelManager(const char* function);
    void Wear(int32_t& shown, int32_t item, int32_t fashion, int32_t look);
    template <auto member>
    const auto& Look() const {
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
    bool mInit = false;                                                  // the player has been in a scene
    std::array<bool, static_cast<size_t>(BasicAttrEnum::Max)> m_told{};  // the figures that have come for this role
    std::optional<double> m_allToldBy;  // when he has been told all that he came into the world with
};

}  // namespace QEND
