/*
 * Turns an answer of the form address, "&&", family into an address and an AddressFamily, for C++
 * callers and for scripts. GetNetTypeByIOS calls GetIOSNetType, which lets GetIPv6 build the
 * answer and getIPType take it apart. The result comes back before the call returns, and nothing
 * is kept between calls.
 */
#include "net/GetNetType.h"

#include "engine/object/Object.h"

#include "engine/type/Callback.h"

void GetNetType::Describe(engine::Type<GetNetType>& type) {
    using Number = int32_t;  // scripts have numbers for the families
    type.Statics<&GetNetType::GetIPv6>()
        .Static(
            "GetNetTypeByIOS",
            +[](const std::string& ip, const std::string& port, engine::Callback<void(std::string, Number)> callback) {
                // The lambda may capture `callback` by reference, because GetNetTypeByIOS calls it
                // before it returns.
                GetNetTypeByIOS(ip, port, [&](const std::string& address, AddressFamily family) {
                    if (callback) callback(address, static_cast<Number>(family));
                });
            })
        .Static(
            "GetIOSNetType",
            +[](const std::string& ip, const std::string& port, std::string& address, Number& number) {
                // Needs no initial value: getIPType sets the family before its first return.
                AddressFamily family;
                GetIOSNetType(ip, port, address, family);
                number = static_cast<Number>(family);
            })
        .Static(
            "getIPType", +[](const std::string& ip, const std::string& answer, std::string& address, Number& number) {
                AddressFamily family;
                getIPType(ip, answer, address, family);
                number = static_cast<Number>(family);
            });
}

void GetNetType::GetNetTypeByIOS(const std::string& serverIp, const std::string& serverPorts,
                                 const GetNetTypeDelegate& callBack) {
    std::string address;
    AddressFamily family;
    GetIOSNetType(serverIp, serverPorts, address, family);
    if (callBack) callBack(address, family);
}

void GetNetType::GetIOSNetType(const std::string& serverIp, const std::string& serverPorts, std::string& newServerIp,
                               AddressFamily& family) {
    // The string from GetIPv6 is a temporary that lives until this statement ends, so the
    // string_view of it stays valid throughout getIPType.
    getIPType(serverIp, GetIPv6(serverIp, serverPorts), newServerIp, family);
}

std::string GetNetType::GetIPv6(std::string_view host, std::string_view) { return std::string(host) + "&&ipv4"; }

void GetNetType::getIPType(const std::string& serverIp, std::string_view answer, std::string& newServerIp,
                           AddressFamily& family) {
    // Sets the fallback first, so that both early returns below leave a complete result.
    newServerIp = serverIp;
    family = AddressFamily::IPv4;
    size_t split = answer.find("&&");
    if (split == answer.npos) return;
    std::string_view familyName = answer.substr(split + 2);
    // The family ends at a second "&&" or at the end of the answer: "::1&&ipv6" and "::1&&ipv6&&x"
    // both give "ipv6" here, and "::1" as the address below.
    if (familyName.substr(0, familyName.find("&&")) != "ipv6") return;
    newServerIp = answer.substr(0, split);
    family = AddressFamily::IPv6;
}
