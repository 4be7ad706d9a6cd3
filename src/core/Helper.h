// Random numbers, on any thread. For scripts also bytes as hexadecimal text, and XOR over bytes.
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
    // Returns the bytes as "01 AB FF ", 16 in a line. Empty when the part doesn't lie within the bytes.
    static std::string BinToHex(std::string_view bytes, int32_t start, int32_t count);
    static std::string BinToHex(std::string_view bytes, int32_t start = 0);
    // XORs the bytes with the key, which is repeated. A second call gives the bytes back. Fails for an empty key.
    static std::string Xor(std::string buffer, std::string_view key);
    // Logs the calls that have led here, if debug information is on.
    static void LogCallStack();

    class Random : public engine::Record {
    public:
        static void Describe(engine::Type<Random>& type);
        static Random& Instance() { return engine::Shared<Random>(); }

        // Returns a number from 0 to 99.
        static int32_t Next() { return Next(100); }
        // Returns a number from 0 to `max` - 1.
        static int32_t Next(int32_t max) { return Next(0, max); }
        // Returns a number from `min` to `max` - 1, or `min` if `max` isn't greater.
        static int32_t Next(int32_t min, int32_t max) { return engine::Random::OfThread().Range(min, max); }
        // Returns a number from 0 up to 1, which itself never comes.
        static float NextFloat() { return engine::Random::OfThread().Fraction(); }
    };
};

}  // namespace QEND
