// Why a setting cannot be computed. The orchestrator answers both by looking again at what the
// printer offers; a person reads their texts only when that does not help.
#pragma once

#include <string>
#include <string_view>

#include "platform/classes/exception.h"

class ASG_PrinterException : public platform::CException {
public:
    explicit ASG_PrinterException(std::string_view printer = {});
    const std::string& printer() const { return printer_; } // Empty when none can be used.
    std::string GetErrorMessage() const override;

private:
    std::string printer_;
};

class ASG_AlbumTypeException : public platform::CException {
public:
    ASG_AlbumTypeException() : CException("The album type cannot be used") {}
    std::string GetErrorMessage() const override;
};

[[noreturn]] void ASG_RaisePrinterException(std::string_view printer);
[[noreturn]] void ASG_RaisePrinterExceptionNoText();
[[noreturn]] void ASG_RaiseAlbumTypeException();
