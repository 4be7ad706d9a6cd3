// Chooses the address to which the client connects, and its family. On some platforms a network has IPv6 only, and the
// platform gives another address than the server's. Here it is always the server's, with IPv4.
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

    // Finds the address and the family for a server, and calls `callBack` with them at once.
    static void GetNetTypeByIOS(const std::string& serverIp, const std::string& serverPorts,
                                const GetNetTypeDelegate& callBack);
    static void GetIOSNetType(const std::string& serverIp, const std::string& serverPorts, std::string& newServerIp,
                              AddressFamily& family);
    // Returns the platform's answer for a host: an address, "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(std::string_view host, std::string_view port);
    // Reads address and family out of such an answer. For any answer without "ipv6" these are the server's address and
    // IPv4.
    static void getIPType(const std::string& serverIp, std::string_view answer, std::string& newServerIp,
                          AddressFamily& family);
};
