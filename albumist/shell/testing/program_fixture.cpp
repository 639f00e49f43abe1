#include "albumist/shell/testing/program_fixture.h"

#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/script_value.h"
#include "platform/base/path.h"
#include "platform/testing/source_path.h"

int TestedApp::DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                            const std::function<bool()>& until) {
    auto& host = dynamic_cast<platform::MemoryHost&>(platform::GetHost());
    if (host.message_box_answers.empty() && host.WaitingSteps() == 0) {
        ADD_FAILURE() << "Nobody expected this message: " << text;
        host.message_box_answers.push_back(platform::IDCANCEL);
    }
    return DrivenApp::DoMessageBox(text, type, help_context, until);
}

void ProgramTest::Start(std::vector<std::string> arguments) {
    if (!running.emplace().Start(std::move(arguments)))
        throw std::runtime_error("The program did not start.");
    Settle();
}

void ProgramTest::Command(uint32_t id) {
    EXPECT_TRUE(app().Command(id)) << "The command " << id << " is disabled.";
    Settle();
}

std::string ProgramTest::SamplePhoto(size_t index) {
    constexpr std::string_view names[] = {"alps",  "dawn",    "dunes", "evening",
                                          "fjord", "poppies", "storm", "winter"};
    const std::string folder = platform::ProgramPath(platform::SourcePath("data/samples/photos"));
    return platform::PathAppend(folder, names[index % std::size(names)]) + ".jpg";
}

void ProgramTest::AddPhotos(size_t count) {
    std::vector<AB_PhotoToAdd> photos;
    for (size_t i = 0; i < count; i++)
        photos.push_back({SamplePhoto(i)});
    document().AddPhoto(photos);
    Settle();
}

std::vector<ici::Root> ProgramTest::Photos() {
    std::vector<ici::Root> photos;
    const ici::Root pages = document().pages().GetPages();
    for (size_t page = 0; page < pages->size(); page++) {
        const ici::Root on_page = document().pages().PagePhotos(pages->at(page));
        for (size_t i = 0; i < on_page->size(); i++)
            photos.push_back(ICI_Hold(on_page->at(i)));
    }
    return photos;
}

std::vector<std::string> ProgramTest::PhotoNames() {
    std::vector<std::string> names;
    for (const ici::Root& photo : Photos())
        names.emplace_back(platform::PathStripPath(document().photos().PhotoGetImagePath(photo)));
    std::ranges::sort(names);
    return names;
}

std::vector<std::string> ProgramTest::Messages() const {
    std::vector<std::string> texts;
    for (const auto& box : host.message_boxes)
        texts.push_back(box.text);
    return texts;
}

std::string ProgramTest::StatusText() {
    return platform::GetWindowText(platform::GetDlgItem(frame(), platform::AFX_IDW_STATUS_BAR));
}
