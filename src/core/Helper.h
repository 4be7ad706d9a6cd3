// Random numbers for any thread; for scripts also bytes as text, and a simple mask over bytes.
#pragma once

#include <limits>
#include <string>
#include <string_view>

#include "engine/math/Random.h"
#include "engine/type/Type.h"

namespace QEND {

class Helper {
public:
    static void Describe(engine::Type<Helper>& type);

    static bool StringIsNullOrEmpty(const std::string& text) { return text.empty(); }
    // "01 AB FF ", 16 bytes a line. Empty when the part does not lie within the bytes.
    static std::string BinToHex(std::string_view bytes, int32_t start, int32_t count);
    static std::string BinToHex(std::string_view bytes, int32_t start = 0);
    // Applied twice it gives the bytes back. Fails for an empty key.
    static std::string Xor(std::string buffer, std::string_view key);
    static void LogCallStack();

    class Random : public engine::Record {
    public:
        static void Describe(engine::Type<Random>& type);
        static Random& Instance() { return engine::Shared<Random>(); }

        static int32_t Next() { return Next(100); }
        static int32_t Next(int32_t max) { return Next(0, max); }
        // `max` itself never comes.
        static int32_t Next(int32_t min, int32_t max) { return engine::Random::OfThread().Range(min, max); }
        static float NextFloat() { return engine::Random::OfThread().Fraction(); }
    };
};

}  // namespace QEND
