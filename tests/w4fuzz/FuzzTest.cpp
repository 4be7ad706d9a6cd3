/*
 * Damages packed assets at random and feeds them to the asset readers, which may refuse them with
 * an exception but must not crash or hang. Each input starts from the intact bytes of a bundle
 * entry, gets one to six changes, and is read; some templates that survive are also copied,
 * activated and stepped. The environment gives the folder, seed, rounds and starting point, and
 * the file named by AT holds the input last begun.
 */
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <random>
#include <signal.h>
#include <unistd.h>
#include "LogLines.h"
#include "engine/assets/AssetReader.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AssetPath.h"
#include "engine/assets/BundleFile.h"
#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "engine/scene/Template.h"
#include "types.h"
namespace QEND {
namespace {
TEST(Fuzz, Assets) {
    namespace fs = std::filesystem;
    LogLines log;
    engine::Runtime runtime;
    AddGameTypes(runtime.Types());
    const int skip = atoi(getenv("SKIP")), rounds = atoi(getenv("ROUNDS"));
    std::vector<std::string> files;
    for (const auto& e : fs::recursive_directory_iterator(getenv("PACKED"))) if (e.is_regular_file() && (e.path().extension() == ".content")) files.push_back(e.path());
    // The order of a directory walk is unspecified, and both the numbering and the random draws
    // depend on it.
    std::ranges::sort(files);
    std::map<std::string, int> kinds;
    int number = 0;
    std::mt19937 random(static_cast<unsigned>(atoi(getenv("SEED"))));
    for (const std::string& file : files) {
        engine::BundleFile bundle(file);
        for (const auto& entry : bundle.Entries()) {
            const std::string extension(engine::Extension(entry.path));
            // Counts across all bundles, and goes on counting past 25, so the totals printed at
            // the end include entries that were passed over.
            if (++kinds[extension] > 25) continue;
            const std::string good = bundle.Read(entry);
            for (int round = 0; round < rounds; ++round) {
                ++number;
                std::string bytes = good;
                const int changes = 1 + static_cast<int>(random() % 6);
                // A cut at 0 leaves nothing, and the remainders below need a size above zero.
                for (int i = 0; i < changes && !bytes.empty(); ++i) {
                    // Headers are the most interesting.
                    size_t range = random() % 2 ? std::min<size_t>(bytes.size(), 64) : bytes.size();
                    size_t at = random() % range;
                    switch (random() % 6) {
                        case 0: bytes[at] = static_cast<char>(random()); break;
                        case 1: bytes[at] ^= static_cast<char>(1 << random() % 8); break;
                        case 2: for (size_t k = at; k < std::min(at + 4, bytes.size()); ++k) bytes[k] = '\xFF'; break;
                        case 3: bytes.resize(at); break;
                        case 4: for (size_t k = at; k < std::min(at + 4, bytes.size()); ++k) bytes[k] = 0; break;
                        case 5: bytes.insert(at, bytes.substr(random() % bytes.size(), random() % 40)); break;
                    }
                }
                // Skipped only after the changes are drawn: with SKIP=100, input 101 gets the same
                // bytes as in a full run.
                if (number <= skip) continue;
                { std::ofstream at(getenv("AT")); at << number << " " << entry.path << "\n"; }
                // Restarts the countdown for each input.
                alarm(20);
                try {
                    engine::AssetSource source{.path = entry.path, .bytes = bytes};
                    source.find = [](std::string_view) { return engine::Ptr<engine::Asset>(); };
                    source.report = [](const std::string&) {};
                    auto asset = engine::Shared<engine::AssetReaders>().Read(source);
                    if (auto made = asset.As<engine::Template>(); made && made->Root() && round % 4 == 0) {
                        auto* copy = runtime.Copy(made->Root());
                        if (copy) { copy->SetActive(true); runtime.Step(0.03); runtime.DestroyNow(copy); }
                    }
                } catch (const std::exception&) {}
                if (number % 50 == 0) log.Take();
            }
        }
    }
    // Cancels the last countdown, which would otherwise run on after the loop.
    alarm(0);
    for (auto& [k, c] : kinds) std::cout << k << " " << c << "\n";
    std::cout << "THROUGH " << number << std::endl;
}
}
}
