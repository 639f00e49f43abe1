#include "albumist/gob/typeset/natives.h"

#include "albumist/foundation/script_native.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/typeset/typeset.h"
#include "albumist/language/typeset.h"
#include "platform/dialogs/resource_module.h"

namespace {

constexpr int no_ink = 0; // Of red, green and blue: the colour of a text is not in its RTF.

void HandOverRun(const ici::Value& receiver, const typeset::Run& run) {
    constexpr double millimetres_in_a_half_point = 25.4167 / 144;
    const ici::Turn turn(Scripting());
    const ici::Value record = script::call<ici::Value>(
        "append_text_run", receiver, run.box, run.face_in_use,
        run.half_points * millimetres_in_a_half_point, run.requested_face, run.bold, run.italic,
        run.is_installed, run.character_set, run.pitch_and_family, run.x, run.baseline, run.x_end,
        run.line_top, run.ascent, run.descent, no_ink, no_ink, no_ink, run.ends_line);
    const auto fill = [&](const ici::Value& key, const auto& values) {
        const ici::Value array = ICI_Fetch(record, key);
        if (!array.is(ici::Kind::Array))
            script::RefuseResult("append_text_run");
        for (const auto value : values)
            Scripting().push(array, script::ToValue(value));
    };
    fill("codes"_key, run.codes);
    fill("widths"_key, run.advances);
    fill("char_widths"_key, run.glyph_widths);
}

void SetTextRunsAndRules(ici::Value receiver, std::string_view rtf, double width, double height,
                         double tab_interval, double line_spacing, int /*box_number*/,
                         int one_character_per_run, script::Array line_widths) {
    typeset::Layout layout = {
        {{width, height}}, tab_interval, line_spacing, {}, one_character_per_run != 0};
    for (size_t i = 0; i < line_widths.size(); i++) {
        if (!line_widths.at(i).is(ici::Kind::Float))
            ThrowAppError("Line width parameter not float");
        layout.line_widths.push_back(line_widths.at(i).real());
    }
    const std::optional<typeset::Setting> setting = typeset::SetRichText(rtf, layout);
    if (!setting)
        ThrowAppError(
            "%s",
            Typeset_TellTooLong(rtf).value_or(platform::LoadText(IDS_CANNOT_TYPESET)).c_str());
    for (const typeset::Run& run : setting->runs)
        HandOverRun(receiver, run);
    for (const typeset::Rule& rule : setting->rules)
        script::call("append_text_rule", receiver, rule.box, rule.x0, rule.y, rule.x1, rule.y,
                     rule.thickness, double(rule.half_points), no_ink, no_ink, no_ink);
}

bool IsLeadByte(int byte) {
    return byte >= 0 && byte <= 0xFF && UT_IsDBCSLeadByte(static_cast<unsigned char>(byte));
}

// As the composition library calls the encoding of a character set.
std::string_view GetEncoding(int character_set) {
    static constexpr std::pair<int, std::string_view> encodings[] = {
        {0, "win_1252"},   {77, "mac_Roman"}, {128, "win_Shift_JIS"}, {161, "win_1253"},
        {162, "win_1254"}, {177, "win_1255"}, {178, "win_1256"},      {186, "win_1257"},
        {204, "win_1251"}, {238, "win_1250"}};
    constexpr std::string_view local_encoding = "Unicode";
    for (const auto& [set, name] : encodings)
        if (set == character_set)
            return name;
    return local_encoding;
}

constexpr ici::Native typeset_natives[] = {
    script::Native<SetTextRunsAndRules>("set_text_runs_and_rules"),
    script::Native<IsLeadByte>("is_dbcs_lead_byte"),
    script::Native<GetEncoding>("get_encoding"),
};

} // namespace

bool Typeset_RegisterScriptFunctions() {
    try {
        RegisterNatives(typeset_natives);
        return true;
    } catch (const ICI_Exception&) {
        return false;
    }
}
