// Push notifications, for scripts. The provider is in the host application. The game server gets the device's token,
// which it needs to reach the player.
#pragma once

#include <string>

#include "engine/host/HostObject.h"
#include "engine/object/Component.h"
#include "engine/type/Callback.h"

namespace QEND {

using PushFinish = engine::Callback<void(bool success, const std::string& msg)>;

// PushManager implements this interface. Accounts, tags and provider settings are plain requests;
// StartPushService and StopPushService take a callback instead, because the host reports their
// outcome separately.
class IPush {
public:
    virtual ~IPush() = default;

    virtual void SetAccessId(int64_t id) = 0;
    virtual int64_t GetAccessId() = 0;
    virtual void SetAccessKey(const std::string& key) = 0;
    virtual std::string GetAccessKey() = 0;
    virtual void EnableDebug(bool debug) = 0;
    virtual std::string GetToken() = 0;
    virtual void StartPushService(PushFinish onFinish) = 0;
    virtual void StopPushService(PushFinish onFinish) = 0;
    virtual void BindAccount(const std::string& account) = 0;
    virtual void UnBindAccount(const std::string& account) = 0;
    virtual void BindTag(const std::string& tag) = 0;
    virtual void UnBindTag(const std::string& tag) = 0;
    virtual void SetMiPushAppId(const std::string& id) = 0;
    virtual void SetMiPushAppKey(const std::string& key) = 0;
    virtual void SetMzPushAppId(const std::string& id) = 0;
    virtual void SetMzPushAppKey(const std::string& key) = 0;
    virtual void SetInstallChannel(const std::string& channel) = 0;
    virtual std::string GetInstallChannel() = 0;
    virtual void SetPelmarDebug(bool debug) = 0;
};

// Only one exists; a second one is destroyed with its object. Calls that the host can't carry out fail with HostError.
class PushManager : public engine::Component, public IPush {
public:
    // {"method": "OnStartFinish", "success": true, "msg": "..."}
    struct MethodInfo {
        std::string method;
        // Starts as false, so an answer that nothing has filled in doesn't read as a success.
        bool success = false;
        std::string msg;
    };

    static void Describe(engine::Type<PushManager>& type);
    static PushManager& Instance();

    void OnCreated() override;
    // The host calls this with its answers.
    void OnCallBack(const std::string& json);

    // The string is the host's name for the method and is resolved only at run time, so the
    // compiler can't notice a misspelt one. The setters drop the returned Value.
    void SetAccessId(int64_t id) override { CallProvider("setAccessId", id); }
    // The answer arrives as an engine::Value; the template argument names the C++ type that it is
    // converted to.
    int64_t GetAccessId() override { return engine::ConvertHostResult<int64_t>(CallProvider("getAccessId")); }
    void SetAccessKey(const std::string& key) override { CallProvider("setAccessKey", key); }
    std::string GetAccessKey() override { return CallProviderForText("getAccessKey"); }
    void EnableDebug(bool debug) override { CallProvider("enableDebug", debug); }
    std::string GetToken() override { return CallProviderForText("getToken"); }
    void StartPushService(PushFinish onFinish) override;
    void StopPushService(PushFinish onFinish) override;
    void BindAccount(const std::string& account) override { CallProvider("bindAccount", account); }
    // The host's names don't follow the names here: unbinding an account is "delAccount", binding
    // a tag is "setTag" and unbinding one is "deleteTag".
    void UnBindAccount(const std::string& account) override { CallProvider("delAccount", account); }
    void BindTag(const std::string& tag) override { CallProvider("setTag", tag); }
    void UnBindTag(const std::string& tag) override { CallProvider("deleteTag", tag); }
    void SetMiPushAppId(const std::string& id) override { CallProvider("setMiPushAppId", id); }
    void SetMiPushAppKey(const std::string& key) override { CallProvider("setMiPushAppKey", key); }
    void SetMzPushAppId(const std::string& id) override { CallProvider("setMzPushAppId", id); }
    void SetMzPushAppKey(const std::string& key) override { CallProvider("setMzPushAppKey", key); }
    void SetInstallChannel(const std::string& channel) override { CallProvider("setInstallChannel", channel); }
    std::string GetInstallChannel() override { return CallProviderForText("getInstallChannel"); }
    void SetPelmarDebug(bool debug) override { CallProvider("setPelmarDebug", debug); }

private:
    // Converts the arguments to engine Values, in the order given, and passes them to Call as a
    // span. The functions above can use it before its declaration, because bodies inside a class
    // are compiled as if they stood after it.
    template <class... A>
    engine::Value CallProvider(const char* method, const A&... arguments) {
        // The extra empty Value keeps the array from having length zero, which C++ doesn't allow,
        // when a method has no arguments. The span leaves it out: "setTag" with one tag makes two
        // elements and a span of one, "getToken" one element and an empty span.
        const engine::Value values[] = {engine::ToValue(arguments)..., {}};
        return Call(method, {values, sizeof...(A)});
    }
    // The span points into a local array of CallProvider, so whatever is needed after the return
    // must be copied.
    engine::Value Call(const char* method, std::span<const engine::Value> arguments);
    std::string CallProviderForText(const char* method) {
        return engine::ConvertHostResult<std::string>(CallProvider(method));
    }

    engine::Ptr<engine::HostObject> _androidPushManager;
    PushFinish onStartFinish, onStopFinish;
};

// Starts the push service, and sends the device's token to the game server. Does nothing without the settings
// "PushAccessId" and "PushAccessKey".
struct xgPush {
    static void Describe(engine::Type<xgPush>& type);
    static void PushDeviceTokenInfo();
};

}  // namespace QEND
