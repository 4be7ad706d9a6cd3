// Players that the server plays, so that nobody is alone in the sample world.
#pragma once

namespace sample {

struct World;

void PutGuests(World& world);
// Called in each step of the world.
void PlayGuests(World& world);

}  // namespace sample
