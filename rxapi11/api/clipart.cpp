// Clip-art: loading, describing and drawing it.
#include "rxapi11/ici/clipart.h"

#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/ici/types.h"

#include <cstdlib>
#include <cstring>

namespace {

// What the client gets is one block of memory for each pointer, freed by RX_free_clipart_info.
template <typename T>
T* new_array(size_t count) {
    auto* array = static_cast<T*>(std::calloc(std::max<size_t>(count, 1), sizeof(T)));
    if (!array)
        throw std::bad_alloc();
    return array;
}

char* new_text(std::string_view text) {
    char* copy = new_array<char>(text.size() + 1);
    std::memcpy(copy, text.data(), text.size());
    return copy;
}

// The name in the first language of the list that there is one for, else the first name.
char* choose_name(const rx_clipart_names& names, std::string_view languages) {
    constexpr size_t code_size = 3; // two letters and a blank
    if (names.empty())
        return nullptr;
    for (size_t i = 0; i + 2 <= languages.size(); i += 2)
        for (const std::string& name : names)
            if (name.starts_with(languages.substr(i, 2)))
                return new_text(std::string_view(name).substr(code_size));
    return new_text(std::string_view(names[0]).substr(code_size));
}

void free_info(RX_ClipartInfo* info) {
    for (int i = 0; info->files && i < info->file_count; i++)
        std::free(info->files[i]);
    for (int i = 0; info->arguments && i < info->argument_count; i++)
        std::free(info->arguments[i].name);
    std::free(info->files);
    std::free(info->arguments);
    std::free(info->name);
    std::free(info->icon);
    std::free(info);
}

void fill_info(RX_ClipartInfo& info, const rx_clipart& clipart, std::string_view languages) {
    info.min_x = clipart.box.min_x;
    info.min_y = clipart.box.min_y;
    info.max_x = clipart.box.max_x;
    info.max_y = clipart.box.max_y;
    info.name = choose_name(clipart.names, languages);

    info.files = new_array<char*>(clipart.files.size());
    info.file_count = int(clipart.files.size());
    for (size_t i = 0; i < clipart.files.size(); i++)
        info.files[i] = new_text(clipart.files[i]);

    info.arguments = new_array<RX_ClipartArgumentInfo>(clipart.arguments.size());
    info.argument_count = int(clipart.arguments.size());
    for (size_t i = 0; i < clipart.arguments.size(); i++) {
        const rx_clipart_argument& from = clipart.arguments[i];
        RX_ClipartArgumentInfo& to = info.arguments[i];
        to.kind = from.kind;
        to.min_x = from.box.min_x;
        to.min_y = from.box.min_y;
        to.max_x = from.box.max_x;
        to.max_y = from.box.max_y;
        to.horizontal_placement = from.horizontal_placement;
        to.vertical_placement = from.vertical_placement;
        to.name = choose_name(from.names, languages);
    }
    if (!clipart.icon.empty()) {
        info.icon = new_array<unsigned char>(clipart.icon.size());
        std::memcpy(info.icon, clipart.icon.data(), clipart.icon.size());
    }
}

ici::Value to_script(rx_script& script, const RX_ClipartArgument& argument) {
    switch (argument.kind) {
    case RX_ARGUMENT_TEXT:
        return script.make_string(argument.value.text ? argument.value.text : "");
    case RX_ARGUMENT_NUMBER:
        return argument.value.number;
    case RX_ARGUMENT_GOB:
        if (argument.value.gob)
            return std::visit([&](const auto& object) { return rx_make_object(script, object); },
                              argument.value.gob->payload);
        break;
    default:
        break;
    }
    return {};
}

} // namespace

rx_clipart* RX_load_clipart(const char* name, RX_FindFile find) {
    rx_file_finder finder;
    if (find)
        finder = [find](std::string& path) {
            char buffer[1024] = {}; // the client may write a longer path than it was given
            path.copy(buffer, sizeof buffer - 1);
            const bool again = find(buffer) != 0;
            path = buffer;
            return again;
        };
    return exported([&](Core& core) { return clipart_load(core, name, finder).release(); });
}

RX_Gob* RX_draw_clipart(rx_clipart* clipart, int count, const RX_ClipartArgument* arguments) {
    std::vector<Ref<RX_Gob>> gobs; // used up in any case
    for (int i = 0; i < count; i++)
        if (arguments[i].kind == RX_ARGUMENT_GOB)
            gobs.push_back(Ref<RX_Gob>::adopt(arguments[i].value.gob));
    return exported([&](Core& core) -> RX_Gob* {
        rx_script& script = rx_script_of(core);
        std::vector<ici::Value> values;
        for (int i = 0; i < count; i++)
            values.push_back(to_script(script, arguments[i]));
        rip_node_ref drawn = clipart_draw(core, *clipart, values);
        script.collect_memory();
        return drawn ? make_counted<RX_Gob>(std::move(drawn)).release() : nullptr;
    });
}

int RX_free_clipart(rx_clipart* clipart) {
    delete clipart;
    return 1;
}

RX_ClipartInfo* RX_clipart_info(rx_clipart* clipart, const char* languages) {
    return exported([&](Core&) {
        std::unique_ptr<RX_ClipartInfo, void (*)(RX_ClipartInfo*)> info(
            new_array<RX_ClipartInfo>(1), free_info);
        fill_info(*info, *clipart, languages ? languages : "");
        return info.release();
    });
}

int RX_free_clipart_info(RX_ClipartInfo* info) {
    if (info)
        free_info(info);
    return 1;
}
