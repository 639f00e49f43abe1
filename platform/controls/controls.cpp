#include "platform/controls/controls.h"

namespace platform {

void RegisterControls() {
    RegisterButton();
    RegisterComboBox();
    RegisterEdit();
    RegisterListBox();
    RegisterListView();
    RegisterProgressBar();
    RegisterRichEdit();
    RegisterStatic();
    RegisterStatusBar();
    RegisterToolTip();
    RegisterTrackBar();
    RegisterTreeView();
    RegisterUpDown();
}

} // namespace platform
