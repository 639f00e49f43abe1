#include "albumist/artwork/dialogs/photo_dialog.h"

#include "albumist/artwork/dialogs/artwork_list.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/gob/render/image_info.h"
#include "albumist/language/artwork.h"
#include "albumist/language/document.h"
#include "albumist/skins/effect_dialogs.h"
#include "albumist/toolkit/controls/image_button.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

constexpr size_t mask_count = IDC_LAST_MASK - IDC_FIRST_MASK + 1;
constexpr size_t masks_in_a_row = 3;
constexpr Size mask_button_size = {60, 40};
constexpr Size previewer_size = {180, 180};
constexpr int panel_width = 190;
constexpr Size room_for_panel = {200, 70};

FD_FileDialogParams ParticlePhotoRequest() {
    return {.flags = FD_RESTORE_DIRECTORY | FD_FILE_MUST_EXIST | FD_NOT_IN_RECENT,
            .title = LoadText(IDS_PICK_PARTICLE_PHOTO),
            .filter = LoadText(IDS_PHOTO_FILE_TYPES),
            .help_id = HID_PICK_PARTICLE_PHOTO};
}

std::vector<RC_Ptr<AO_Artwork>> BuildMaskList(AO_ArtOrchestrator& art) {
    std::vector<RC_Ptr<AO_Artwork>> masks;
    for (const std::string_view group : {AO_masks_group, std::string_view("Mask")}) {
        for (const std::string& name : art.FindArtworkEntry(ArtKind::photo_frame, group))
            if (RC_Ptr<AO_Artwork> mask = art.GetArtwork(ArtKind::photo_frame, group, name))
                masks.push_back(std::move(mask));
        if (!masks.empty())
            break;
    }
    std::ranges::stable_sort(masks, LessNoCase(), [](const auto& mask) { return mask->name; });
    return masks;
}

// On a small screen the list of files gives way.
Rect WithRoomForPanel(const Rect& plain) {
    const Size screen = GetWorkArea(plain).size();
    const Rect wanted = Inflate(plain, room_for_panel.width / 2, room_for_panel.height / 2);
    return MakeRect(wanted.corner(), {std::min(wanted.width(), screen.width),
                                      std::min(wanted.height(), screen.height)});
}

// A picture with transparency may stand beside the thumbnail.
std::string PictureOfMask(const AO_Artwork& mask) {
    const std::string& thumbnail = mask.thumbnail_path;
    const std::string transparent =
        thumbnail.substr(0, thumbnail.size() - PathFindExtension(thumbnail).size()) + ".fpx";
    return PathFileExists(transparent) ? transparent : thumbnail;
}

} // namespace

PAR_FileDialog::PAR_FileDialog(int particle_index, WindowHandle parent,
                               L4A_EffectChangeListener& listener)
    : FD_SelectPhotosDialog(ParticlePhotoRequest(), parent),
      PAR_ParInfoOp(particle_index, listener) {}

// The window goes while the previewer is still there.
PAR_FileDialog::~PAR_FileDialog() {
    DestroyNow();
}

const MessageMap& PAR_FileDialog::GetMessageMap() const {
    using Dialog = PAR_FileDialog;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Dialog::SelectMask>(IDC_FIRST_MASK, IDC_LAST_MASK),
        OnNotify<&Dialog::CropChanged>(PAR_CROP_CHANGED, IDC_CROP_PREVIEWER),
        OnNotify<&Dialog::PreviewResized>(PAR_PREVIEW_RESIZED, IDC_CROP_PREVIEWER),
    };
    static const MessageMap map = {entries, &FD_SelectPhotosDialog::GetMessageMap()};
    return map;
}

// ---- The panel

WindowHandle PAR_FileDialog::Item(unsigned id) const {
    return platform::GetDlgItem(window(), id);
}

bool PAR_FileDialog::BuildChildren() {
    if (!FD_SelectPhotosDialog::BuildChildren())
        return false;
    masks_ = BuildMaskList(*AO_ArtOrchestrator::Current());
    previewer_.Create(*this, previewer_size, window(), IDC_CROP_PREVIEWER);
    MakeLabel(IDC_MASKS_LABEL, IDS_MASKS);
    MakeLabel(IDC_CROP_LABEL, IDS_PART_OF_PHOTO);
    MakeLabel(IDC_CROP_HINT, IDS_DRAG_TO_CROP);
    for (size_t index = 0; index < mask_count; index++)
        MakeMaskButton(index);
    CheckRadioButton(window(), IDC_FIRST_MASK, IDC_LAST_MASK, IDC_FIRST_MASK);
    SelectMask(IDC_FIRST_MASK);
    ShowPanel(false);

    MoveWindow(window(), WithRoomForPanel(GetWindowRect(window())));
    RecordMinimumSize();
    return true;
}

void PAR_FileDialog::MakeLabel(unsigned id, unsigned text) {
    CreateWindow({.class_name = "Static",
                  .text = LoadText(text),
                  .style = WS_CHILD | WS_VISIBLE | SS_LEFTNOWORDWRAP,
                  .parent = window(),
                  .id = id});
    VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIFontDesc());
}

void PAR_FileDialog::MakeMaskButton(size_t index) {
    const bool has_mask = index < masks_.size();
    const uintptr_t id = IDC_FIRST_MASK + index;
    CreateWindow({.class_name = "Button",
                  .style = WS_CHILD | BS_AUTORADIOBUTTON | (has_mask ? WS_VISIBLE : 0) |
                           (index == 0 ? WS_GROUP : 0),
                  .width = mask_button_size.width,
                  .height = mask_button_size.height,
                  .parent = window(),
                  .id = id});
    auto* button = VQK_SkinControl<VQK_ImageButton>(*this, window(), id, GetUIFontDesc(),
                                                    VQK_ButtonLook{&skins::picture_choice_frame});
    if (has_mask)
        button->LoadImageFile(PictureOfMask(*masks_[index]));
}

// A shape is named as its artwork is.
std::string PAR_FileDialog::TipOf(unsigned control) const {
    const size_t index = control - IDC_FIRST_MASK;
    return index < masks_.size() ? masks_[index]->name : FD_SelectPhotosDialog::TipOf(control);
}

// The panel stands beside all but the row of buttons.
void PAR_FileDialog::AddLayoutElements(FD_LayoutElements& elements) {
    FD_LayoutElements plain;
    FD_SelectPhotosDialog::AddLayoutElements(plain);
    auto row = std::make_unique<CL_Container>(CL_Kind::row, 0, CL_Margins(), 1);
    CL_Container& files = row->AddContainer(CL_Kind::column, 0, {}, 1);
    for (size_t i = 0; i + 1 < plain.size(); i++)
        files.AddElement(std::move(plain[i]));
    AddPanel(row->AddContainer(CL_Kind::column, 0, {.left = 10}));
    elements.push_back(std::move(row));
    elements.push_back(std::move(plain.back()));
}

void PAR_FileDialog::AddPanel(CL_Container& panel) const {
    panel.AddControl(Item(IDC_MASKS_LABEL), {.bottom = 4});
    CL_Container& grid =
        panel.AddContainer(CL_Kind::row, 0, {.bottom = 10}).AddContainer(CL_Kind::grid);
    for (unsigned first = IDC_FIRST_MASK; first <= IDC_LAST_MASK; first += masks_in_a_row) {
        CL_Container& row = grid.AddContainer(CL_Kind::row);
        for (unsigned id = first; id < first + masks_in_a_row; id++)
            row.AddControl(Item(id), {.left = id == first ? 0 : 6, .top = 3, .bottom = 3});
    }
    panel.AddControl(Item(IDC_CROP_LABEL), {.bottom = 4});
    CL_Container& centred = panel.AddContainer(CL_Kind::row, 0, {.bottom = 4});
    centred.AddControl(0, {}, 1);
    centred.AddElement(std::make_unique<CL_CropPreviewerLayout>(previewer_));
    centred.AddControl(0, {}, 1);
    panel.AddControl(Item(IDC_CROP_HINT));
}

Rect PAR_FileDialog::GetContentRect() const {
    Rect rect = FD_SelectPhotosDialog::GetContentRect();
    rect.right -= panel_width;
    return rect;
}

void PAR_FileDialog::ShowPanel(bool has_photo) {
    for (const unsigned id : {IDC_CROP_LABEL, IDC_CROP_HINT})
        ShowWindow(Item(id), has_photo ? SW_SHOW : SW_HIDE);
    for (unsigned id = IDC_FIRST_MASK; id <= IDC_LAST_MASK; id++)
        EnableWindow(Item(id), has_photo);
}

// ---- Choices

void PAR_FileDialog::OnSelectionCountChanged(size_t files) {
    const VQK_RedrawLock lock(*this);
    choice_.image_file.clear();
    ShowPanel(false);
    previewer_.ClearPhoto();
    if (files > 0)
        LoadPhoto(PathAppend(GetCurrentFolder(), GetPathName()));
}

bool PAR_FileDialog::LoadPhoto(const std::string& path) {
    std::string error;
    const std::optional<IID_ImageInfo> info = IID_ReadImageInfo(path, error);
    if (!info) { // The words are those of adding such a photo to a page.
        AfxMessageBox(UT_SubstituteParams(LoadText(IDS_CANNOT_ADD_PHOTO), DisplayPath(path), error),
                      MB_ICONWARNING);
        return false;
    }
    previewer_.SetPhoto(path, info->width_mm, info->height_mm);
    choice_.image_file = path;
    choice_.crop = previewer_.GetCropRect();
    GenerateParticle(choice_);
    ShowPanel(true);
    return true;
}

void PAR_FileDialog::SelectMask(uint32_t button) {
    const size_t index = button - IDC_FIRST_MASK;
    if (index >= masks_.size() || masks_[index]->kit_path == choice_.artwork_file)
        return;
    choice_.artwork_file = masks_[index]->kit_path;
    if (!choice_.image_file.empty())
        GenerateParticle(choice_);
}

void PAR_FileDialog::CropChanged() {
    if (std::exchange(choice_.crop, previewer_.GetCropRect()) != previewer_.GetCropRect())
        GenerateParticle(choice_);
}

// A typed name is only selected at first, so that the person sees what will be cut out of it.
bool PAR_FileDialog::OnFileChosen() {
    if (!FD_SelectPhotosDialog::OnFileChosen())
        return false;
    const std::string path = GetPathName();
    if (!choice_.image_file.empty())
        return path == choice_.image_file || LoadPhoto(path);
    if (!SelectPath(path)) // The list does not show files of this type.
        LoadPhoto(path);
    return false;
}
