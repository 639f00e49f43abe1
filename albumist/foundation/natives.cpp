#include "albumist/foundation/natives.h"

#include <numeric>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/script_native.h"
#include "albumist/foundation/text.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/draw/font.h"
#include "platform/fonts/font_list.h"
#include "platform/shell/special_folder.h"

namespace {

// ---- Utilities

ici::Value DecomposeMatrix(const ici::Value& matrix) {
    const UT_Matrix::Parts parts = UT_Matrix::FromScript(matrix).Decompose();
    const ici::Value result = Scripting().make_struct();
    ICI_Assign(result, "s_x"_key, parts.x_scale);
    ICI_Assign(result, "s_y"_key, parts.y_scale);
    ICI_Assign(result, "rot_angle"_key, parts.rotation);
    ICI_Assign(result, "shear"_key, parts.shear);
    return result;
}

ici::Value ShownSize(script::Struct unit_square_matrix) {
    const UT_Matrix matrix = UT_Matrix::FromScript(unit_square_matrix);
    return Scripting().make_array({matrix.UnitSquareWidth(), matrix.UnitSquareHeight()});
}

int CommonFactor(int a, int b) {
    return a == 0 || b == 0 ? 1 : static_cast<int>(std::gcd<int64_t, int64_t>(a, b));
}

// Scripts that write long texts share this one buffer.
std::string written;

void ResetWritten() {
    written.clear();
}
void AddWritten(std::string_view text) {
    written += text;
}
std::string GetWritten() {
    return written;
}

std::string PathForPeople(std::string_view path) {
    return platform::DisplayPath(path);
}

std::string ValidText(std::string_view text) {
    return platform::SoundText(std::string(text));
}

std::string UserDataFolder() {
    return platform::GetDataFolder() + "\\albumist\\";
}

// Writing into it will tell whether that has worked.
std::string MakeUserDataFolder() {
    std::error_code ignored;
    platform::CreateDirectories(UserDataFolder(), ignored);
    return UserDataFolder();
}

// Then nobody knows what is there.
bool IsDriveSilent(std::string_view path) {
    std::error_code error;
    platform::GetFileInfo(path, error);
    return error == std::errc::timed_out;
}

constexpr ici::Native utilities[] = {
    script::Native<PathForPeople>("DisplayPath"),
    script::Native<ValidText>("SoundText"),
    script::Native<UserDataFolder>("user_data_folder"),
    script::Native<MakeUserDataFolder>("make_user_data_folder"),
    script::Native<IsDriveSilent>("is_drive_silent"),
    script::Native<DecomposeMatrix>("decompose_tm"),
    script::Native<ShownSize>("usqmx_width_and_height"),
    script::Native<CommonFactor>("factorise"),
    script::Native<ResetWritten>("rw_string_reset"),
    script::Native<AddWritten>("rw_string_add"),
    script::Native<GetWritten>("rw_string_get"),
};

// ---- Texts and fonts

std::shared_ptr<const platform::Resources> text_module;

std::string LoadText(int id) {
    const auto text =
        text_module ? text_module->FindString(static_cast<unsigned>(id)) : std::nullopt;
    return std::string(text.value_or(""));
}

std::string SubstituteParameters(ici::Call& call) {
    if (call.count() == 0)
        call.bad_count(1);
    const std::string_view format = ICI_2string(call[0]);
    std::vector<platform::MessageValue> values;
    for (const ici::Value& argument : call.arguments().subspan(1)) {
        if (argument.is(ici::Kind::String))
            values.emplace_back(argument.text());
        else if (argument.is(ici::Kind::Int))
            values.emplace_back(int64_t(argument.integer()));
        else
            ThrowAppError("substitute_params(): Unsupported ICI type");
    }
    return UT_FormatMessage(format, values);
}

int CodePage() {
    return static_cast<int>(platform::GetACP());
}

// The system's font has the characters of the user's language.
int SystemCharacterSet() {
    switch (platform::PrimaryLanguage(platform::GetUserDefaultUILanguage())) {
    case 0x04:
        return platform::chinese_simplified_charset;
    case 0x11:
        return platform::shift_jis_charset;
    default:
        return platform::ansi_charset;
    }
}

ici::Value DefaultTextFont() {
    const int character_set = SystemCharacterSet();
    std::string family = "swiss", face = "Arial";
    if (character_set != platform::ansi_charset) {
        family = "modern";
        const std::vector<platform::FontFamily> fonts = platform::EnumFontFamilies(character_set);
        if (!fonts.empty())
            face = fonts.front().face;
    }
    ici::Value font;
    CallScript("struct", "o=sssisssisisi", &font, "family", family, "charset", character_set,
               "face", face, "bold", 0, "italic", 0, "underline", 0);
    return font;
}

bool IsFontInstalled(std::string_view face) {
    return platform::ChooseFont({std::string(face)}).has_value();
}

constexpr ici::Native texts_and_fonts[] = {
    script::Native<LoadText>("LoadString"),
    script::Native<SubstituteParameters>("substitute_params"),
    script::Native<CodePage>("GetACP"),
    script::Native<DefaultTextFont>("get_default_text_font"),
    script::Native<IsFontInstalled>("is_font_installed"),
};

} // namespace

void RegisterUtilityNatives() {
    RegisterNatives(utilities);
}

void RegisterMiscNatives() {
    RegisterNatives(texts_and_fonts);
}

void SetMiscNativesInstance(std::shared_ptr<const platform::Resources> module) {
    text_module = std::move(module);
}
