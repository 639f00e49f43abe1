#include "platform/print/extension.h"

#include <gmock/gmock.h>

#include "platform/base/module.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/test_printers.h"

namespace platform::extension {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

class Extension : public testing::Test {
protected:
    void Open(std::string_view name) {
        printer = OpenPrinter(name);
        mode = DocumentProperties(*printer).value();
        std::error_code error;
        module = Module::Load(GetPrinterDriver(*printer)->config_file, error);
        ASSERT_TRUE(module) << error.message();
    }

    bool Call(Operation operation, Item item, void* value) {
        const auto entry = reinterpret_cast<ExtensionEntryPoint>(module->Symbol(entry_point_name));
        return entry(printer.get(), nullptr, nullptr, operation, item, &mode, value) == 0;
    }
    std::optional<int32_t> Ask(Operation operation, Item item, int32_t value = -7) {
        return Call(operation, item, &value) ? std::optional(value) : std::nullopt;
    }
    template <typename Entry>
    std::vector<Entry> List(Operation operation, Item item) {
        std::vector<Entry> entries(static_cast<size_t>(Ask(count, item).value()));
        EXPECT_TRUE(Call(operation, item, entries.data()));
        return entries;
    }

    TestPrinters printers;
    PrinterHandle printer;
    DEVMODE mode;
    std::unique_ptr<Module> module;
};

TEST_F(Extension, ListsTheChoicesAndTakesOnlyThose) {
    EXPECT_EQ(GetPrinterDriver(*OpenPrinter("Lab 10"))->config_file, "");
    printers.Amend("Photo", "refuses = item 50");
    Open("Photo");
    EXPECT_EQ(Ask(get, version).value() >> 16, 1);
    EXPECT_THAT(List<int32_t>(identifiers, borderless_media_type), ElementsAre(2, 3));
    EXPECT_STREQ(List<ChoiceName>(names, cartridge).at(1).text, "Photo colour");
    EXPECT_THAT(List<PrinterQuality>(identifiers, quality),
                ElementsAre(FieldsAre(3, 300), FieldsAre(2, 600), FieldsAre(1, 600)));
    EXPECT_TRUE(Ask(set, media_type, 3));
    EXPECT_FALSE(Ask(set, media_type, 9));
    EXPECT_FALSE(Ask(set, paper_source, 2));
    EXPECT_EQ(Ask(translate, paper_code, 11), 11);
    EXPECT_FALSE(Ask(translate, paper_code, 8));

    // What was set survives the driver's check.
    ASSERT_TRUE(DocumentProperties(*printer, mode));
    EXPECT_EQ(Ask(get, media_type), 3);
    std::string bytes(static_cast<size_t>(Ask(available, device_mode).value()), '\0');
    ASSERT_TRUE(Call(data, device_mode, bytes.data()));
    EXPECT_EQ(ReadDeviceMode(bytes), mode);
}

TEST_F(Extension, TheAreaReachesBeyondTheEdgeByTheOverprint) {
    Open("Photo");
    Area area = {};
    ASSERT_TRUE(Call(get, borderless_margin_area, &area));
    EXPECT_THAT(area, FieldsAre(300, 300, 20400, 28000));
    ASSERT_TRUE(Ask(set, borderless, 1) && Ask(set, overprint, 2));
    ASSERT_TRUE(Call(get, borderless_printable_area, &area));
    EXPECT_THAT(area, FieldsAre(-200, -200, 21400, 30100));
}

TEST_F(Extension, PdfFileOffersBothSidesAndEmptyLists) {
    Open("PDF file");
    for (const Item item :
         {cartridge, media_type, paper_source, borderless_media_type, duplex_unit})
        EXPECT_EQ(Ask(count, item), 0) << item;
    EXPECT_TRUE(Call(identifiers, cartridge, nullptr)); // An empty list needs no room.
    EXPECT_EQ(Ask(available, borderless), 0);
    EXPECT_FALSE(Ask(set, borderless, 1));
    EXPECT_EQ(Ask(count, duplex), 2);

    // The edge may be set before or after the sides.
    ASSERT_TRUE(Ask(set, duplex_edge, 2));
    EXPECT_EQ(mode.dmDuplex, DMDUP_SIMPLEX);
    ASSERT_TRUE(Ask(set, duplex, 1));
    EXPECT_EQ(mode.dmDuplex, DMDUP_HORIZONTAL);
    ASSERT_TRUE(Ask(set, duplex_edge, 0));
    EXPECT_EQ(mode.dmDuplex, DMDUP_VERTICAL);
}

} // namespace
} // namespace platform::extension
