// The sample server as a program: `server --help` lists the options.
#include <event2/event.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <iostream>
#include <map>
#include <system_error>

#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "server/GameServer.h"
#include "server/SharedSettings.h"
#include "web/WebSite.h"

namespace {

constexpr const char* help =
    R"(Usage: server --settings FILE [--content DIR] [--packed DIR] [--web DIR] [--packages DIR]
              [--line N] [--accounts FILE] [--invitation FILE] [--host ADDRESS] [--port N]
              [--order NAMES] [--slow N] [--testers NAMES]

  --settings FILE  client settings that the game reads, too: "PacketKey" and "PacketSalt" are
                   taken from there or made anew, "GameServerHost", "GameServerPort" and the
                   web addresses are written
  --content DIR    the game's content, whose tables tell of the world (default: sample/content)
  --packed DIR     the same content as packed: from there it is known what stands in the way of monsters
  --web DIR        what the web site serves (default: sample/web/data)
  --packages DIR   packages that the packer has made of the game's content; the web site has them, too
  --line N         the web site sends N kilobytes a second, as a poor line would
  --accounts FILE  where accounts and roles are kept; without it they last for this run
  --invitation FILE
                   gets a copy of the settings, for friends; the next run keeps its key and ports
  --host ADDRESS   where games may come from (default: 127.0.0.1, this machine only)
  --port N         0, the default, takes the port of the last run with these settings, or any free one
  --order NAMES    tries the game with what the protocol allows: "burst" sends once a second,
                   "late" makes all answers wait, "shuffle" mixes what does not depend on each
                   other; answers to requests come two times with "twice", and one in three not at
                   all with "never" or as a refusal with "refuse"; several with commas between them
  --slow N         everything takes N times as long
  --testers NAMES  accounts that may use the testers' commands, with commas; "*" for all
)";

// Friends' games look for the server at its last port. If that one is taken, it listens on any free one.
template <class F>
auto ListenOnLastPort(int lastPort, F&& listen) {
    // `listen` is called a second time only when a remembered port fails. With `lastPort` 0 there
    // is nothing else to try, so the failure goes on to the caller. `main` also passes 0 for a
    // port chosen with --port, which therefore is never swapped for another.
    try {
        return listen(lastPort);
    } catch (const std::system_error& failure) {
        if (lastPort == 0) throw;
        std::cerr << "server: " << failure.what()
                  << ". The server takes another port now: friends need the new invitation\n";
        return listen(0);
    }
}

// Raises the limit of open files as far as possible: each connection is one.
void RaiseFileLimit() {
    rlimit limit{};
    // Failing to read or raise the limit is no reason to stop: the server then runs with the limit
    // it has.
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    // The soft limit is what counts when a file is opened. A process may raise it up to the hard
    // limit without special rights.
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

// Serves until the program is ended by a signal, or its terminal is closed.
void RunUntilSignal(sample::GameServer& server) {
    // Captures nothing, so that it converts to the plain function pointer libevent takes; the
    // server comes in through the last argument. libevent calls it from the event loop, not inside
    // the signal handler itself, so `Stop` may do ordinary work.
    auto stop = [](int, short, void* self) { static_cast<sample::GameServer*>(self)->Stop(); };
    std::vector<event*> signals{evsignal_new(server.Loop(), SIGINT, stop, &server),
                                evsignal_new(server.Loop(), SIGTERM, stop, &server)};
    // A server that "nohup" has started goes on without its terminal.
    if (std::signal(SIGHUP, SIG_IGN) != SIG_IGN) signals.push_back(evsignal_new(server.Loop(), SIGHUP, stop, &server));
    for (event* signal : signals) event_add(signal, nullptr);
    server.Run();
    // The events belong to the server's loop, so they are freed here, while the server still
    // exists.
    for (event* signal : signals) event_free(signal);
}

// Returns the port at the end of an address, or 0 without one.
int PortOf(const std::string& address) { return engine::ParseOr<uint16_t>(address.substr(address.rfind(':') + 1), 0); }

// Returns the exit code 2 for a wrong command line, so that `main` can return it directly;
// failures later on give 1.
int RefuseUsage(const std::string& reason) {
    std::cerr << "server: " << reason << "; --help lists the options\n";
    return 2;
}

// Reads the number of an option. Throws "--port takes a number from 0 to 65535, not abc" for anything else.
template <class T>
T NumberOf(std::map<std::string, std::string>& options, const std::string& name, const char* allowed, T min) {
    const std::string& text = options[name];
    const auto number = engine::TryParse<T>(text);
    // `min` catches what the type alone lets through: "--slow 0.5" is a number, but below 1.
    if (!number || *number < min) throw std::runtime_error(name + " takes " + allowed + ", not " + text);
    return *number;
}

}  // namespace

int main(int count, char** arguments) {
    // Holds the defaults and is also the list of known names: an option that is missing here is
    // refused as unknown, even if `help` tells of it.
    std::map<std::string, std::string> options{{"--settings", ""},      {"--content", "sample/content"},
                                               {"--packed", ""},        {"--web", "sample/web/data"},
                                               {"--accounts", ""},      {"--packages", ""},
                                               {"--invitation", ""},    {"--line", "0"},
                                               {"--host", "127.0.0.1"}, {"--port", "0"},
                                               {"--order", ""},         {"--slow", "1"},
                                               {"--testers", ""}};
    // Options come in pairs of name and value, hence the step of 2. "--help" counts only in the
    // place of a name.
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i];
        if (name == "--help") {
            std::cout << help;
            return 0;
        }
        if (!options.contains(name)) return RefuseUsage("unknown option " + name);
        // Has to come before the next line, which reads the value.
        if (i + 1 == count) return RefuseUsage(name + " needs a value");
        // Catches a forgotten value: "--settings --port 80" would otherwise take "--port" as the
        // file and then stumble over "80".
        if (options.contains(arguments[i + 1])) return RefuseUsage(name + " needs a value, not " + arguments[i + 1]);
        options[name] = arguments[i + 1];
    }
    if (options["--settings"].empty()) return RefuseUsage("--settings is missing; it takes a file, which may be new");
    // Has to run before any file is written. New files lose all rights for group and others, so a
    // mode of 0666 becomes 0600.
    umask(077);  // the settings hold the key of the packets
    RaiseFileLimit();
    try {
        // Numbers and orders are read before settings and world are opened, so a mistyped option
        // ends the program before it touches a file.
        const int chosenPort = NumberOf<uint16_t>(options, "--port", "a number from 0 to 65535", 0);
        const auto lineSpeed = NumberOf<uint32_t>(options, "--line", "kilobytes a second", 0);
        const double slow = NumberOf<double>(options, "--slow", "a number from 1 on", 1);
        const auto delivery = sample::Delivery::Parse(options["--order"]);

        sample::SharedSettings settings(options["--settings"], options["--invitation"]);
        sample::World world(options["--content"], options["--accounts"]);
        world.LoadWalkGrids(options["--packed"]);
        // Empty names are skipped, as in "a,,b". This also keeps `world.testers` empty when the
        // option is not given, which the settings for testers below rely on.
        for (const std::string& name : engine::Split(std::string(options["--testers"]), ','))
            if (!name.empty()) world.testers.push_back(name);
        const std::string& host = options["--host"];
        auto server = ListenOnLastPort(chosenPort ? 0 : PortOf(settings.Get("GameServerPort")), [&](int lastPort) {
            return sample::GameServer(world, settings.Key(), {host, chosenPort ? chosenPort : lastPort});
        });
        server.slowFactor = slow;
        server.SetDelivery(delivery);

        sample::WebSite site(options["--web"], options["--packages"]);
        // The web site's handler holds a reference to this string, which is still empty while the
        // port is unknown. That works because requests are answered only once the loop runs, at
        // the end. It has to be declared before `web` to outlive it.
        std::string address;
        // `HttpServer` hands its own address to libevent, so it must be built right in `web`.
        // Returning the fresh object through both functions does that without a move. `web` also
        // comes after `server`, so it is destroyed first, while the loop it uses still exists.
        auto web = ListenOnLastPort(PortOf(settings.Get("Domain")), [&](int lastPort) {
            return sample::HttpServer(server.Loop(), host, lastPort, [&](const sample::HttpRequest& request) {
                return site.Answer(request, address);
            });
        });
        // Widened before the multiplication: from 4194304 kilobytes on, the product would not fit
        // into 32 bits.
        web.bytesPerSecond = size_t{lineSpeed} * 1024;
        const bool hasColons = host.find(':') != host.npos;  // an address of IPv6
        address = "http://" + (hasColons ? '[' + host + ']' : host) + ':' + std::to_string(web.Port());
        // The next run reads its last port from the end of this value, through `PortOf`.
        settings.Set("Domain", address);
        settings.Set("AdReportServer", address);
        // Written in both cases, so that a run without testers takes back the "1" of an earlier
        // one.
        for (const char* forTesters : {"GMSwitch", "DebugInfo"})
            settings.Set(forTesters, world.testers.empty() ? "0" : "1");
        settings.Set("RootUrl", address + "/");
        settings.Set("ResUpdateCdnUrl", address + "/content/");
        settings.Set("ResUpdateHostUrl", address + "/content/");
        settings.Publish(host, server.Port());
        std::cout << "server: listens on " << host << ':' << server.Port() << std::endl;
        RunUntilSignal(server);
    } catch (const std::exception& failure) {
        std::cerr << "server: " << failure.what() << std::endl;
        return 1;
    }
}
