#include "albumist/settings/exceptions.h"

#include "albumist/foundation/text.h"
#include "albumist/language/settings.h"
#include "albumist/settings/printer/texts.h"
#include "platform/base/text.h"

namespace {

constexpr size_t longest_printer_name = 255;

} // namespace

ASG_PrinterException::ASG_PrinterException(std::string_view printer)
    : CException("The printer cannot be used"),
      printer_(platform::CutText(printer, longest_printer_name)) {}

std::string ASG_PrinterException::GetErrorMessage() const {
    if (printer_.empty())
        return ASG_Text(IDS_NO_USABLE_PRINTER);
    return UT_SubstituteParams(ASG_Text(IDS_PRINTER_FAILED), printer_);
}

std::string ASG_AlbumTypeException::GetErrorMessage() const {
    return ASG_Text(IDS_ALBUM_TYPE_UNUSABLE);
}

void ASG_RaisePrinterException(std::string_view printer) {
    throw ASG_PrinterException(printer);
}

void ASG_RaisePrinterExceptionNoText() {
    throw ASG_PrinterException();
}

void ASG_RaiseAlbumTypeException() {
    throw ASG_AlbumTypeException();
}
