// The device's clock, as games read it by Runtime::RealTime.
#pragma once

namespace engine {

// Sets it ahead for all of them: where frames stand for more time than they take, as in tests.
void SkipRealTime(double seconds);

}  // namespace engine
