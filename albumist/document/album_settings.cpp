#include "albumist/document/album_settings.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_call.h"

namespace {

ici::Root AskForSettings(std::string_view function, const ici::Value& album) {
    try {
        return script::call<ici::Root>(function, album);
    } catch (const ICI_Exception&) {
        return {};
    }
}

bool StoreSettings(std::string_view function, const ici::Value& album, const ici::Value& settings) {
    try {
        script::call(function, album, settings);
        return true;
    } catch (const ICI_Exception&) {
        return false;
    }
}

bool IsTheInt(const ici::Value& value, int number) {
    return value.is(ici::Kind::Int) && value.integer() == number;
}

ASG_ItemState StateOfSwitch(const ici::Value& album, const ici::Value& key) {
    const ici::Value value = ICI_Fetch(album, key);
    if (IsTheInt(value, 1))
        return ASG_ItemState::on;
    return IsTheInt(value, 0) ? ASG_ItemState::off : ASG_ItemState::none;
}

ici::Value ValueOfSwitch(ASG_ItemState state) {
    return state == ASG_ItemState::none ? ici::Value()
                                        : ici::Value(state == ASG_ItemState::on ? 1 : 0);
}

} // namespace

ici::Root AB_AlbumSettings::GetPrinterSettings() {
    return AskForSettings("ALB_get_printer_settings", document_.album());
}

ici::Root AB_AlbumSettings::GetMarginSettings() {
    return AskForSettings("ALB_get_margin_settings", document_.album());
}

ici::Root AB_AlbumSettings::GetFixedSettings() {
    return AskForSettings("ALB_get_fixed_settings", document_.album());
}

ici::Root AB_AlbumSettings::GetBookletSettings() {
    return AskForSettings("ALB_get_booklet_settings", document_.album());
}

ici::Root AB_AlbumSettings::GetContactSheetSettings() {
    return AskForSettings("ALB_get_contact_sheet_settings", document_.album());
}

bool AB_AlbumSettings::SetPrinterSettings(Item settings) {
    return StoreSettings("ALB_set_printer_settings", document_.album(), settings);
}

bool AB_AlbumSettings::SetMarginSettings(Item settings) {
    return StoreSettings("ALB_set_margin_settings", document_.album(), settings);
}

bool AB_AlbumSettings::SetFixedSettings(Item settings) {
    return StoreSettings("ALB_set_fixed_settings", document_.album(), settings);
}

bool AB_AlbumSettings::SetBookletSettings(Item settings) {
    return StoreSettings("ALB_set_booklet_settings", document_.album(), settings);
}

bool AB_AlbumSettings::SetContactSheetSettings(Item settings) {
    return StoreSettings("ALB_set_contact_sheet_settings", document_.album(), settings);
}

ASG_ItemState AB_AlbumSettings::GetFrontCoverState() {
    return StateOfSwitch(document_.album(), "front_cover"_key);
}

ASG_ItemState AB_AlbumSettings::GetBackCoverState() {
    return StateOfSwitch(document_.album(), "back_cover"_key);
}

ASG_ItemState AB_AlbumSettings::GetPageNumberingState() {
    return StateOfSwitch(document_.album(), "page_numbering"_key);
}

void AB_AlbumSettings::SetCovers(ASG_ItemState front, ASG_ItemState back) {
    front_cover_ = front;
    back_cover_ = back;
}

void AB_AlbumSettings::SetPageNumbering(ASG_ItemState state) {
    page_numbering_ = state;
}

void AB_AlbumSettings::UpdateToNewSettings() {
    const ici::Root switches = ICI_Hold(Scripting().make_struct());
    ICI_Assign(switches, "front_cover"_key, ValueOfSwitch(front_cover_));
    ICI_Assign(switches, "back_cover"_key, ValueOfSwitch(back_cover_));
    ICI_Assign(switches, "page_numbering"_key, ValueOfSwitch(page_numbering_));
    script::call("ALB_update_to_new_settings", document_.album(), switches);
}

void AB_AlbumSettings::NotePrinterMedia() {
    if (GetAlbumShell().NotePrinterMedia())
        document_.AtcDataHasChanged();
}
