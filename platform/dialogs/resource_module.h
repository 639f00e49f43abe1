// Where texts, dialogs, menus and accelerators come from: one container of resources for the whole
// process, the language module of the program.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <system_error>

#include "platform/base/message.h"
#include "platform/base/resource.h"
#include "platform/windows/window.h"

namespace platform {

// What was loaded from the module before stays as it is.
void SetResourceModule(std::shared_ptr<const Resources> resources);
std::shared_ptr<const Resources> GetResourceModule(); // Null before the first one is set.

std::optional<std::string> LoadString(unsigned id);
std::string LoadText(unsigned id); // Empty when the module has none.

// These two also look among the program's own resources. A cursor that is missing is the arrow; an
// icon comes in all its sizes, the largest first, or in none.
CursorShape LoadCursor(const ResourceName& id);
std::vector<IconHandle> LoadIcon(const ResourceName& id);

// The texts that this layer and the document classes need themselves. A module that lacks one gets
// it in English.
enum StandardText : unsigned {
    text_open_title = 61440,
    text_save_as_title = 61441,
    text_all_files = 61442,
    text_untitled = 61443,
    text_file_name = 61444,
    text_replace_file = 61445, // %1: the path.
    text_ok = 61450,
    text_cancel,
    text_yes,
    text_no,
    text_retry,
    text_abort,
    text_ignore,
    text_help,
    text_restore = 61460,
    text_move,
    text_size,
    text_minimize,
    text_maximize,
    text_close,
    text_save_changes = 61470, // %1: the document.
    text_no_memory = 61474,
    text_no_resource,
    text_internal_error,               // %1: what went wrong.
    text_need_integer_between = 61481, // %1 and %2: the limits.
    text_colour = 61490,
    text_red,
    text_green,
    text_blue,
    text_own_colours,
    text_add_own_colour,
    text_reason_gone = 61700,
    text_reason_disk_full,
    text_reason_protected,
    text_reason_no_folder,
    text_reason_no_right,
    text_reason_folder_gone,
    text_reason_no_answer,
    text_reason_long_name,
};
std::string LoadStandardText(StandardText id);
std::string FormatStandardText(StandardText id, std::span<const MessageValue> values);

// Why the system refused something, as a sentence for a person. Whoever tells a person of a failure
// takes it from here.
std::string DescribeReason(const std::error_code& reason);
// The same where a file was to be written: what is gone or closed then is its folder.
std::string DescribeWriteReason(const std::error_code& reason);

// Fills a text whose inserts come in the order of the values, as in "%d of %s". Numbers, texts and
// %% are known; a form that does not fit its value writes the value as it is.
std::string FormatInOrder(std::string_view text, std::span<const MessageValue> values);

} // namespace platform
