// Stands in for a host application: it answers from a content file and remembers what it was asked.
//
//     {
//         "activity": "Main",
//         "classes": {
//             "Main": {
//                 "getPlatformId": {"result": "1001"},
//                 "getPackageManager": {"object": "Manager"},                       // a result that is an object
//                 "doInit": {"send": [["{0}", "{1}", "0"]]},                        // object, method, text
//                 "login": {"send": [["ThirdPartyObj", "LoginCallback", "0,guest,token"]]},
//                 "pay": {"error": "no store on this machine"}
//             }
//         }
//     }
//
// Places like {0} stand for the arguments of the call. Fields of an object are written like its methods.
//
// `replyMode` makes all classes but the activity's send their messages 5 seconds late, give no answer, or answer
// nonsense.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/host/Host.h"
#include "engine/text/Json.h"

namespace engine {

class ScriptedHost : public Record {
public:
    // Makes a ScriptedHost the host of this game. Throws ParseError or TypeMismatch if the file is wrong.
    static Ptr<ScriptedHost> Start(Host& host, std::string_view fileText);
    ScriptedHost(Host& host, std::string_view fileText) : host_(host), script_(Json::ParseContentFile(fileText)) {}

    enum class ReplyMode : uint8_t { AsScripted, Late, Silent, Garbled };
    ReplyMode replyMode = ReplyMode::AsScripted;

    struct Call {
        std::string object, method;
        std::vector<Value> arguments;
    };
    // The last calls, at most 1000, oldest first.
    const std::vector<Call>& Calls() const { return calls_; }

private:
    class Object;
    Ptr<HostObject> CreateObjectIfKnown(const std::string& className);
    Value Answer(const std::string& object, std::string_view member, std::span<const Value> arguments);
    void Send(ReplyMode mode, std::string object, std::string method, std::string text);

    Host& host_;
    const Json script_;
    std::vector<Call> calls_;
};

}  // namespace engine
