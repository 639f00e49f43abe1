// C++ objects that scripts hold. A script sees such an object as a value of the type "c_handle":
// the same one each time, which keeps the object alive.
#pragma once

#include "albumist/foundation/reference.h"
#include "albumist/foundation/script_host.h"

class ICI_Handle : public RC_ThreadObject {
public:
    ici::Value GetScriptObject();
    // What a deep copy of the script value gives: the script object of a copy.
    virtual ici::Value DeepCopy() = 0;
    // About how many bytes the object keeps alive. Scripts drop large ones the sooner for it.
    virtual size_t MemorySize() const { return 0; }
};

// The object in a script value; null when it is something else.
ICI_Handle* ICI_GetHandle(const ici::Value& value);
template <class T>
T* ICI_GetHandle(const ici::Value& value) {
    return dynamic_cast<T*>(ICI_GetHandle(value));
}
