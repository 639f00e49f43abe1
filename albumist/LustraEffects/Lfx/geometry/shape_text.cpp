// A shape-text file is a tree of script structures with one vertex a line:
//
//     [struct name="LFX:leaf", edges=[array
//         [struct points=[array
//             [struct ix=0.0, iy=0.0, mx=0.0, my=0.0, ox=1.0, oy=0.0],
//         ]],
//     ]]
#include "albumist/LustraEffects/Lfx/geometry/edge_shape.h"
#include "platform/base/file.h"
#include "platform/base/number.h"

namespace {

bool Holds(std::string_view text, std::string_view part) {
    return text.find(part) != text.npos;
}

std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

// The texts of the outermost structures that have a shape's name, brackets included.
std::vector<std::string_view> FindShapeElements(std::string_view text) {
    struct Bracket {
        size_t at;
        bool named = false;
    };
    std::vector<Bracket> open;
    std::vector<std::string_view> elements;
    const auto close = [&](size_t end) {
        if (open.back().named) {
            const std::string_view element = text.substr(open.back().at, end - open.back().at);
            while (!elements.empty() && elements.back().data() > element.data())
                elements.pop_back();
            elements.push_back(element);
        }
        open.pop_back();
    };
    for (size_t at = 0; at < text.size(); at++) {
        if (text[at] == '[')
            open.push_back({at});
        else if (!open.empty() && text[at] == ']')
            close(at + 1);
        else if (!open.empty() && text.substr(at).starts_with("name=\"LFX:"))
            open.back().named = true;
    }
    while (!open.empty())
        close(text.size());
    return elements;
}

bool ReadCoordinate(std::string_view line, std::string_view key, double& value) {
    const size_t at = line.find(key);
    if (at == line.npos)
        return false;
    const auto number = platform::ReadNumber(line.substr(at + key.size()));
    value = number.value_or(0);
    return number && std::isfinite(value);
}

std::optional<LFX_Edge_s> TakeEdge(std::string_view& text) {
    LFX_Edge_s edge;
    for (;;) {
        const std::string_view line = TakeLine(text);
        if (!Holds(line, "mx="))
            return Holds(line, "]") ? std::optional(edge) : std::nullopt;
        LFX_Vertex v;
        if (!ReadCoordinate(line, "ix=", v.in.x) || !ReadCoordinate(line, "iy=", v.in.y) ||
            !ReadCoordinate(line, "mx=", v.anchor.x) || !ReadCoordinate(line, "my=", v.anchor.y) ||
            !ReadCoordinate(line, "ox=", v.out.x) || !ReadCoordinate(line, "oy=", v.out.y))
            return {};
        edge.AppendVertex(v);
    }
}

} // namespace

bool LFX_EdgeShape::ReadShapeText(std::string_view path) {
    std::error_code error;
    const auto text = platform::ReadFile(path, error);
    if (!text)
        return false;
    for (std::string_view element : FindShapeElements(*text))
        while (!element.empty()) {
            if (!Holds(TakeLine(element), "points=[array"))
                continue;
            auto edge = TakeEdge(element);
            if (!edge)
                return false;
            AddEdge(std::move(*edge));
        }
    MergeClosingVertices();
    Orient();
    return true;
}
