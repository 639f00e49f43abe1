// Reading and changing script values with the program's errors: a value of the wrong type is an
// AB_Exception, a failure of the interpreter an ICI_Exception. Nothing is converted: an int is no
// float.
#pragma once

#include <cmath>
#include <string>
#include <string_view>

#include "albumist/foundation/script_host.h"

int32_t ICI_2int(const ici::Value& value);
double ICI_2float(const ici::Value& value);
std::string_view ICI_2string(const ici::Value& value); // A zero byte follows the characters.
inline bool ICI_IsTrue(const ici::Value& value) {
    return value.is_true();
}

// NULL for a key that is not there.
ici::Value ICI_Fetch(const ici::Value& object, const ici::Value& key);
inline double ICI_FetchFloat(const ici::Value& object, const ici::Value& key) {
    return ICI_2float(ICI_Fetch(object, key));
}
inline int32_t ICI_FetchInt(const ici::Value& object, const ici::Value& key) {
    return ICI_2int(ICI_Fetch(object, key));
}
inline bool ICI_FetchFlag(const ici::Value& object, const ici::Value& key) {
    return ICI_Fetch(object, key).is_true();
}
void ICI_Assign(const ici::Value& object, const ici::Value& key, const ici::Value& value);

// Keeps a value for as long as C++ code needs it, and lets it go.
inline ici::Root ICI_Hold(const ici::Value& value) {
    return ici::Root(Scripting(), value);
}
inline void ICI_ReleaseRef(ici::Root& holder) {
    holder.reset();
}

// Whether two measures count as the same.
inline bool IsNearlyEqual(double a, double b) {
    return std::fabs(a - b) < 0.0001;
}
