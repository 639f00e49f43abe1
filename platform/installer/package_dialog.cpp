#include "platform/installer/package_dialog.h"

#include <algorithm>
#include <future>

#include "platform/base/path.h"
#include "platform/controls/controls.h"
#include "platform/controls/rtf.h"
#include "platform/dialogs/dialog.h"
#include "platform/shell/special_folder.h"
#include "platform/windows/windows.h"

namespace platform::installer {
namespace {

constexpr uint32_t first_control_id = 100;
constexpr int control_visible = 1, control_enabled = 2;

struct PackageControl {
    std::string name, type, property, value;
    int attributes;
};

// Packages measure in twelfths of a line, dialogs in eighths; a line here is higher than theirs.
int32_t DialogUnits(int length) {
    return std::clamp(length, -10000, 10000) * 2 / 3;
}

std::string PlainText(const std::string& rich_text) {
    const std::optional<RichText> read = ReadRtf(rich_text);
    return read ? std::string(read->text()) : rich_text;
}

// What a person types is a folder of his system, perhaps from his home on.
std::string TypedFolder(const std::string& text) {
    if (text == "~" || text.starts_with("~/"))
        return GetHomeFolder() + ProgramPath(text.substr(1)).substr(text.size() > 1 ? 2 : 0);
    return text.starts_with('/') ? ProgramPath(text) : "";
}

class PackageDialog {
public:
    PackageDialog(Session& session, const std::string& name) : session_(session), name_(name) {
        RegisterControls();
        const Row row = Rows("SELECT `Width`, `Height`, `Title`, `Control_Default`, "
                             "`Control_Cancel` FROM `Dialog` WHERE `Dialog` = ?")
                            .at(0);
        default_ = row[3];
        cancel_ = row[4];
        std::vector<Row> controls =
            Rows("SELECT `Control`, `Type`, `X`, `Y`, `Width`, `Height`, `Attributes`, `Property`, "
                 "`Text` FROM `Control` WHERE `Dialog_` = ?");
        std::ranges::stable_sort(
            controls, {}, [](const Row& c) { return std::pair(Number(c[3]), Number(c[2])); });
        for (const Row& control : controls)
            AddControl(control);
        template_.caption = session.Format(row[2]);
        template_.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER;
        template_.place = {0, 0, DialogUnits(Number(row[0])),
                           DialogUnits(Number(row[1]) - unused_height_)};
    }

    // `started` hears of the window when it is ready; from then on only the button is looked at.
    intptr_t Run(const std::function<void(WindowHandle)>& started = {}) {
        const auto procedure = [&](WindowHandle window, uint32_t message, WParam wparam,
                                   LParam lparam) -> intptr_t {
            if (message == WM_INITDIALOG) {
                window_ = window;
                Refresh();
                if (started)
                    started(window);
            } else if (message == work_is_done) {
                EndDialog(window, IDOK);
            } else if (message == WM_COMMAND && window_) {
                const uint32_t id = wparam & 0xFFFF;
                started ? void(session_.cancelled = session_.cancelled || id == IDCANCEL)
                        : OnCommand(id);
                return 0;
            }
            return CallNextProcedure(window, message, wparam, lparam);
        };
        return DialogBox(template_, {.procedure = procedure});
    }

    static constexpr uint32_t work_is_done = WM_USER + 100;

private:
    std::vector<Row> Rows(const char* sql) const { return session_.database.Query(sql, {name_}); }

    void Add(const PackageControl& control, const char* window_class, uint32_t style,
             const std::string& text, int x, int y, int width, int height) {
        uint32_t id = first_control_id + static_cast<uint32_t>(controls_.size());
        if (control.name == default_ || control.name == cancel_)
            id = control.name == default_ ? IDOK : IDCANCEL;
        controls_[id] = control;
        template_.controls.push_back({window_class,
                                      id,
                                      WS_CHILD | style,
                                      0,
                                      text,
                                      {DialogUnits(x), DialogUnits(y - unused_height_),
                                       DialogUnits(width), DialogUnits(height)}});
    }

    void AddControl(const Row& row) {
        PackageControl control = {row[0], row[1], row[7], "", Number(row[6])};
        const int x = Number(row[2]), y = Number(row[3]), width = Number(row[4]),
                  height = Number(row[5]);
        const auto add = [&](const char* window_class, uint32_t style, const std::string& text) {
            Add(control, window_class, style, text, x, y, width, height);
        };
        if (control.type == "PushButton")
            add("Button",
                WS_TABSTOP | WS_GROUP |
                    (control.name == default_ ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                session_.Format(row[8], true));
        else if (control.type == "ScrollableText")
            add("RichEdit20A", WS_GROUP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_READONLY,
                PlainText(row[8]));
        else if (control.type == "PathEdit")
            add("Edit", WS_TABSTOP | WS_GROUP | WS_BORDER | ES_AUTOHSCROLL,
                session_.Format("[" + control.property + "]", true));
        else if (control.type == "RadioButtonGroup")
            unused_height_ += height - AddRadioButtons(control, x, y);
        else // Where no button is the default, the focus begins here: Enter may be pressed twice.
            add("Static", WS_GROUP | SS_NOPREFIX | (default_.empty() ? WS_TABSTOP : 0),
                session_.Format(row[8], true));
    }

    // Answers the height that they take: what lies below a group moves up to its last button. One
    // button alone would be no choice.
    int AddRadioButtons(PackageControl group, int x, int y) {
        std::vector<Row> buttons =
            session_.database.Query("SELECT `Order`, `Value`, `X`, `Y`, `Width`, `Height`, `Text` "
                                    "FROM `RadioButton` WHERE `Property` = ?",
                                    {group.property});
        std::ranges::sort(buttons, {}, [](const Row& button) { return Number(button[0]); });
        int used = 0;
        for (const Row& button : buttons.size() > 1 ? buttons : std::vector<Row>()) {
            group.value = button[1];
            Add(group, "Button", BS_AUTORADIOBUTTON | (used ? 0 : WS_GROUP | WS_TABSTOP),
                session_.Format(button[6], true), x + Number(button[2]), y + Number(button[3]),
                Number(button[4]), Number(button[5]));
            used = std::max(used, Number(button[3]) + Number(button[5]));
        }
        return used;
    }

    void Refresh() {
        const std::vector<Row> conditions = Rows(
            "SELECT `Control_`, `Action`, `Condition` FROM `ControlCondition` WHERE `Dialog_` = ?");
        for (const auto& [id, control] : controls_) {
            bool visible = control.attributes & control_visible,
                 enabled = control.attributes & control_enabled;
            for (const Row& row : conditions)
                if (row[0] == control.name && session_.Holds(row[2])) {
                    visible |= row[1] == "Show";
                    enabled &= row[1] != "Disable";
                }
            ShowWindow(GetDlgItem(window_, id), visible ? SW_SHOW : SW_HIDE);
            EnableWindow(GetDlgItem(window_, id), enabled);
            if (control.type == "RadioButtonGroup")
                SendDlgItemMessage(window_, id, BM_SETCHECK,
                                   session_.Get(control.property) == control.value);
        }
    }

    void OnCommand(uint32_t id) {
        const auto found = controls_.find(id);
        if (found == controls_.end()) {
            if (id == IDCANCEL) // The window is closed, and has only one way out.
                OnCommand(IDOK);
            return;
        }
        const PackageControl& control = found->second;
        if (control.type == "RadioButtonGroup")
            session_.Set(control.property, control.value);
        else if (control.type == "PathEdit")
            session_.Set(control.property, TypedFolder(GetDlgItemText(window_, id)));
        else if (control.type == "PushButton" && IsWindowEnabled(GetDlgItem(window_, id)))
            return Press(control.name);
        Refresh();
    }

    // An event "[NAME]" sets a property; "EndDialog" goes on with "Return" and gives up with
    // "Exit".
    void Press(const std::string& button) {
        for (const Row& row : Rows("SELECT `Control_`, `Event`, `Argument` FROM `ControlEvent` "
                                   "WHERE `Dialog_` = ?")) {
            if (row[0] == button && row[1] == "EndDialog")
                EndDialog(window_, row[2] == "Return" ? IDOK : IDCANCEL);
            else if (row[0] == button && row[1].size() > 2)
                session_.Set(row[1].substr(1, row[1].size() - 2), session_.Format(row[2]));
        }
    }

    Session& session_;
    const std::string name_;
    std::string default_, cancel_;
    DialogTemplate template_;
    std::map<uint32_t, PackageControl> controls_;
    int unused_height_ = 0;
    WindowHandle window_ = 0;
};

} // namespace

bool IsPackageDialog(const Session& session, const std::string& name) {
    return !session.database.Query("SELECT `Dialog` FROM `Dialog` WHERE `Dialog` = ?", {name})
                .empty();
}

bool ShowPackageDialog(Session& session, const std::string& name) {
    return PackageDialog(session, name).Run() == IDOK;
}

void ShowPackageDialogDuring(Session& session, const std::string& name,
                             const std::function<void()>& work) {
    std::packaged_task<void()> task(work);
    std::future<void> outcome = task.get_future();
    std::jthread worker;
    PackageDialog(session, name).Run([&](WindowHandle window) {
        worker = std::jthread([&task, window] {
            task();
            PostMessage(window, PackageDialog::work_is_done);
        });
    });
    if (!worker.joinable())
        task();
    outcome.get();
}

} // namespace platform::installer
