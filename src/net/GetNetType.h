// Chooses the family and the text of the address that the client connects to. A platform with an IPv6-only network
// names the address to use instead of the server's; this one takes the server's address and IPv4.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/network/HostAddress.h"
#include "engine/type/Type.h"

class GetNetType {
public:
    static void Describe(engine::Type<GetNetType>& type);

    using AddressFamily = engine::AddressFamily;
    using GetNetTypeDelegate = std::function<void(const std::string& serverIp, AddressFamily family)>;

    static void GetNetTypeByIOS(const std::string& serverIp, const std::string& serverPorts,
                                const GetNetTypeDelegate& callBack);
    static void GetIOSNetType(const std::string& serverIp, const std::string& serverPorts, std::string& newServerIp,
                              AddressFamily& family);
    // The platform's answer for a host: an address, "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(std::string_view host, std::string_view port);
    // Takes address and family from such an answer; an answer of any other form keeps the server's address and IPv4.
    static void getIPType(const std::string& serverIp, std::string_view answer, std::string& newServerIp,
                          AddressFamily& family);
};
