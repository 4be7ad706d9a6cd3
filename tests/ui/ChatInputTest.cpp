// The chat's input field: the player sees "[Sword]" in it, and sends a link to that item.
#include "ui/ChatInput.h"

#include "PanelWorld.h"
#include "engine/input/Input.h"
#include "engine/ui/InputField.h"

namespace QEND {
namespace {

// Both components sit on one object: the tests edit the text through the field and read what would
// be sent through the input.
class ChatLinks : public PanelWorld {
protected:
    ChatLinks() {
        engine::SceneObject* object = runtime.Create();
        field = object->AddComponent<engine::InputField>();
        input = object->AddComponent<ChatInput>();
    }
    engine::InputField* field;
    ChatInput* input;
};

TEST_F(ChatLinks, OnlyIntactItemNamesAreSentAsLinks) {
    struct Case {
        const char* text;  // replaces the text "剑 [Sword]", whose brackets stand for "<0-4>"
        const char* sent;
    };
    // A link follows its name when the text around it changes, as in "my 剑 [Sword]", where the
    // name starts at character 5 instead of 2. A wrong, extra or missing letter within the name
    // turns it into plain text.
    const Case cases[] = {{"剑 [Sword]!", "剑 <0-4>!"},
                          {"my 剑 [Sword]", "my 剑 <0-4>"},
                          {"剑[Sword]", "剑<0-4>"},
                          {"剑 [Swxrd]", "剑 [Swxrd]"},
                          {"剑 [Swoord]", "剑 [Swoord]"},
                          {"剑 [Swd]", "剑 [Swd]"},
                          {"剑 ", "剑 "},
                          {"something quite different", "something quite different"}};
    for (const Case& testCase : cases) {
        // Starts each case from an empty field, so that nothing of the case before it remains.
        field->SetText("");
        field->SetText("剑 ");
        input->AddExtraInfo("[Sword]", "<0-4>");
        EXPECT_EQ(input->GetSendText(), "剑 <0-4>");
        field->SetText(testCase.text);
        EXPECT_EQ(input->GetSendText(), testCase.sent);
    }
}

TEST_F(ChatLinks, LinksSurviveEditsAroundThem) {
    input->AddExtraInfo("[A]", "<0-1>");
    field->SetText("[A] and ");
    input->AddExtraInfo("[B]", "<0-2>");
    field->SetText("[A] and not [B]");
    EXPECT_EQ(input->GetSendText(), "<0-1> and not <0-2>");
    // Removing "[A]" drops its link and moves "[B]" from character 12 to 9, where its own link
    // must still be found.
    field->SetText(" and not [B]");
    EXPECT_EQ(input->GetSendText(), " and not <0-2>");
}

TEST_F(ChatLinks, BackspaceRemovesSmileyBeforeCaret) {
    // The smileys look alike, so only the text to send tells which one is gone: with the caret at
    // 1 the first is removed and "{2}" remains.
    for (size_t caret : {1, 2}) {
        field->SetText("");
        input->AddExtraInfo("☺", "{1}");
        input->AddExtraInfo("☺", "{2}");
        field->Focus();
        field->SetCaret(caret);
        engine::Shared<engine::Input>().ReportText("\b");
        Step(0.02);
        EXPECT_EQ(input->GetSendText(), caret == 1 ? "{2}" : "{1}");
    }
}

}  // namespace
}  // namespace QEND
