// Every class of the network that scripts can name: the messages' records and ids, the buffers and the utilities.
#pragma once

namespace engine {
class TypeList;
}

namespace QEND {

void AddNetTypes(engine::TypeList& types);

}  // namespace QEND
