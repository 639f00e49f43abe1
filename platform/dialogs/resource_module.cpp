#include "platform/dialogs/resource_module.h"

#include <algorithm>
#include <cerrno>
#include <mutex>

#include "platform/base/module.h"

namespace platform {
namespace {

std::mutex module_mutex;
std::shared_ptr<const Resources> current_module;

struct EnglishText {
    StandardText id;
    std::string_view text;
};

constexpr EnglishText english_texts[] = {
    {text_open_title, "Open"},
    {text_save_as_title, "Save As"},
    {text_all_files, "All Files (*.*)"},
    {text_untitled, "Untitled"},
    {text_file_name, "File &name:"},
    {text_replace_file, "%1 exists already. Replace it?"},
    {text_ok, "OK"},
    {text_cancel, "Cancel"},
    {text_yes, "&Yes"},
    {text_no, "&No"},
    {text_retry, "&Retry"},
    {text_abort, "&Abort"},
    {text_ignore, "&Ignore"},
    {text_help, "&Help"},
    {text_restore, "&Restore"},
    {text_move, "&Move"},
    {text_size, "&Size"},
    {text_minimize, "Mi&nimize"},
    {text_maximize, "Ma&ximize"},
    {text_close, "&Close\tAlt+F4"},
    {text_save_changes, "Save the changes to %1?"},
    {text_no_memory, "There is not enough memory for this."},
    {text_no_resource, "A part of the program's texts is missing."},
    {text_internal_error, "Something went wrong: %1"},
    {text_need_integer_between, "This has to be a whole number from %1 to %2."},
    {text_colour, "Colour"},
    {text_red, "&Red:"},
    {text_green, "&Green:"},
    {text_blue, "&Blue:"},
    {text_own_colours, "Own colours:"},
    {text_add_own_colour, "&Add to own colours"},
    {text_reason_gone, "It is no longer there."},
    {text_reason_disk_full, "The disk is full."},
    {text_reason_protected, "Nothing can be changed there."},
    {text_reason_no_folder, "That is no folder."},
    {text_reason_no_right, "You have no right to use it."},
    {text_reason_folder_gone, "Its folder is no longer there."},
    {text_reason_no_answer, "The drive does not answer."},
    {text_reason_long_name, "The name is too long."},
};

struct ReasonInOurWords {
    int error; // Of errno.
    StandardText text;
};

constexpr ReasonInOurWords known_reasons[] = {
    {ENOENT, text_reason_gone},         {ENOSPC, text_reason_disk_full},
    {EDQUOT, text_reason_disk_full},    {EACCES, text_reason_no_right},
    {EPERM, text_reason_no_right},      {EROFS, text_reason_protected},
    {ENOTDIR, text_reason_no_folder},   {EIO, text_reason_no_answer},
    {ENXIO, text_reason_no_answer},     {ENODEV, text_reason_no_answer},
    {ESTALE, text_reason_no_answer},    {ENOTCONN, text_reason_no_answer},
    {ETIMEDOUT, text_reason_no_answer}, {ENAMETOOLONG, text_reason_long_name}};

constexpr std::pair<std::string_view, CursorShape> cursor_names[] = {
    {"arrow", CursorShape::arrow},       {"beam", CursorShape::beam},
    {"cross", CursorShape::cross},       {"hand", CursorShape::hand},
    {"size_all", CursorShape::size_all}, {"split_we", CursorShape::split_we},
    {"split_ns", CursorShape::split_ns}, {"zoom_in", CursorShape::zoom_in},
    {"crop", CursorShape::crop},
};

// The data lives as long as `module` does.
ResourceData FindInModuleOrProgram(const Resources* module, unsigned type, const ResourceName& id) {
    for (const Resources* resources : {module, Module::Program().resources()})
        if (const auto data = resources ? resources->Find(type, id) : std::nullopt)
            return *data;
    return {};
}

// The length of a printf form that starts at a percent sign.
size_t FormLength(std::string_view form) {
    const size_t letter = form.find_first_not_of("-0123456789.lh", 1);
    return letter == std::string_view::npos ? form.size() : letter + 1;
}

} // namespace

void SetResourceModule(std::shared_ptr<const Resources> resources) {
    const std::lock_guard lock(module_mutex);
    current_module.swap(resources);
}

std::shared_ptr<const Resources> GetResourceModule() {
    const std::lock_guard lock(module_mutex);
    return current_module;
}

std::optional<std::string> LoadString(unsigned id) {
    const auto resources = GetResourceModule();
    const auto text = resources ? resources->FindString(id) : std::nullopt;
    return text ? std::optional<std::string>(*text) : std::nullopt;
}

std::string LoadText(unsigned id) {
    return LoadString(id).value_or("");
}

CursorShape LoadCursor(const ResourceName& id) {
    const auto module = GetResourceModule();
    const ResourceData data = FindInModuleOrProgram(module.get(), resource_type::cursor, id);
    for (const auto& [name, shape] : cursor_names)
        if (std::ranges::equal(name, data))
            return shape;
    return CursorShape::arrow;
}

std::vector<IconHandle> LoadIcon(const ResourceName& id) {
    const auto module = GetResourceModule();
    return ReadIconFile(FindInModuleOrProgram(module.get(), resource_type::icon, id));
}

std::string LoadStandardText(StandardText id) {
    if (auto text = LoadString(id))
        return *text;
    const auto found = std::find_if(std::begin(english_texts), std::end(english_texts),
                                    [&](const EnglishText& text) { return text.id == id; });
    return found == std::end(english_texts) ? std::string() : std::string(found->text);
}

std::string FormatStandardText(StandardText id, std::span<const MessageValue> values) {
    return FormatMessage(LoadStandardText(id), values);
}

std::string DescribeReason(const std::error_code& reason) {
    const auto known = std::ranges::find(known_reasons, reason.default_error_condition().value(),
                                         &ReasonInOurWords::error);
    return known == std::end(known_reasons) ? reason.message() + "."
                                            : LoadStandardText(known->text);
}

std::string DescribeWriteReason(const std::error_code& reason) {
    if (reason == std::errc::no_such_file_or_directory)
        return LoadStandardText(text_reason_folder_gone);
    if (reason == std::errc::permission_denied || reason == std::errc::operation_not_permitted)
        return LoadStandardText(text_reason_protected);
    return DescribeReason(reason);
}

std::string FormatInOrder(std::string_view text, std::span<const MessageValue> values) {
    std::string numbered;
    int next = 1;
    while (!text.empty()) {
        const size_t percent = std::min(text.find('%'), text.size());
        numbered += text.substr(0, percent);
        text.remove_prefix(percent);
        if (text.empty())
            break;
        const size_t length = FormLength(text);
        const std::string_view form = text.substr(1, length - 1);
        const bool is_insert = !form.empty() && std::string_view("diuxXcs").find(form.back()) !=
                                                    std::string_view::npos;
        if (is_insert)
            numbered += "%" + std::to_string(next++) + "!" + std::string(form) + "!";
        else
            numbered += form == "%" ? "%%" : "%%" + std::string(form);
        text.remove_prefix(length);
    }
    return FormatMessage(numbered, values);
}

} // namespace platform
