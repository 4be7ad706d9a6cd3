// The main player's letters, with the items that are attached until he takes them.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Social.h"

namespace QEND {

// An item that is attached to a letter.
struct MailItemVo : engine::Record {
    static void Describe(engine::Type<MailItemVo>& type);
    int32_t itemid = 0;
    int64_t itemcount = 0;
};

// The content of a letter that the player has opened.
struct OpenMailResult : engine::Record {
    static void Describe(engine::Type<OpenMailResult>& type);

    std::string GetContnet() const { return contnet; }
    int32_t GetItemCount() const;

    FixedText<512> contnet;
    std::array<engine::Ptr<MailItemVo>, 8> items;
};

// One letter.
struct MailVo : engine::Record {
    static void Describe(engine::Type<MailVo>& type);

    std::string GetTitle() const { return mailtitle; }
    // Returns when the letter was sent, in the device's time zone.
    engine::DateTime GetSendTime() const;

    int64_t id = 0;
    int8_t read = 0;
    int8_t item = 0;  // 1: there are items that can be taken
    int64_t sendTime = 0;
    int64_t leftTime = 0;
    FixedText<50> mailtitle;
    int32_t mailTxtId = 0;
    engine::Ptr<OpenMailResult> openMail;
};

class MailDataMgr : public DataMgr<MailDataMgr> {
public:
    static void Describe(engine::Type<MailDataMgr>& type);

    void ResisterMsg();
    void ReSet() { ResetData(); }

    std::map<int64_t, engine::Ptr<MailVo>> Mail;

    void UpdateMailVo(const MsgData_sMailVo& item);
    // Returns a letter. For one that the player does not have, returns a new record, which is not kept.
    engine::Ptr<MailVo> GetMailVo(int64_t id) const;
    // Returns the ids of all letters in the order in which they are shown: unread ones first, then the latest.
    std::vector<int64_t> GetMail() const;

    // Returns whether any letter has items that can be taken.
    bool MainRed() const;
    bool IsCanEnclosure() const { return MainRed(); }
    // Returns whether this letter has items that can be taken.
    bool IsOneEnclosure(int64_t id) const;
    bool IsHaveUnRead() const;

    void GE_GetMailResult(const MsgData_sGetMailResult& list);
    void GE_OpenMailResult(const MsgData_sOpenMailResult& opened);
    void GE_GetMailItemResult(const MsgData_sGetMailItemResult& taken);
    void GE_DelMail(const MsgData_sDelMail& deleted);
    void GE_NotifyMail(GameEvent, EventParameter*) {}  // does nothing; for scripts

private:
    bool m_isListReceived = false;  // a list has come since the connection was made
};

}  // namespace QEND
