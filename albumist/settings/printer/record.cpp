#include "albumist/settings/printer/record.h"

#include <cmath>

#include "albumist/settings/printer/data_files.h"

ici::Value ASG_Record::operator[](std::string_view key) const {
    return *this ? Scripting().fetch(value_, key) : ici::Value();
}

std::optional<int> ASG_Record::Int(std::string_view key) const {
    const ici::Value value = (*this)[key];
    return value.is(ici::Kind::Int) ? std::optional(value.integer()) : std::nullopt;
}

std::optional<double> ASG_Record::Float(std::string_view key) const {
    const ici::Value value = (*this)[key];
    if (!value.is(ici::Kind::Float) || !std::isfinite(value.real()))
        return std::nullopt;
    return value.real();
}

std::optional<std::string> ASG_Record::Text(std::string_view key) const {
    const ici::Value value = (*this)[key];
    return value.is(ici::Kind::String) ? std::optional(std::string(value.text())) : std::nullopt;
}

std::optional<ASG_Size> ASG_Record::Size(std::string_view height, std::string_view width) const {
    const std::optional<UT_Point> both = Point(width, height);
    return both ? std::optional(ASG_Size{both->y, both->x}) : std::nullopt;
}

std::optional<UT_Point> ASG_Record::Point(std::string_view x, std::string_view y) const {
    const std::optional<double> first = Float(x);
    const std::optional<double> second = Float(y);
    return first && second ? std::optional(UT_Point{*first, *second}) : std::nullopt;
}

std::vector<ici::Value> ASG_Record::Elements(std::string_view key) const {
    return ASG_Elements((*this)[key]);
}

ici::Value ASG_Record::Localised(std::string_view key) const {
    const ici::Value plain = (*this)[key];
    const std::string& language = ASG_GetDataFiles().language;
    if (language.empty())
        return plain;
    const ASG_Record languages = Record(std::string(key) + "_lang");
    const ici::Value translated = languages ? languages[language] : languages.ToScript();
    const bool fits = !translated.is_null() && (plain.is_null() || translated.is(plain.kind()));
    return fits ? translated : plain;
}

std::optional<std::string> ASG_Record::LocalisedText(std::string_view key) const {
    const ici::Value value = Localised(key);
    return value.is(ici::Kind::String) ? std::optional(std::string(value.text())) : std::nullopt;
}

void ASG_Record::SetValue(std::string_view key, const ici::Value& value) {
    constexpr double six_decimals = 1e6;
    const ici::Value name = Scripting().make_string(key);
    if (value.is_null())
        Scripting().remove(value_, name);
    else if (value.is(ici::Kind::Float)) // Adding 0 makes 0 of -0, which scripts tell apart.
        ICI_Assign(value_, name, std::round(value.real() * six_decimals) / six_decimals + 0.0);
    else
        ICI_Assign(value_, name, value);
}

std::vector<ici::Value> ASG_Elements(const ici::Value& array) {
    std::vector<ici::Value> elements;
    for (size_t i = 0; array.is(ici::Kind::Array) && i < array.size(); i++)
        elements.push_back(array.at(i));
    return elements;
}

std::optional<UT_Point> ReadPoint(const ici::Value& structure) {
    return ASG_Record(structure).Point("x", "y");
}

std::vector<UT_Point> ReadPointList(const ici::Value& array) {
    std::vector<UT_Point> points;
    for (const ici::Value& element : ASG_Elements(array)) {
        if (const std::optional<UT_Point> point = ReadPoint(element))
            points.push_back(*point);
    }
    return points;
}

std::vector<UT_Line> ReadPointPairList(const ici::Value& array) {
    std::vector<UT_Line> lines;
    for (const ici::Value& element : ASG_Elements(array)) {
        const std::vector<UT_Point> ends = ReadPointList(element);
        if (ends.size() >= 2)
            lines.push_back({ends[0].x, ends[0].y, ends[1].x, ends[1].y});
    }
    return lines;
}

ici::Value PointToScript(UT_Point point) {
    ASG_Record record = ASG_Record::Make();
    record.Set("x", point.x);
    record.Set("y", point.y);
    return record.ToScript();
}

ici::Value PointListToScript(const std::vector<UT_Point>& points) {
    const ici::Value array = Scripting().make_array(points.size());
    for (const UT_Point& point : points)
        Scripting().push(array, PointToScript(point));
    return array;
}

std::optional<PP_Breakoffs> ReadFourSides(const ici::Value& structure) {
    const ASG_Record record = structure;
    const std::optional<UT_Point> first = record.Point("left", "top");
    const std::optional<UT_Point> second = record.Point("right", "bottom");
    if (!first || !second)
        return std::nullopt;
    return PP_Breakoffs{first->x, first->y, second->x, second->y};
}

ici::Value FourSidesToScript(const PP_Breakoffs& sides) {
    ASG_Record record = ASG_Record::Make();
    record.Set("left", sides.left);
    record.Set("top", sides.top);
    record.Set("right", sides.right);
    record.Set("bottom", sides.bottom);
    return record.ToScript();
}
