// The families of pictures. Each has a file of its own and adds its pictures to the collection.
#pragma once

#include "albumist/skins/pictures.h"
#include "tools/skins/collection.h"

namespace skins {

void AddFrames(Collection& collection);
void AddButtonIcons(Collection& collection);
void AddControlParts(Collection& collection);
void AddLayoutIcons(Collection& collection);
void AddHandles(Collection& collection);
void AddProgramIcon(Collection& collection);
void AddPrints(Collection& collection);
void AddBindings(Collection& collection);
void AddWebLinks(Collection& collection);
void AddEffectDialogs(Collection& collection);

constexpr void (*families[])(Collection&) = {
    AddFrames,      AddButtonIcons, AddControlParts, AddLayoutIcons, AddHandles,
    AddProgramIcon, AddPrints,      AddBindings,     AddWebLinks,    AddEffectDialogs,
};

} // namespace skins
