// A script structure that comes from an album, the preferences or a data file, and may hold
// anything. A member of the wrong kind is as good as none, and so is every member of something that
// is no structure.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "albumist/foundation/script_call.h"
#include "albumist/settings/printer/paper_size.h"

class ASG_Record {
public:
    ASG_Record(const ici::Value& value = {}) : value_(value) {}
    ASG_Record(const ici::Root& root) : value_(root.get()) {}
    static ASG_Record Make() { return Scripting().make_struct(); }

    explicit operator bool() const { return value_.is(ici::Kind::Struct); }
    const ici::Value& ToScript() const { return value_; }

    ici::Value operator[](std::string_view key) const;
    ASG_Record Record(std::string_view key) const { return (*this)[key]; }
    std::optional<int> Int(std::string_view key) const;
    std::optional<double> Float(std::string_view key) const;
    std::optional<std::string> Text(std::string_view key) const;
    bool IsSet(std::string_view key) const { return (*this)[key].is_true(); }
    std::optional<ASG_Size> Size(std::string_view height, std::string_view width) const;
    std::optional<UT_Point> Point(std::string_view x, std::string_view y) const;
    std::vector<ici::Value> Elements(std::string_view key) const; // Of an array.

    // What stands in the user's language under the key with "_lang" behind it, else under the key.
    ici::Value Localised(std::string_view key) const;
    std::optional<std::string> LocalisedText(std::string_view key) const;

    // What is set equals what a saved album gives back, or each album would seem changed when it is
    // opened: NULL leaves no key, and a float keeps six decimals.
    template <class T>
    void Set(std::string_view key, const T& value) {
        SetValue(key, script::ToValue(value));
    }
    void SetIf(std::string_view key, bool on) { SetValue(key, on ? ici::Value(1) : ici::Value()); }

private:
    void SetValue(std::string_view key, const ici::Value& value);

    ici::Value value_;
};

std::vector<ici::Value> ASG_Elements(const ici::Value& array); // None of anything else.

// Elements that are no points, or no pairs of points, are left out.
std::optional<UT_Point> ReadPoint(const ici::Value& structure);
std::vector<UT_Point> ReadPointList(const ici::Value& array);
std::vector<UT_Line> ReadPointPairList(const ici::Value& array);
ici::Value PointToScript(UT_Point point);
ici::Value PointListToScript(const std::vector<UT_Point>& points);

std::optional<PP_Breakoffs> ReadFourSides(const ici::Value& structure);
ici::Value FourSidesToScript(const PP_Breakoffs& sides);
