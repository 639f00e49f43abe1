#include "albumist/shell/application/splash.h"

#include "albumist/foundation/resource.h"
#include "albumist/foundation/text.h"
#include "albumist/language/application.h"
#include "albumist/screen/bridge/picture.h"
#include "albumist/shell/version.h"
#include "albumist/skins/container.h"
#include "albumist/skins/skins.h"
#include "platform/classes/application.h"
#include "platform/controls/calls.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

Rect CentredIn(const Rect& area, Size size) {
    return MakeRect(
        {area.left + (area.width() - size.width) / 2, area.top + (area.height() - size.height) / 2},
        size);
}

IconHandle ProgramIconOfUsualSize() {
    const int side = system_metrics.icon_size * GetDensity();
    const auto file = VWDC_SkinResources().Find(skins::icon_type, IDB_PROGRAM_ICON);
    for (const IconHandle& icon : ReadIconFile(file.value_or(ResourceData()))) {
        if (icon->pixel_size() != Size{side, side})
            continue;
        // On the dialog's white it is opaque, and can be made anew for this density.
        std::vector<uint32_t> pixels;
        for (const uint32_t pixel : icon->pixels())
            pixels.push_back(pixel + (0xFF - (pixel >> 24)) * 0x01010101);
        return std::make_shared<Icon>(side, side, pixels, GetDensity());
    }
    return nullptr;
}

std::unique_ptr<CDialog> MakeSplashDialog() {
    auto dialog = std::make_unique<APP_SplashDialog>();
    if (!dialog->Create(IDD_SPLASH))
        return nullptr;
    CentreWindowIn(*dialog, GetWorkArea());
    return dialog;
}

} // namespace

void CentreWindowIn(WindowHandle window, const Rect& area) {
    MoveWindow(window, CentredIn(area, GetWindowRect(window).size()));
}

const MessageMap& APP_SplashDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &APP_SplashDialog::OnPaint>(),
        OnMessage<WM_ERASEBKGND, &APP_SplashDialog::OnEraseBackground>(),
        OnMessage<WM_CTLCOLORSTATIC, &APP_SplashDialog::OnControlColour>(),
        OnMessage<WM_CTLCOLORBTN, &APP_SplashDialog::OnControlColour>(),
    };
    static const MessageMap map = {entries, &CDialog::GetMessageMap()};
    return map;
}

bool APP_SplashDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    ModifyStyle(window(), 0, WS_CLIPCHILDREN);
    const WindowHandle placeholder = GetDlgItem(window(), IDC_SPLASH_PICTURE);
    const Rect place = GetPlaceInParent(placeholder);
    DestroyWindow(placeholder);
    LoadPicture(place);

    const auto [major, minor, build, revision] = GetProgramVersion();
    const MessageValue numbers[] = {major, minor, build, revision};
    SetDlgItemText(window(), IDC_VERSION,
                   UT_FormatMessage(GetDlgItemText(window(), IDC_VERSION), numbers));
    return true;
}

void APP_SplashDialog::LoadPicture(const Rect& place) {
    const int density = GetDensity();
    const IM_JpegImage image(
        UT_LoadResource(IDB_SPLASH, skins::JfifType(density), &VWDC_SkinResources()));
    picture_ = image.DecodeBitmap();
    picture_rect_ = CentredIn(place, {image.width() / density, image.height() / density});
}

void APP_SplashDialog::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    paint.context->FillRect(GetClientRect(window()), skins::white);
    if (picture_) {
        const BitmapInfo& info = picture_->info();
        paint.context->StretchDIBits(picture_rect_, MakeRect({}, {info.width, info.rows()}), info,
                                     picture_->pixels().data());
    }
}

BrushHandle APP_SplashDialog::OnControlColour(DeviceContext& context, WindowHandle) {
    context.SetTextColor(skins::ink);
    context.SetBkColor(skins::white);
    return CreateSolidBrush(skins::white);
}

APP_AboutDialog::APP_AboutDialog() : APP_SplashDialog(IDD_ABOUT) {}

bool APP_AboutDialog::OnInitDialog() {
    APP_SplashDialog::OnInitDialog();
    if (const IconHandle icon = ProgramIconOfUsualSize())
        SetStaticIcon(GetDlgItem(window(), IDC_ABOUT_ICON), icon);
    link_.SubclassDlgItem(IDC_ABOUT_LINK, window());
    return true;
}

void AB_SplashHolder::Show(bool show) {
    if (show && !thread_) {
        thread_.emplace(MakeSplashDialog);
        shown_ = true;
    } else if (!show && std::exchange(shown_, false)) {
        thread_->Close();
        if (const CWnd* main_window = CWinApp::Get()->main_window())
            SetForegroundWindow(*main_window);
    }
}
