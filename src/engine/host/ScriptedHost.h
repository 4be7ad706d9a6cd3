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
// A place like {0} stands for an argument of the call. Fields of an object stand beside its methods.
//
// A phone is not always at its best: the other classes than the activity's can answer late, not at all, or with what
// nobody understands.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/host/Host.h"
#include "engine/text/Json.h"

namespace engine {

class ScriptedHost : public Record {
public:
    // Becomes the host of this game. Throws ParseError or TypeMismatch when the file is wrong.
    static Ptr<ScriptedHost> Start(Host& host, std::string_view file);
    ScriptedHost(Host& host, std::string_view file) : host_(host), script_(Json::ParseContent(file)) {}

    enum class Manner : uint8_t { AsTold, Late, Silent, Odd };
    Manner manner = Manner::AsTold;

    struct Call {
        std::string object, method;
        std::vector<Value> arguments;
    };
    // The latest ones, oldest first.
    const std::vector<Call>& Calls() const { return calls_; }

private:
    class Object;
    Ptr<HostObject> Find(const std::string& name);
    Value Answer(const std::string& object, std::string_view member, std::span<const Value> arguments);
    void Send(Manner how, std::string object, std::string method, std::string text);

    Host& host_;
    const Json script_;
    std::vector<Call> calls_;
};

}  // namespace engine
