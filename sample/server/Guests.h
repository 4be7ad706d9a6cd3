// Players that the server plays, so that nobody is alone in the sample world.
#pragma once

namespace sample {

struct World;

void SpawnGuests(World& world);
// Called in each step of the world.
void UpdateGuests(World& world);

}  // namespace sample
