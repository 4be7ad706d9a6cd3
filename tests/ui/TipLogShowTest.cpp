// The log viewer shows errors while it is open, and follows new ones only when asked to.
#include "ui/TipLogShow.h"

#include <gtest/gtest.h>

#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// Logs errors before, during and after the time that the viewer is open, and checks that its text
// takes up only those from between Show and Hide, without warnings, and that it changes on a click
// or, with AutoRefresh on, at once.
TEST(TipLogShow, ShowsNewErrorsOnlyWhileOpen) {
    engine::Runtime runtime;
    // An empty sink keeps these deliberate errors out of the real output. It holds beyond this
    // test until it is reset at the end.
    engine::log::SetSink([](engine::Severity, std::string_view) {});
    auto* object = runtime.Create("viewer", engine::TypeOf<engine::RectTransform>());
    auto* viewer = object->AddComponent<TipLogShow>();
    auto* text = runtime.Create("text", engine::TypeOf<engine::RectTransform>())->AddComponent<engine::Text>();
    viewer->LogContent = text;
    viewer->AutoRefresh = runtime.Create("auto")->AddComponent<engine::Toggle>();

    engine::log::Error("before");
    viewer->Show();
    engine::log::Error("first");
    engine::log::Warning("no error");
    // The error is already collected but waits for a refresh.
    EXPECT_EQ(text->GetText(), "");
    viewer->OnRefreshClick();
    EXPECT_EQ(text->GetText(), "Error - first\n");
    viewer->AutoRefresh->SetIsOn(true);
    engine::log::Error("second");
    EXPECT_EQ(text->GetText(), "Error - first\nError - second\n");
    viewer->Hide();
    engine::log::Error("after");
    EXPECT_EQ(text->GetText(), "Error - first\nError - second\n");
    engine::log::SetSink(nullptr);
}

}  // namespace
}  // namespace QEND
