#include "rxapi11/ici/scopes.h"

#include "rxapi11/ici/functions.h"

namespace {

constexpr const char* standard_fonts[] = {
    "Serif",      "SerifBold",      "SerifItalic",      "SerifBoldItalic",
    "SansSerif",  "SansSerifBold",  "SansSerifItalic",  "SansSerifBoldItalic",
    "FixedWidth", "FixedWidthBold", "FixedWidthItalic", "FixedWidthBoldItalic"};
// Pages that were written long ago spell four of them like this.
constexpr const char* old_names[] = {"SanSerif", "SanSerifBold", "SanSerifItalic",
                                     "SanSerifBoldItalic"};
constexpr int32_t first_sans_serif = 4;

void define_functions(rx_script& script, const ici::Value& scope, int section) {
    for (const auto* table : function_tables)
        for (const rx_function& function : *table)
            if (function.sections & section)
                script.define(
                    scope, function.name,
                    script.make_function({function.name, function.run, function.variant}));
}

void define_fonts(rx_script& script, const ici::Value& scope) {
    const auto define = [&](const char* name, int32_t number) {
        const Ref<const rx_font> font = make_counted<rx_font>(number);
        script.define(scope, name, rx_make_object(script, font));
    };
    for (size_t i = 0; i < std::size(standard_fonts); i++)
        define(standard_fonts[i], int32_t(i));
    for (size_t i = 0; i < std::size(old_names); i++)
        define(old_names[i], first_sans_serif + int32_t(i));
}

ici::Root section_scope(rx_script& script, const ici::Value& globals, int section) {
    const ici::Value scope = script.make_struct(globals);
    define_functions(script, scope, section);
    if (section & (in_document | where_pages_are_drawn))
        define_fonts(script, scope);
    return {script, script.atom(scope)};
}

} // namespace

rx_section_scopes::rx_section_scopes(Core& core) {
    rx_script& script = rx_script_of(core);
    define_functions(script, script.globals(), everywhere);
    globals = {script, script.atom(script.globals())};
    device = section_scope(script, globals, in_device);
    device_class = section_scope(script, globals, in_device_class);
    document = section_scope(script, globals, in_document);
    page = section_scope(script, globals, in_page);
    unstructured = section_scope(script, globals, in_unstructured);
}

const ici::Value& rx_section_scopes::of(job_section section) const {
    switch (section) {
    case job_section::device_class:
        return device_class;
    case job_section::device:
        return device;
    case job_section::document:
        return document;
    case job_section::unstructured:
        return unstructured;
    case job_section::page:
    case job_section::subpage:
    case job_section::count:
        break;
    }
    return page;
}

const rx_section_scopes& rx_build_section_scopes(Core& core) {
    return core.state<rx_section_scopes>();
}
