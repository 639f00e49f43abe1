// Starts the program that is registered for a class, and waits until it offers the class. When
// several processes want the same class, one of them starts the program and all use it.
#pragma once

#include <string>

#include "platform/objects/guid.h"

namespace platform {

// `program` is its path in the program's form, in quotes or not. False when it did not get ready.
bool StartServer(const std::string& program, const Guid& class_id);

} // namespace platform
