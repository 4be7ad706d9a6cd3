/*
 * Keeps the player's letters by id and answers which ones are unread or hold something to take.
 * Lists from the server fill Mail, and the messages about opening, taking and deleting then change
 * or remove single letters. Those handlers reach a letter through GetMailVo, which gives a
 * stand-alone record for an unknown id, so a late message about a letter that is gone needs no
 * special case and adds nothing to Mail.
 */
#include "data/MailDataMgr.h"

#include <algorithm>

#include "core/EventNames.h"
#include "engine/time/DateTime.h"

namespace QEND {

void MailItemVo::Describe(engine::Type<MailItemVo>& type) {
    type.Constructor().ScriptOnlyFields<&MailItemVo::itemid, &MailItemVo::itemcount>();
}

void OpenMailResult::Describe(engine::Type<OpenMailResult>& type) {
    type.Constructor()
        .ScriptOnlyFields<&OpenMailResult::contnet, &OpenMailResult::items>()
        .Methods<&OpenMailResult::GetContnet, &OpenMailResult::GetItemCount>();
}

int32_t OpenMailResult::GetItemCount() const {
    // Slots can be empty, since GE_OpenMailResult leaves gaps, so the size of the list would not
    // be the number of items.
    return static_cast<int32_t>(std::ranges::count_if(
        items, [](const auto& item) { return item && item->itemid != 0 && item->itemcount != 0; }));
}

void MailVo::Describe(engine::Type<MailVo>& type) {
    type.Constructor()
        .ScriptOnlyFields<&MailVo::id, &MailVo::read, &MailVo::item, &MailVo::sendTime, &MailVo::leftTime,
                          &MailVo::mailtitle, &MailVo::mailTxtId, &MailVo::openMail>()
        .Methods<&MailVo::GetTitle, &MailVo::GetSendTime>();
}

engine::DateTime MailVo::GetSendTime() const { return engine::DateTime::LocalFromUnix(sendTime); }

void MailDataMgr::Describe(engine::Type<MailDataMgr>& type) {
    using Self = MailDataMgr;
    type.StaticProperties<&Self::Instance>()
        .ScriptOnlyFields<&Self::Mail>()
        .Methods<&Self::UpdateMailVo, &Self::GetMailVo, &Self::GetMail, &Self::MainRed, &Self::IsCanEnclosure,
                 &Self::IsOneEnclosure, &Self::IsHaveUnRead, &Self::ReSet, &Self::ResisterMsg, &Self::GE_NotifyMail>();
    DescribeHandlers<&Self::GE_GetMailResult, &Self::GE_OpenMailResult, &Self::GE_GetMailItemResult, &Self::GE_DelMail>(
        type);
}

void MailDataMgr::ResisterMsg() {
    // Resetting the flag makes the next list replace the letters instead of adding to them.
    m_isListReceived = false;
    RegisterHandler<&MailDataMgr::GE_GetMailResult>(GameEvent::GE_GetMailResult);
    RegisterHandler<&MailDataMgr::GE_OpenMailResult>(GameEvent::GE_OpenMailResult);
    RegisterHandler<&MailDataMgr::GE_GetMailItemResult>(GameEvent::GE_GetMailItemResult);
    RegisterHandler<&MailDataMgr::GE_DelMail>(GameEvent::GE_DelMail);
    RegisterHandler<&MailDataMgr::GE_NotifyMail>(GameEvent::GE_NotifyMail);
    RegisterHandler<&MailDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

void MailDataMgr::UpdateMailVo(const MsgData_sMailVo& item) {
    // The new record has no opened content, so a letter that is listed again loses what openMail
    // held until it is opened again.
    auto mail = engine::New<MailVo>();
    mail->id = item.id;
    mail->read = item.read;
    mail->item = item.item;
    mail->sendTime = item.sendTime;
    mail->leftTime = item.leftTime;
    mail->mailtitle = item.mailtitle;
    mail->mailTxtId = item.mailTxtId;
    Mail[item.id] = mail;
}

engine::Ptr<MailVo> MailDataMgr::GetMailVo(int64_t id) const {
    if (auto known = Lookup(Mail, id)) return known;
    // This record isn't put into Mail: changes to it are lost once the caller drops it.
    auto mail = engine::New<MailVo>();
    mail->id = id;
    return mail;
}

std::vector<int64_t> MailDataMgr::GetMail() const {
    // Plain pointers are enough for sorting, because Mail keeps the letters alive and isn't
    // changed in this method.
    std::vector<const MailVo*> sorted;
    for (const auto& [id, mail] : Mail) {
        if (mail) sorted.push_back(mail.Get());
    }
    std::ranges::stable_sort(sorted, [](const MailVo* a, const MailVo* b) {
        // Unread letters come first, and within each group the newest. Letters sent at 100
        // (unread), 300 (read) and 200 (unread) come out as 200, 100, 300. Equal ones keep the
        // order of Mail.
        return a->read != b->read ? a->read < b->read : a->sendTime > b->sendTime;
    });
    std::vector<int64_t> ids;
    for (const MailVo* mail : sorted) ids.push_back(mail->id);
    return ids;
}

bool MailDataMgr::MainRed() const {
    return std::ranges::any_of(Mail, [](const auto& entry) { return entry.second && entry.second->item == 1; });
}

bool MailDataMgr::IsOneEnclosure(int64_t id) const { return GetMailVo(id)->item == 1; }

bool MailDataMgr::IsHaveUnRead() const {
    // This looks at the read mark alone; whether a letter still holds items is the matter of
    // MainRed.
    return std::ranges::any_of(Mail, [](const auto& entry) { return entry.second && entry.second->read == 0; });
}

void MailDataMgr::GE_GetMailResult(const MsgData_sGetMailResult& list) {
    // The first list after a connect is complete: letters may have gone while the connection was lost. Later lists add
    // to it.
    if (!std::exchange(m_isListReceived, true)) Mail.clear();
    for (const auto& item : WithoutGaps(list.items)) UpdateMailVo(*item);
}

void MailDataMgr::GE_OpenMailResult(const MsgData_sOpenMailResult& opened) {
    auto mail = GetMailVo(opened.id);
    mail->read = 1;
    mail->item = opened.item;
    mail->openMail = engine::New<OpenMailResult>();
    mail->openMail->contnet = opened.contnet;
    // Items keep their slot numbers: with slot 0 empty, the item of slot 1 still lands in slot 1.
    for (size_t i = 0; i < opened.items.size(); ++i) {
        if (!opened.items[i]) continue;
        auto& item = mail->openMail->items[i] = engine::New<MailItemVo>();
        item->itemid = opened.items[i]->itemid;
        item->itemcount = opened.items[i]->itemcount;
    }
}

void MailDataMgr::GE_GetMailItemResult(const MsgData_sGetMailItemResult& taken) {
    constexpr int8_t refused = -1;
    for (const auto& item : WithoutGaps(taken.items)) {
        // A refusal leaves the letter as it was, so its items can still be asked for. Any other
        // result becomes the letter's new item state, which MainRed and IsOneEnclosure compare
        // with 1.
        if (item->result != refused) GetMailVo(item->id)->item = item->result;
    }
}

void MailDataMgr::GE_DelMail(const MsgData_sDelMail& deleted) {
    // Erasing by id does nothing for a letter that is already gone.
    for (const auto& item : WithoutGaps(deleted.items)) Mail.erase(item->id);
}

}  // namespace QEND
