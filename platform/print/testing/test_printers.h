// Gives a test the described printers "Card", "Lab 10" (the default) and "Photo", in this order
// before "PDF file", and hides the computer's own. Programs that the test starts have them too.
//
//     TestPrinters printers;
//     printers.Amend("Lab 10", "refuses = paper 11");
//     ... print "Holiday" on "Lab 10" ...
//     EXPECT_THAT(printers.Printed(), ElementsAre(EndsWith("Holiday.pdf")));
//
// Their descriptions lie beside this file.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/base/test_folder.h"

namespace platform {

class TestPrinters {
public:
    TestPrinters();
    TestPrinters(const TestPrinters&) = delete;
    ~TestPrinters();

    // Adds a printer, or replaces one.
    void Describe(std::string_view name, std::string_view description);
    std::string Text(std::string_view name) const; // Its description.
    // Adds lines to a description; they hold for whoever opens the printer from now on.
    void Amend(std::string_view name, std::string_view lines);
    // The printer vanishes, also for those who have it open.
    void Remove(std::string_view name);

    // The files that these printers have made, by name. "PDF file" writes into the documents
    // folder.
    std::vector<std::string> Printed() const;

private:
    std::string PathOf(std::string_view name) const;
    void SetVariable(const char* name, const std::string& value);

    TestFolder folder_;
    std::vector<std::pair<const char*, std::optional<std::string>>> earlier_variables_;
};

} // namespace platform
