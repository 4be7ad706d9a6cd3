#include "engine/host/ScriptedHost.h"

#include "engine/host/HostError.h"
#include "engine/text/Format.h"
#include "engine/type/Type.h"

namespace engine {
namespace {

constexpr double delaySeconds = 5;
constexpr const char* garbledText = "{?";

}  // namespace

class ScriptedHost::Object : public HostObject {
public:
    Object(ScriptedHost& host, std::string name) : host_(&host), name_(std::move(name)) {}
    Value Call(std::string_view method, std::span<const Value> arguments) override {
        auto& calls = host_->calls_;
        if (calls.size() == 1000) calls.erase(calls.begin(), calls.begin() + 500);
        auto& call = calls.emplace_back(name_, std::string(method));
        for (const Value& argument : arguments) {
            const bool isRecord = argument.GetKind() == Value::Kind::Record && argument.RecordPtr();
            const auto* object = isRecord ? dynamic_cast<const Object*>(&*argument.RecordPtr()) : nullptr;
            // Kept by its name: the object holds this host, so the host would never be freed if it held the object.
            call.arguments.push_back(object ? Value(object->name_) : argument);
        }
        return host_->Answer(name_, method, arguments);
    }
    Value Get(std::string_view field) override { return host_->Answer(name_, field, {}); }

private:
    Ptr<ScriptedHost> host_;
    std::string name_;
};

Ptr<ScriptedHost> ScriptedHost::Start(Host& host, std::string_view fileText) {
    auto scripted = New<ScriptedHost>(host, fileText);
    std::string activity = scripted->script_.Text("activity", "");
    if (!activity.empty()) scripted->script_.At("classes").At(activity);
    host.findActivity = [scripted, activity] { return scripted->CreateObjectIfKnown(activity); };
    host.findClass = [scripted](const std::string& name) { return scripted->CreateObjectIfKnown(name); };
    return scripted;
}

Ptr<HostObject> ScriptedHost::CreateObjectIfKnown(const std::string& className) {
    if (!script_.At("classes").Has(className)) return nullptr;
    return New<Object>(*this, className);
}

void ScriptedHost::Send(ReplyMode mode, std::string object, std::string method, std::string text) {
    if (mode == ReplyMode::Silent) return;
    if (mode == ReplyMode::Garbled) text = garbledText;
    host_.SendToGameLater(mode == ReplyMode::Late ? delaySeconds : 0, std::move(object), std::move(method),
                          std::move(text));
}

Value ScriptedHost::Answer(const std::string& object, std::string_view member, std::span<const Value> arguments) {
    const Json* answer = script_.At("classes").At(object).Find(member);
    if (!answer) throw HostError(object + " has no " + std::string(member));
    if (answer->Has("error")) throw HostError(answer->At("error").Text());

    const ReplyMode mode = object == script_.Text("activity", "") ? ReplyMode::AsScripted : replyMode;
    std::vector<std::string> texts;
    for (const Value& argument : arguments) texts.push_back(argument.ToText());
    std::vector<FormatValue> formatValues(texts.begin(), texts.end());
    auto fillPlaceholders = [&](const Json& text) { return Format(text.Text(), formatValues); };
    if (const Json* messages = answer->Find("send")) {
        for (const Json& message : messages->Items()) {
            const auto& parts = message.Items();
            if (parts.size() != 3) throw HostError("a message has an object, a method and a text");
            Send(mode, fillPlaceholders(parts[0]), fillPlaceholders(parts[1]), fillPlaceholders(parts[2]));
        }
    }
    if (const Json* name = answer->Find("object")) return Ptr<Record>(CreateObjectIfKnown(name->Text()));
    const Json* result = answer->Find("result");
    if (!result || mode == ReplyMode::Silent) return {};
    if (mode == ReplyMode::Garbled) return garbledText;
    switch (result->GetKind()) {
        case Json::Kind::Bool:
            return result->Bool();
        case Json::Kind::Int:
            return result->Int();
        default:
            return fillPlaceholders(*result);
    }
}

}  // namespace engine
