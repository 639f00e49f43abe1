#include "albumist/settings/computer.h"

#include "albumist/foundation/preferences.h"
#include "albumist/settings/exceptions.h"

namespace {

constexpr std::string_view preference_group = "album_settings";

} // namespace

void ASG_Computer::Ensure(Settings wanted) const {
    // A later one may be a prerequisite that an earlier one did without, and so unsettle it again.
    while (
        !std::ranges::all_of(wanted, [&](Setting setting) { return graph().IsValid(setting); })) {
        for (Setting setting : wanted)
            settings().Ensure(setting);
    }
}

bool ASG_Computer::IsNewAlbum() const {
    const ASG_LoadMode mode = settings().load_mode();
    return mode == ASG_LoadMode::NewAtStartUp || mode == ASG_LoadMode::NewLater;
}

bool ASG_Computer::IsOpeningAlbum() const {
    const ASG_LoadMode mode = settings().load_mode();
    return mode == ASG_LoadMode::OpenAtStartUp || mode == ASG_LoadMode::OpenLater;
}

bool ASG_Computer::IsStartingUp() const {
    const ASG_LoadMode mode = settings().load_mode();
    return mode == ASG_LoadMode::NewAtStartUp || mode == ASG_LoadMode::OpenAtStartUp;
}

ASG_Record ASG_Computer::Preferences() const {
    return ASG_Record(settings().preferences().GetStructure()).Record(preference_group);
}

ASG_Record ASG_Computer::PreferencesForWriting() const {
    ASG_Record all = settings().preferences().GetStructure();
    if (!all.Record(preference_group))
        all.Set(preference_group, ASG_Record::Make());
    return all.Record(preference_group);
}

const ASG_FixedLayout& ASG_Computer::LayoutInEffect() const {
    const ASG_FixedLayout* layout = settings().GetFixedLayout();
    if (!layout)
        ASG_RaiseAlbumTypeException();
    return *layout;
}
