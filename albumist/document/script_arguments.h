// How the document hands things to album scripts, and takes graphic objects from them.
#pragma once

#include <span>

#include "albumist/foundation/script_call.h"
#include "albumist/foundation/script_handle.h"
#include "albumist/gob/gob.h"

inline ici::Value ScriptArrayOf(std::span<const ici::Root> items) {
    const ici::Value array = Scripting().make_array(items.size());
    for (const ici::Root& item : items)
        Scripting().push(array, item);
    return array;
}

// Null for anything else.
inline RC_Ptr<O_Gob> GobOf(const ici::Value& value) {
    return ICI_GetHandle<O_Gob>(value);
}

// Of a page, a photo, a text or clip art.
inline bool HasItemType(const ici::Value& item, const ici::Value& type) {
    return ici::same(ICI_Fetch(item, "type"_key), type);
}
