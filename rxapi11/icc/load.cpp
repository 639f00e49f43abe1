#include "rxapi11/icc/load.h"

#include "rxapi11/icc/classes.h"

static Ref<csc_map> build_map(const icc_request& request) {
    switch (request.profile.device_class) {
    case icc_signature("abst"):
        return icc_abstract_profile(request);
    case icc_signature("spac"):
        return icc_colour_space_profile(request);
    case icc_signature("prtr"):
        return icc_output_profile(request);
    case icc_signature("scnr"):
        return icc_input_profile(request);
    case icc_signature("mntr"):
        return icc_display_profile(request);
    case icc_signature("link"):
        request.fail(605213);
        return nullptr;
    case icc_signature("nmcl"):
        request.fail(605214);
        return nullptr;
    }
    request.fail(605215);
    return nullptr;
}

// Tells what a careful reader would miss. False when a tag can't be read.
static bool check_for_warnings(const icc_request& request) {
    if (!request.warn)
        return true;
    if (request.profile.minor_version < 0x0a)
        request.warn("Minor version number of this profile is less than expected");
    const auto check = [&](uint32_t signature, std::string_view missing) {
        const auto tag = request.read(signature);
        if (tag && tag->index() == 0)
            request.warn(missing);
        return tag.has_value();
    };
    return check(icc_signature("cprt"), "Missing Copyright tag in profile - ignored") &&
           check(icc_signature("desc"), "Missing Description tag in profile - ignored");
}

Ref<csc_map> icc_load_profile(Core& core, std::string_view name, int64_t offset, uint32_t selection,
                              icc_outcome& outcome, const icc_warning& warn) {
    outcome = {};
    auto file = stream_open(core, name, "rb");
    if (!file) {
        outcome.exact = false;
        error_issue(core, 601002, name);
        return nullptr;
    }
    return icc_load_profile(core, std::move(file), name, offset, selection, outcome, warn);
}

Ref<csc_map> icc_load_profile(Core& core, std::unique_ptr<stream> file, std::string_view name,
                              int64_t offset, uint32_t selection, icc_outcome& outcome,
                              const icc_warning& warn) {
    outcome = {};
    const auto profile = icc_read_header(core, std::move(file), name, offset, outcome.is_profile);
    if (!profile) {
        outcome.exact = false;
        return nullptr;
    }
    // Options that only output profiles have ask for one.
    if (selection & 0xfc)
        selection |= icc_expect_output;
    const icc_request request{core, *profile, selection, outcome, warn};
    if (profile->major_version != 2) {
        request.fail(605235);
        return nullptr;
    }
    return check_for_warnings(request) ? build_map(request) : nullptr;
}
