#include "printcom/messages.h"

#include "platform/base/module.h"
#include "platform/classes/application.h"
#include "platform/dialogs/dialogs.h"
#include "printcom/translated_text.h"

using namespace platform;

namespace {

std::string ComponentText(unsigned id) {
    static const auto texts = [] {
        std::error_code error;
        return Resources::Load(GetProgramFolder() + "RxPrintCom.res", error);
    }();
    return texts ? TranslatedText(*texts, id) : std::string();
}

} // namespace

bool RXPC_AskYesNo(unsigned text_id) {
    return AfxMessageBox(ComponentText(text_id), MB_YESNO) == IDYES;
}

std::string RXPC_FailureText(unsigned text_id, std::string_view job_name, std::string_view reason) {
    const MessageValue inserts[] = {job_name, reason};
    return FormatInOrder(ComponentText(text_id), inserts);
}

void RXPC_Tell(const std::string& failure) {
    AfxMessageBox(failure, MB_ICONERROR);
}
