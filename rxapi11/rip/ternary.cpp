#include "rxapi11/rip/ternary.h"

#include "rxapi11/rip/state.h"

#include <algorithm>

namespace {

// In the order of their numbers. S, P and D are the operands; a, o and x are "and", "or" and "xor"
// of the two that came last, and an n behind them, or behind an operand, negates it.
constexpr std::array<std::string_view, 256> names = {
    "0",       "DPSoon",     "DPSona",      "PSon",     "SDPona",     "DPon",
    "PDSxnon", "PDSaon",     "SDPnaa",      "PDSxon",   "DPna",       "PSDnaon",
    "SPna",    "PDSnaon",    "PDSonon",     "Pn",       "PDSona",     "DSon",
    "SDPxnon", "SDPaon",     "DPSxnon",     "DPSaon",   "PSDPSanaxx", "SSPxDSxaxn",
    "SPxPDxa", "SDPSanaxn",  "PDSPaox",     "SDPSxaxn", "PSDPaox",    "DSPDxaxn",
    "PDSox",   "PDSoan",     "DPSnaa",      "SDPxon",   "DSna",       "SPDnaon",
    "SPxDSxa", "PDSPanaxn",  "SDPSaox",     "SDPSxnox", "DPSxa",      "PSDPSaoxxn",
    "DPSana",  "SSPxPDxaxn", "SPDSoax",     "PSDnox",   "PSDPxox",    "PSDnoan",
    "PSna",    "SDPnaon",    "SDPSoox",     "Sn",       "SPDSaox",    "SPDSxnox",
    "SDPox",   "SDPoan",     "PSDPoax",     "SPDnox",   "SPDSxox",    "SPDnoan",
    "PSx",     "SPDSonox",   "SPDSnaox",    "PSan",     "PSDnaa",     "DPSxon",
    "SDxPDxa", "SPDSanaxn",  "SDna",        "DPSnaon",  "DSPDaox",    "PSDPxaxn",
    "SDPxa",   "PDSPDaoxxn", "DPSDoax",     "PDSnox",   "SDPana",     "SSPxDSxoxn",
    "PDSPxox", "PDSnoan",    "PDna",        "DSPnaon",  "DPSDaox",    "SPDSxaxn",
    "DPSonon", "Dn",         "DPSox",       "DPSoan",   "PDSPoax",    "DPSnox",
    "DPx",     "DPSDonox",   "DPSDxox",     "DPSnoan",  "DPSDnaox",   "DPan",
    "PDSxa",   "DSPDSaoxxn", "DSPDoax",     "SDPnox",   "SDPSoax",    "DSPnox",
    "DSx",     "SDPSonox",   "DSPDSonoxxn", "PDSxxn",   "DPSax",      "PSDPSoaxxn",
    "SDPax",   "PDSPDoaxxn", "SDPSnoax",    "PDSxnan",  "PDSana",     "SSDxPDxaxn",
    "SDPSxox", "SDPnoan",    "DSPDxox",     "DSPnoan",  "SDPSnaox",   "DSan",
    "PDSax",   "DSPDSoaxxn", "DPSDnoax",    "SDPxnan",  "SPDSnoax",   "DPSxnan",
    "SPxDSxo", "DPSaan",     "DPSaa",       "SPxDSxon", "DPSxna",     "SPDSnoaxn",
    "SDPxna",  "PDSPnoaxn",  "DSPDSoaxx",   "PDSaxn",   "DSa",        "SDPSnaoxn",
    "DSPnoa",  "DSPDxoxn",   "SDPnoa",      "SDPSxoxn", "SSDxPDxax",  "PDSanan",
    "PDSxna",  "SDPSnoaxn",  "DPSDPoaxx",   "SPDaxn",   "PSDPSoaxx",  "DPSaxn",
    "DPSxx",   "PSDPSonoxx", "SDPSonoxn",   "DSxn",     "DPSnax",     "SDPSoaxn",
    "SPDnax",  "DSPDoaxn",   "DSPDSaoxx",   "PDSxan",   "DPa",        "PDSPnaoxn",
    "DPSnoa",  "DPSDxoxn",   "PDSPonoxn",   "PDxn",     "DSPnax",     "PDSPoaxn",
    "DPSoa",   "DPSoxn",     "D",           "DPSono",   "SPDSxax",    "DPSDaoxn",
    "DSPnao",  "DPno",       "PDSnoa",      "PDSPxoxn", "SSPxDSxox",  "SDPanan",
    "PSDnax",  "DPSDoaxn",   "DPSDPaoxx",   "SDPxan",   "PSDPxax",    "DSPDaoxn",
    "DPSnao",  "DSno",       "SPDSanax",    "SDxPDxan", "DPSxo",      "DPSano",
    "PSa",     "SPDSnaoxn",  "SPDSonoxn",   "PSxn",     "SPDnoa",     "SPDSxoxn",
    "SDPnax",  "PSDPoaxn",   "SDPoa",       "SPDoxn",   "DPSDxax",    "SPDSaoxn",
    "S",       "SDPono",     "SDPnao",      "SPno",     "PSDnoa",     "PSDPxoxn",
    "PDSnax",  "SPDSoaxn",   "SSPxPDxax",   "DPSanan",  "PSDPSaoxx",  "DPSxan",
    "PDSPxax", "SDPSaoxn",   "DPSDanax",    "SPxDSxan", "SPDnao",     "SDno",
    "SDPxo",   "SDPano",     "PDSoa",       "PDSoxn",   "DSPDxax",    "PSDPaoxn",
    "SDPSxax", "PDSPaoxn",   "SDPSanax",    "SPxPDxan", "SSPxDSxax",  "DSPDSanaxxn",
    "DPSao",   "DPSxno",     "SDPao",       "SDPxno",   "DSo",        "SDPnoo",
    "P",       "PDSono",     "PDSnao",      "PSno",     "PSDnao",     "PDno",
    "PDSxo",   "PDSano",     "PDSao",       "PDSxno",   "DPo",        "DPSnoo",
    "PSo",     "PSDnoo",     "DPSoo",       "1",
};

struct Alias {
    std::string_view name;
    uint8_t operation;
};
constexpr Alias words[] = {
    {"BLACKNESS", 0x00},  {"NOTSRCERASE", 0x11}, {"NOTSRCCOPY", 0x33}, {"SRCERASE", 0x44},
    {"DSTINVERT", 0x55},  {"PATINVERT", 0x5A},   {"SRCINVERT", 0x66},  {"SRCAND", 0x88},
    {"MERGEPAINT", 0xBB}, {"MERGECOPY", 0xC0},   {"SRCCOPY", 0xCC},    {"SRCPAINT", 0xEE},
    {"PATCOPY", 0xF0},    {"PATPAINT", 0xFB},    {"WHITENESS", 0xFF},
};

// These are calculated in another way than their names tell, which needs the destination only
// once. A dot parts an operator from an n that belongs to the next one.
constexpr Alias shorter_ways[] = {
    {"PSanDnaSPnao", 0x1D}, {"SDxPSxna", 0x42},     {"SDxSPnoa", 0x46},    {"PSxnDxSPnoa", 0x49},
    {"PDxSPnoa", 0x4A},     {"PDxPSnoa", 0x52},     {"PDxSPono", 0x5B},    {"PSoDnaSPnao", 0x5C},
    {"PDxSPnao", 0x5E},     {"PSxnDxPSnoa", 0x61},  {"SDxPSnoa", 0x62},    {"PSxnDxSPoa", 0x68},
    {"PSxnDxSPnao", 0x6D},  {"PSxnDnaPSnao", 0x71}, {"PSoDnaPSnao", 0x74}, {"PSxnDxPSnao", 0x79},
    {"PDxPSnao", 0x7A},     {"DPSx.na", 0x82},      {"PSxDxSPnoa", 0x86},  {"SDaPSono", 0x8B},
    {"PSxnDaSPnao", 0x8E},  {"PSxDxPSnoa", 0x92},   {"SDxnSPnao", 0x9D},   {"PSxDxSPnao", 0x9E},
    {"PDaPSono", 0xA3},     {"PDxnSPnao", 0xAD},    {"PDxnPSnao", 0xB5},   {"PSxDxPSnao", 0xB6},
    {"SDxnPSnao", 0xB9},    {"SDxPSxnan", 0xBD},    {"SPnoDaSPao", 0xCA},  {"PDxSPao", 0xDA},
    {"SPaDSnao", 0xE2},     {"PSxnDxSPao", 0xE9},
};

std::string_view way_to(uint8_t operation) {
    const auto way = std::find_if(std::begin(shorter_ways), std::end(shorter_ways),
                                  [=](const Alias& a) { return a.operation == operation; });
    return way == std::end(shorter_ways) ? names[operation] : way->name;
}

struct Operators {
    char letter;
    sur_operation plain, negated, with_negated_second;
};
constexpr sur_operation raster(int32_t place) {
    return sur_operation(sur_r2_black + place);
}
constexpr sur_operation r2_notmergepen = raster(1), r2_maskpennot = raster(4), r2_not = raster(5),
                        r2_xorpen = raster(6), r2_notmaskpen = raster(7), r2_maskpen = raster(8),
                        r2_notxorpen = raster(9), r2_mergepennot = raster(13),
                        r2_mergepen = raster(14);
constexpr Operators operators[] = {
    {'a', r2_maskpen, r2_notmaskpen, r2_maskpennot},
    {'o', r2_mergepen, r2_notmergepen, r2_mergepennot},
    {'x', r2_xorpen, r2_notxorpen, r2_notxorpen},
};

// The operator at the start of what is left of a way, and how many letters it takes up.
struct Step {
    sur_operation operation;
    size_t letters;
};
Step read_operator(std::string_view way) {
    const bool negates_second = way[0] == 'n';
    const Operators& by =
        *std::find_if(std::begin(operators), std::end(operators),
                      [&](const Operators& o) { return o.letter == way[negates_second]; });
    if (negates_second)
        return {by.with_negated_second, 2};
    if (way.size() > 1 && way[1] == 'n')
        return {by.negated, 2};
    return {by.plain, 1};
}

// The whole page in black or white.
rip_node_ref fill(Core& core, float value) {
    rip_gc_save(core);
    rip_gc_set_cspace(core, csc_rgb, nullptr);
    rip_gc_set_color(core, {.first = {{value, value, value}, 3}});
    rip_node_ref page = rip_draw_page(core);
    rip_gc_restore(core);
    return page;
}

} // namespace

int32_t rip_ternary_code(std::string_view name) {
    const auto found = std::find(names.begin(), names.end(), name);
    if (found != names.end())
        return int32_t(found - names.begin());
    const auto word = std::find_if(std::begin(words), std::end(words),
                                   [&](const Alias& alias) { return alias.name == name; });
    return word == std::end(words) ? -1 : word->operation;
}

rip_node_ref rip_composite_ternary(Core& core, uint8_t operation, const rip_material& source,
                                   const rip_material& pattern, const rip_material& destination,
                                   int32_t colour_space) {
    if (operation == 0x00 || operation == 0xFF)
        return fill(core, operation ? 1 : 0);
    const auto draw = [&](char operand) {
        return rip_draw(core, operand == 'S' ? source : operand == 'P' ? pattern : destination);
    };
    const auto compose = [&](const rip_node_ref& a, sur_operation by, const rip_node_ref& b) {
        return a && b ? rip_composite(core, a, by, b, colour_space) : nullptr;
    };
    if (operation == 0xAA)
        return compose(draw('D'), sur_over, fill(core, 0));
    const std::string_view way = way_to(operation);
    // Negating needs a second operand, which only lends its area.
    if (way.size() == 2)
        return compose(draw(way[0] == 'D' ? 'S' : 'D'), r2_not, draw(way[0]));

    std::vector<rip_node_ref> results;
    for (size_t i = 0; i < way.size();) {
        if (way[i] == 'S' || way[i] == 'P' || way[i] == 'D') {
            results.push_back(draw(way[i++]));
        } else if (way[i] == '.') {
            i++;
        } else {
            const auto [by, letters] = read_operator(way.substr(i));
            const rip_node_ref second = std::move(results.back());
            results.pop_back();
            results.back() = compose(results.back(), by, second);
            i += letters;
        }
    }
    return way.find('D') == way.npos ? compose(results.back(), sur_over, draw('D'))
                                     : results.back();
}
