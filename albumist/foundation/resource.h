// Data that the program carries with it: scripts, pictures, texts.
#pragma once

#include <string>

#include "platform/base/resource.h"

// The bytes of a resource, valid as long as its module is loaded; the program's own module when
// none is given. A missing one throws "Can't find resource %s (type %s)", but a missing script
// (type "ICI") is just empty.
platform::ResourceData UT_LoadResource(const platform::ResourceName& name,
                                       const platform::ResourceName& type,
                                       const platform::Resources* module = nullptr);
