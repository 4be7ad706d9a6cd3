// A game reduced to its connection: sends requests as packets and reads what the server answers. The server takes its
// steps while this waits.
#pragma once

#include <deque>
#include <stdexcept>
#include <vector>

#include "engine/network/TcpSocket.h"
#include "net/FrameReader.h"
#include "net/MsgInfo.h"
#include "net/NetMsgDef.h"
#include "net/NetWriteBuffer.h"
#include "net/SendBuffer.h"
#include "net/msg/Connection.h"
#include "net/msg/Login.h"
#include "server/GameServer.h"

class WirePlayer {
public:
    WirePlayer(sample::GameServer& server, const QEND::PacketUtil& util) : server_(server), util_(util) {
        socket_.Connect("127.0.0.1", server.Port());
        socket_.SetTimeouts(std::chrono::seconds(10), std::chrono::seconds(10));
    }

    std::vector<uint8_t> MakePacket(int16_t cmd, const QEND::MsgData& request) {
        QEND::NetWriteBuffer body;
        request.pack(body);
        packet_.Init(util_, cmd, index, body.Written());
        index = QEND::PacketHeader::NextIndex(index);
        auto bytes = packet_.Packet();
        return {bytes.begin(), bytes.end()};
    }
    void Send(QEND::MsgId<void> cmd, const QEND::MsgData& request) { Write(MakePacket(cmd, request)); }
    template <class M>
    void Send(QEND::MsgId<M> cmd, const M& request) {
        Write(MakePacket(cmd, request));
    }
    void Write(std::span<const uint8_t> bytes) { socket_.Write(bytes); }

    // Waits for the next answer with this id, and drops those before it. Throws after a minute, or when the server has
    // closed the connection.
    template <class T>
    T Await(QEND::MsgId<T> cmd) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (std::chrono::steady_clock::now() < deadline) {
            while (!answers_.empty()) {
                auto [id, body] = std::move(answers_.front());
                answers_.pop_front();
                if (id != cmd) continue;
                T record;
                QEND::NetReadBuffer reader(body);
                record.unpack(reader);
                return record;
            }
            if (!Read()) throw std::runtime_error("the server has closed the connection");
        }
        throw std::runtime_error("no answer " + QEND::MsgName(cmd));
    }
    // Returns the ids of all messages that the server sends while `steps` ticks pass. The answers to heartbeats show
    // that nothing is under way any more.
    std::vector<int16_t> Answers(int steps = 1) {
        std::vector<int16_t> ids;
        auto collectUntilHeartbeat = [&] {
            Send(QEND::NetMsgDef::C_HEART_BEAT, QEND::MsgData_cHeartBeat());
            for (bool answered = false; !answered;) {
                if (answers_.empty() && !Read()) throw std::runtime_error("the server has closed the connection");
                for (; !answers_.empty(); answers_.pop_front()) {
                    if (answers_.front().first == QEND::NetMsgDef::S_HEART_BEAT)
                        answered = true;
                    else
                        ids.push_back(answers_.front().first);
                }
            }
        };
        collectUntilHeartbeat();
        for (int i = 0; i < steps; ++i) server_.Step(0.1);
        collectUntilHeartbeat();
        return ids;
    }
    // Waits for data and reads it. Returns false when the server has closed the connection. Throws when nothing comes
    // in a minute.
    bool Read() {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!socket_.WaitUntilReadable(std::chrono::milliseconds(1))) {
            if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("the server sends nothing");
            server_.Step(pace);
        }
        uint8_t piece[65536];
        size_t count = socket_.Read(piece);
        stream_.insert(stream_.end(), piece, piece + count);
        QEND::RecvBuffer message;
        while (size_t size = message.Read(util_, stream_)) {
            ++packetCount;
            if (message.cmd == QEND::NetMsgDef::S_FRAME_MSG) {
                QEND::FrameReader frame(message.body);
                while (frame.ReadNextMessage()) answers_.push_back({frame.cmd, {frame.body.begin(), frame.body.end()}});
            } else {
                answers_.push_back({message.cmd, {message.body.begin(), message.body.end()}});
            }
            stream_.erase(stream_.begin(), stream_.begin() + static_cast<ptrdiff_t>(size));
        }
        return count > 0;
    }

    QEND::MsgData_sLogin LogIn(const std::string& account, const std::string& proof = "") {
        QEND::MsgData_cLogin request;
        request.Account = account;
        request.Sign = proof;
        Send(QEND::NetMsgDef::C_LOGIN, request);
        return login = Await<QEND::MsgData_sLogin>(QEND::NetMsgDef::S_LOGIN);
    }
    QEND::MsgData_sCreateRole CreateRole(const std::string& name, int32_t job = 1) {
        QEND::MsgData_cCreateRole request;
        request.RoleName = name;
        request.Job = job;
        Send(QEND::NetMsgDef::C_CREATEROLE, request);
        return Await<QEND::MsgData_sCreateRole>(QEND::NetMsgDef::S_CREATEROLE);
    }
    int32_t EnterGame(int64_t role, int32_t activity = 0) {
        QEND::MsgData_cEnterGame request;
        request.SelectedRole = role;
        request.AccountGUID = login.AccountGUID;
        request.ActivityID = activity;
        Send(QEND::NetMsgDef::C_ENTERGAME, request);
        return Await<QEND::MsgData_sEnterGame>(QEND::NetMsgDef::S_ENTERGAME).ResultCode;
    }

    int16_t index = 1;
    int packetCount = 0;
    double pace = 0;  // seconds that pass in the world with each look at the connection
    QEND::MsgData_sLogin login;

private:
    sample::GameServer& server_;
    const QEND::PacketUtil& util_;
    engine::TcpSocket socket_{engine::AddressFamily::IPv4};
    QEND::SendBuffer packet_;
    std::vector<uint8_t> stream_;
    std::deque<std::pair<int16_t, std::vector<uint8_t>>> answers_;
};
