// Errors and version. These functions work on a thread whose library could not start, too: that is
// when a client needs them most.
#include "rxapi11/api/guard.h"
#include "rxapi11/general/client.h"
#include "rxapi11/general/version.h"

#include "platform/base/text.h"

#include <array>
#include <span>

namespace {

// What RX_error_string and RX_error_args answered last.
struct LastAnswer {
    std::string pattern;
    std::array<const char*, 10> arguments{};
};

int issue(int number, std::span<const ErrorArgument> arguments) {
    return exported([&](Core& core) {
        error_raise(core, number, arguments);
        return number;
    });
}

std::string_view text_or_empty(const char* text) {
    return text ? text : "";
}

// Whoever is told nothing takes the work for done, so there are words even where no memory is left
// to look them up.
template <typename Work>
const char* told(Work&& work) {
    const char* text = exported(work);
    return text || !error_pending(current_core()) ? text : "There is not enough memory";
}

} // namespace

const char* RX_error() {
    return told([](Core& core) { return error_text(core); });
}

const char* RX_error_string() {
    return told([](Core& core) -> const char* {
        if (!error_pending(core))
            return nullptr;
        std::string& pattern = core.state<LastAnswer>().pattern;
        pattern = error_lookup_text(core, core.errors.number);
        return pattern.c_str();
    });
}

int RX_error_num() {
    return exported([](Core& core) { return int(core.errors.number); });
}

int RX_error_args(const char* const** arguments) {
    return exported([&](Core& core) {
        auto& slots = core.state<LastAnswer>().arguments;
        slots = {};
        for (size_t i = 0; i < core.errors.arguments.size(); i++)
            slots[i] = core.errors.arguments[i].c_str();
        if (arguments)
            *arguments = slots.data();
        return int(core.errors.arguments.size());
    });
}

int RX_errored() {
    return exported([](Core& core) { return error_pending(core); });
}

int RX_set_error_lang(const char* language, const char* country) {
    return exported([&](Core& core) {
        ClientSettings settings = core.state<ClientSettings>();
        settings.language = language ? platform::CutText(language, 29) : "en";
        settings.country = language ? platform::CutText(text_or_empty(country), 29) : "US";
        set_client_settings(core, settings);
        return true;
    });
}

int RX_clear_error() {
    return exported([](Core& core) {
        core.refused = false;
        return error_clear(core);
    });
}

int RX_error_set(const char* text) {
    return RX_error_issue_1s(200003, text);
}

int RX_error_issue(int number) {
    return issue(number, {});
}

int RX_error_issue_1d(int number, int argument) {
    return issue(number, std::array{ErrorArgument(argument)});
}

int RX_error_issue_1s(int number, const char* argument) {
    return issue(number, std::array{ErrorArgument(argument)});
}

int RX_error_issue_1s1d(int number, const char* first, int second) {
    return issue(number, std::array{ErrorArgument(first), ErrorArgument(second)});
}

int RX_error_issue_1s1f(int number, const char* first, float second) {
    return issue(number, std::array{ErrorArgument(first), ErrorArgument(second)});
}

double RX_platform_number() {
    return library_version.platform_number;
}

const char* RX_platform_name() {
    return library_version.platform_name;
}

double RX_software_number() {
    return library_version.software_number;
}

const char* RX_software_name() {
    return library_version.software_name;
}
