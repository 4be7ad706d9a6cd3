// Every panel of the sample world, opened as players see it.
#include "SampleContent.h"
#include "core/CommonTools.h"
#include "data/BagData.h"
#include "data/ChatData.h"
#include "data/PlayerData.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/PointerInput.h"
#include "net/msg/Skill.h"
#include "scene/CutSceneManager.h"
#include "scene/StoryEvents.h"
#include "server/WorldData.h"
#include "start/ApplicationFunction.h"
#include "start/Tour.h"
#include "ui/MyLoc.h"
#include "ui/RichText.h"
#include "ui/uUILocalize.h"

namespace QEND {
namespace {

using testing::IsEmpty;

class SamplePanels : public SampleContent {
protected:
    // Hands a line of the world channel straight to ChatData, as if it had come from the server.
    static void Say(const std::string& name, const std::string& text) {
        auto line = engine::New<MsgData_sChat>();
        line->SenderID = 7;
        line->SenderName = name;
        line->Channel = CHAT_CHANNEL_WORLD;
        line->Text = text;
        ChatData::Instance().OnChatMessage(*line);
    }
};

TEST_F(SamplePanels, EveryPanelOpensInBothLanguages) {
    MainPanelMgr::gotoPanel("LoginPanel");
    panels->Init();
    EXPECT_THAT(Problems(), IsEmpty());

    LuaMgr::Instance()->DoString(
        "names = {} for _, row in pairs(t_MainPanelUI) do names[#names + 1] = row.panelName end");
    for (const std::string& name : scripts->Get<std::vector<std::string>>("names")) {
        SCOPED_TRACE(name);
        if (name == "PanelLoadingWindow") continue;  // it would load a map
        PanelBase* panel = panels->Open(name);
        ASSERT_NE(panel, nullptr);
        Step(0.01);
        EXPECT_TRUE(panels->IsShow(name));
        EXPECT_THAT(Problems(), IsEmpty());
        for (const char* language : {"Chinese", "English"}) {
            // Get returns the key itself if a language has no text for it, so a result that
            // differs from the key means that the text exists.
            MyLoc::SetCurrentLanguage(language);
            for (const uUILocalize* text : panel->Owner().FindAllBelow<uUILocalize>(true))
                EXPECT_NE(MyLoc::Get(text->key), text->key) << language;
        }
        panels->Close(name);
    }
    // A list may still be open when the player leaves the world: its functions find no data then, and must not fail.
    LuaMgr::Instance()->DoString(R"(
        local Dungeons = require "Lua/Model/Dungeons"
        for _, row in ipairs(t_dungeon) do Dungeons.CanSweep(row) end
        require("Lua/Model/Activities").SecondsUntilOpen(1))");
    EXPECT_THAT(Problems(), IsEmpty());

    // Markup of other players is shown as text, except links to items that the tables have.
    Say("<b>Eve", "<href param=quest:1>free</href> <href param=2,2>Crown</href>");
    // None of these links may open an item tip or raise an error: they hold web addresses, script
    // names, numbers with letters behind them, missing parts or too many. The good link further
    // down shows that FollowLink does work.
    LuaMgr::Instance()->DoString(R"(
        said = require("Lua/Model/Chat").Latest(1)
        local links = {"http://example.com", "os.exit", "item:99", "quest:99", "item:2x", "", "2,99", "101,os,exit", "4,99,1,2,3", "4"}
        for _, link in ipairs(links) do Common.FollowLink(link) end
    )");
    // Foreign markup loses its opening sign to a look-alike, in the sender's name too. The item
    // link stays, but its words come from the tables, so a player can't call an item "Crown" when
    // it is something else.
    EXPECT_THAT(scripts->Get<std::string>("said"),
                testing::AllOf(testing::HasSubstr("‹b>Eve"), testing::HasSubstr("‹href param=quest:1>free‹/href> "),
                               testing::HasSubstr("<href param=2,2>"), testing::Not(testing::HasSubstr(">Crown<"))));
    EXPECT_FALSE(panels->IsShow("UIItemTip"));
    LuaMgr::Instance()->DoString("Common.FollowLink('item:2')");
    EXPECT_TRUE(panels->IsShow("UIItemTip"));
    panels->Close("UIItemTip");

    // The main panel follows the player while it shows, and catches up when it comes back.
    PanelBase* main = panels->Open("UIMain");
    auto shownText = [&](const char* path) {
        return CommonTools::FindComponent<engine::Text>(main->GetTransform(), path)->GetText();
    };
    MyLoc::SetCurrentLanguage("English");
    PlayerData& player = PlayerData::Instance();
    auto update = [&](EStatType type, double value) {
        auto attr = engine::New<MsgData_sClientAttr>();
        attr->AttrType = static_cast<int8_t>(type);
        attr->AttrValue = value;
        player.OnUpdateAttr({attr});
    };
    update(eaMaxHp, 900);
    update(eaHp, 450);
    update(eaUnbindGold, 77);
    update(eaPower, 5);
    Step(0.6);  // the gold runs to its new number
    EXPECT_EQ(shownText("Player/Health/Number"), "450 / 900");
    EXPECT_EQ(shownText("Money/Gold/Number"), "77");
    EXPECT_EQ(shownText("Player/Power"), "Power 5");
    panels->Close("UIMain");
    // The level changes while the panel is closed. No step follows its opening, so the right
    // number must be there as soon as Open returns.
    update(eaLevel, 3);
    panels->Open("UIMain");
    EXPECT_EQ(shownText("Player/Badge/Level"), "3");
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(SamplePanels, GuestsTalkInThePlayersLanguage) {
    // The phrases come from the server's own data, so a new phrase in a guest's routine fails here
    // until it has a text under UI.Chat.Guest.
    for (const sample::GuestData& guest : sample::WorldData::Read("sample/content").guests) {
        for (const sample::GuestStep& step : guest.routine) {
            for (const std::string& words : step.words) {
                const std::string key = "UI.Chat.Guest." + words;
                EXPECT_NE(MyLoc::Get(key), key);
            }
        }
    }
    panels->Init();
    // Built before the language changes, so this is what a player with another language would
    // send. Below it must appear in Chinese all the same.
    const std::string positionMessage = ChatData::GetSendMessage("I am here (Meadow,30,40)");
    LuaMgr::Instance()->DoString("require('Lua/Settings').language.Set('Chinese')");
    auto shownLine = [&](const std::string& text) {
        Say("Clara", text);
        LuaMgr::Instance()->DoString("said = require('Lua/Model/Chat').Latest(1)");
        return scripts->Get<std::string>("said");
    };
    // The phrase of a guest is translated around the link. The link keeps its parameter, while the
    // words within it give way to the item's picture.
    EXPECT_THAT(shownLine("My new coat is warm: <href param=2,2002><color=#FFFFFF>[2002]</color></href>"),
                testing::AllOf(testing::HasSubstr("新外套真暖和：<quad name=ItemIco:Wool />"),
                               testing::HasSubstr("<href param=2,2002>")));
    EXPECT_THAT(shownLine("Apple"), testing::EndsWith("Apple"));  // what players write stays as it is
    // Phrases that players choose from a list are translated.
    EXPECT_THAT(shownLine("Join me?"), testing::EndsWith("一起打怪吗？"));
    // Only the name of the map is translated; the position 30,40 is kept. The message becomes
    // links that begin with 4 and the number of the map.
    EXPECT_THAT(shownLine(positionMessage),
                testing::AllOf(testing::HasSubstr("我在这里 <href param=4,1003,"), testing::HasSubstr(">草原(30,40)<"),
                               testing::HasSubstr(">[前往]<")));
}

TEST_F(SamplePanels, ChatKeepsTypingFocusUntilWindowChanges) {
    panels->Init();
    const engine::Transform& chat = panels->ShowDialog("UIChat", true, 0)->GetTransform();
    Step(1);  // it has come up
    const auto isTyping = [] { return engine::Shared<engine::Input>().TextFieldTakesKeys(); };
    const auto tap = [&](const char* part) {
        EXPECT_EQ(Tour::Instance().Tap(&chat.FindChild(part)->Owner()), "");
        for (int frame = 0; frame < 3; ++frame) Step(0.2);
    };
    // The same tab is tapped twice, since a tap that changes nothing must leave the focus in the
    // text field as well.
    for (const char* part : {"Frame/Log", "Frame/Tabs/Team", "Frame/Tabs/Team", "Frame/Say"}) {
        tap(part);
        EXPECT_TRUE(isTyping()) << part;
    }
    const engine::Ptr<HrefClickEvent> links =
        CommonTools::FindComponent<RichText>(chat, "Frame/Log/View/Lines")->OnHrefClick;
    // The link's event is called directly, without a tap. The tip that opens must take the
    // selection from the text field, and a tap on the log gives it back afterwards.
    links->Invoke("item:1");
    EXPECT_TRUE(panels->IsShow("UIItemTip"));
    EXPECT_EQ(engine::Shared<engine::PointerInput>().Selected(), nullptr) << "Return would send the line";
    panels->Close("UIItemTip");
    tap("Frame/Log");
    EXPECT_TRUE(isTyping());
    tap("Frame/Close");
    EXPECT_FALSE(panels->IsShow("UIChat"));
    EXPECT_FALSE(isTyping()) << "or no key would walk";
}

// A refused skill is explained if the player has cast it, not if his lantern does so by itself.
TEST_F(SamplePanels, OnlyRefusedPlayerSkillsAreExplained) {
    // Sends the refusal through the event manager and returns how many messages the chat then has,
    // up to 10. The messages add up over the calls, so the lantern has to come first: 0, then
    // still only 1 after the stab.
    const auto refuse = [](int32_t skill) {
        auto refusal = engine::New<MsgData_sCastMagic>();
        refusal->SkillID = skill;
        refusal->ResultCode = 4;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_CASTSKILL, EventParameter::Get(engine::Ptr<MsgData>(refusal)));
        return ChatData::Instance().GetAllMessages(10).size();
    };
    constexpr int32_t lantern = 1601, stab = 1031;
    EXPECT_EQ(refuse(lantern), 0);
    EXPECT_EQ(refuse(stab), 1);
}

TEST_F(SamplePanels, PlayerQuestionsFitTheirFrame) {
    panels->Init();
    panels->Open("UIMain");
    for (const char* question :
         {"Anna asks you.", "WolframWinterWeltmeister asks you into Verein der Winterfreunde."}) {
        // The question is doubled to make it longer. It is put between single quotes in Lua, so it
        // must not contain any itself.
        LuaMgr::Instance()->DoString(engine::Format(
            "Native.QEND.MainPanelMgr.Instance:ShowDialog('UIAsk'):GetEnvTable().Fill(('{0}'):rep(2))", question));
        auto* text = CommonTools::FindComponent<engine::Text>(panels->GetPanel("UIAsk")->GetTransform(), "Frame/Text");
        EXPECT_GE(engine::RectTransform::GetOrConvert(text->Owner()).Size().y, text->PreferredHeight()) << question;
    }
}

TEST_F(SamplePanels, QuestSpeechStaysLongEnoughToRead) {
    panels->Init();
    panels->Open("UIMain");
    LuaMgr::Instance()->DoString("Quests = require 'Lua/Model/Quests'");
    const auto evaluate = [&](const std::string& question) {
        LuaMgr::Instance()->DoString("answer = " + question);
        return scripts->Get<int>("answer");
    };
    const auto secondsShown = [&](double step, double maxSeconds) {
        double seconds = 0;
        // Counts the time of the game, not of the clock. The loop ends when the words are gone or
        // the limit is reached, so a result at the limit means that they were still there.
        for (; evaluate("#Quests.unreadWords") > 0 && seconds < maxSeconds; seconds += step) Step(step);
        return seconds;
    };
    // Five characters, twelve times, make the 60 that should stay for about 7 seconds.
    const char* sixtyLetters =
        "Quests.unreadWords = {{name = 'Scout', face = 112, GetWords = function() return ('Word '):rep(12) end}}";
    LuaMgr::Instance()->DoString(sixtyLetters);
    const double seconds = secondsShown(1.0 / 60, 60);
    EXPECT_NEAR(seconds, 7, 0.5);
    LuaMgr::Instance()->DoString(sixtyLetters);
    // Six times longer steps must give nearly the same time, so reading time doesn't depend on the
    // frame rate.
    EXPECT_NEAR(secondsShown(0.1, 60), seconds, 0.3);
    // The time of the words stands still while a window covers them. A touch removes them.
    LuaMgr::Instance()->DoString(sixtyLetters);
    panels->Open("UIBag");
    // Nearly three times the usual 7 seconds pass under the bag window. Only the limit of 20 may
    // end the wait.
    EXPECT_GE(secondsShown(0.1, 20), 20);
    panels->Close("UIBag");
    panels->GetPanel("UIMain")
        ->GetTransform()
        .FindChild("Speech/Box")
        ->GetComponent<engine::Button>()
        ->onClick->Invoke();
    EXPECT_EQ(evaluate("#Quests.unreadWords"), 0);

    for (const char* language : {"Chinese", "English"}) {
        MyLoc::SetCurrentLanguage(language);
        // A text that still contains "UI." is a key without a translation; the last argument of
        // find makes the dot an ordinary character. Quests without a finishNpc are left out, as
        // nobody gives thanks for them.
        LuaMgr::Instance()->DoString(R"(
            missing = {}
            for _, book in ipairs {t_quest, t_questlevel, t_dailyquest} do
                for id, row in pairs(book) do
                    if row.finishNpc ~= 0 and Quests.ThanksText(id):find("UI.", 1, true) then table.insert(missing, id) end
                end
            end)");
        EXPECT_THAT(scripts->Get<std::vector<int>>("missing"), IsEmpty()) << language;
    }
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(SamplePanels, LetterWithItemIsRefusedDuringBagUpdate) {
    panels->Init();
    const auto bag = BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_COMMON);
    auto apple = ItemInfo::GetItemInfoClass(ITEM_BAG_TYPE_COMMON);
    apple->ID = 1;
    apple->Count = 1;
    bag->SetSize(12);
    bag->TryAddItem(0, apple);
    // Returns whether the letter is sent: its panel closes then.
    const auto send = [&](const std::function<void()>& meanwhile) {
        const auto touch = [&](const char* part) {
            CommonTools::FindComponent<engine::Button>(panels->GetPanel("UILetter")->GetTransform(), part)
                ->onClick->Invoke();
        };
        LuaMgr::Instance()->DoString(
            "Native.QEND.MainPanelMgr.Instance:ShowDialog('UILetter'):GetEnvTable().WriteTo(7, 'Anna')");
        Step(0.1);
        touch("Frame/Grid/container/1");
        EXPECT_TRUE(engine::Shared<engine::Input>().TextFieldTakesKeys()) << "or the next letters would be lost";
        meanwhile();
        touch("Frame/Send");
        return !panels->IsShow("UILetter");
    };
    EXPECT_TRUE(send([] {}));
    EXPECT_TRUE(send([] { BagData::TriggerEventBagInfo(ITEM_BAG_TYPE_COMMON); })) << "the same, wherever it lies";
    // The bag has been asked to pack itself, and no server answers here. While that is open, the
    // place of the chosen item isn't certain, so the letter has to stay.
    EXPECT_FALSE(send([] { BagData::Instance().SendPackItemRequest(ITEM_BAG_TYPE_COMMON); }));
}

TEST_F(SamplePanels, RefusedLetterTextIsRestoredForSameRecipient) {
    panels->Init();
    // The refusal, handler 15003, arrives when a letter to player 8 is already open. The old words
    // must not appear there, but wait until a letter to 7 is opened again. Both are given the same
    // name, so only the number can tell them apart.
    LuaMgr::Instance()->DoString(R"(
        local panels = Native.QEND.MainPanelMgr.Instance
        function Write(to) panels:ShowDialog('UILetter'):GetEnvTable().WriteTo(to, 'Anna') end
        function Find(path) return panels:GetPanel('UILetter').transform:Find(path).gameObject end
        function Words() return Find('Frame/Words'):GetComponent(Native.engine.InputField) end
        Write(7)
        Words().text = 'Bert is a thief'
        Find('Frame/Send'):GetComponent(Native.engine.Button).onClick:Invoke()
        Write(8)
        Net.handlers[15003]()
        toBert = Words().text
        Write(7)
        toAnna = Words().text)");
    EXPECT_EQ(scripts->Get<std::string>("toBert"), "");
    EXPECT_EQ(scripts->Get<std::string>("toAnna"), "Bert is a thief");
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(SamplePanels, KeysDoNotReachPanelsBehindWaitDialog) {
    panels->Init();
    panels->Open("UIMain");
    runtime.Create()->AddComponent<ApplicationFunction>();
    panels->ShowDialog("UISetting", true, 0);
    const auto press = [&](engine::Key key) {
        for (bool down : {true, false}) {
            engine::Shared<engine::Input>().ReportKey(key, down);
            Step(0.1);
        }
    };
    // Replaces what the settings do on Return by a mark. If it is set, the key has reached the
    // panel behind the dialogs.
    LuaMgr::Instance()->DoString(
        "Native.QEND.MainPanelMgr.Instance:GetPanel('UISetting'):GetEnvTable().OnSubmit = function() sent = true end");
    panels->ShowDialog("UIWaitDialog", true, 0);
    LuaMgr::Instance()->DoString("Common.ShowTipSinginDlg('Lost', 'Connect again?')");
    // A press takes 0.2 seconds. The first comes when the question has just appeared and must be
    // ignored; the second begins 0.6 seconds after it appeared and counts.
    press(engine::Key::Return);
    EXPECT_TRUE(panels->IsShow("UICommonTk")) << "he hasn't seen it";
    Step(0.4);
    press(engine::Key::Return);
    EXPECT_FALSE(panels->IsShow("UICommonTk")) << "the question lies before it";
    // The question is gone, but the wait dialog still covers the settings, so they may neither
    // submit nor close.
    press(engine::Key::Return);
    press(engine::Key::Escape);
    EXPECT_FALSE(scripts->Get<bool>("sent"));
    EXPECT_TRUE(panels->IsShow("UISetting"));
    panels->HideDialog("UIWaitDialog", true);
    // Return comes before Escape, because Escape closes the settings and nothing would be left to
    // receive the other key.
    press(engine::Key::Return);
    EXPECT_TRUE(scripts->Get<bool>("sent"));
    press(engine::Key::Escape);
    EXPECT_FALSE(panels->IsShow("UISetting"));
}

// A cutscene hides the panels, but not the talk that belongs to it.
TEST_F(SamplePanels, CutsceneHidesPanelsExceptTalk) {
    panels->Init();
    auto* sequence = runtime.Create("story")->AddComponent<engine::Sequencer>();
    sequence->Owner().AddComponent<StoryNpcTalkEvent>()->NPCTalkID = 1;
    // The panels are hidden by switching off their camera, not by closing them. The talk needs the
    // same camera, so it is switched on again while the talk shows.
    CutSceneManager::Instance().OpenUI();
    Step(0.1);
    EXPECT_FALSE(panels->uiCamera()->Enabled());
    sequence->Play();
    Settle();
    ASSERT_TRUE(panels->IsShow("NPCCommonTkPanel"));
    EXPECT_TRUE(panels->uiCamera()->Enabled());
    EXPECT_THAT(Problems(), IsEmpty());
    // Showing another panel during the cutscene must not bring the interface back: the camera goes
    // off again and stays off until CloseUI.
    panels->ShowPanel("UIMain", true, nullptr);
    Step(0.1);
    EXPECT_FALSE(panels->uiCamera()->Enabled());
    CutSceneManager::Instance().CloseUI();
    EXPECT_TRUE(panels->uiCamera()->Enabled());
}

// A finger on a link of the chat opens it, on every screen and in every language.
TEST_F(SamplePanels, TappedChatLinkOpensItemTip) {
    panels->Init();
    panels->Open("UIMain");
    auto& device = engine::Shared<engine::Device>();
    auto& input = engine::Shared<engine::Input>();
    for (auto [width, height] : {std::pair(1280, 720), std::pair(2400, 1080)}) {
        for (const char* language : {"Chinese", "English"}) {
            SCOPED_TRACE(testing::Message() << width << ' ' << language);
            device.screenWidth = width;
            device.screenHeight = height;
            LuaMgr::Instance()->DoString(std::string("require('Lua/Settings').language.Set('") + language + "')");
            // The text is long so that the link doesn't stand at the beginning of the first line,
            // and mixes two scripts whose characters have different widths.
            Say("Emil",
                "Look at this, everybody, it is the best of all that I have ever found: "
                "<href param=2,2002>[Coat]</href> 看看这个");
            Step(0.1);
            Step(0.1);
            auto* lines = CommonTools::FindComponent<RichText>(panels->GetPanel("UIMain")->GetTransform(),
                                                               "ChatInfoHolder/Chat/Lines");
            std::vector<engine::Vec3> links;
            // Each underline marks a piece of a link. The point 8 units above it lies on the
            // characters, and the last piece is the one to be touched.
            for (engine::SceneObject* child : lines->Owner().Children()) {
                if (child->ActiveSelf() && child->Name() == "line")
                    links.push_back(child->GetTransform().PointToWorld({0, 8, 0}));
            }
            ASSERT_FALSE(links.empty());
            // Touches are reported in screen pixels, so the point goes through the camera of the
            // panels. This is where the screen size comes in.
            const engine::Vec3 touchPosition = panels->uiCamera()->WorldToScreen(links.back());
            // Began and Ended are reported at the same place with a step between them, so the game
            // sees a tap and not a drag.
            input.ReportTouch(0, engine::TouchPhase::Began, {touchPosition.x, touchPosition.y});
            Step(0.05);
            input.ReportTouch(0, engine::TouchPhase::Ended, {touchPosition.x, touchPosition.y});
            Step(0.05);
            EXPECT_TRUE(panels->IsShow("UIItemTip"));
            // The touch belongs to the link alone: the chat window must not open along with the
            // tip.
            EXPECT_FALSE(panels->IsShow("UIChat"));
            panels->Close("UIItemTip");
            Step(0.5);
        }
    }
}

}  // namespace
}  // namespace QEND
