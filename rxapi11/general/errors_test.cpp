#include "rxapi11/general/messages.h"

#include <gtest/gtest.h>

TEST(Errors, TheFirstOneStays) {
    Core core;
    EXPECT_FALSE(error_issue(core, 0));
    EXPECT_FALSE(error_pending(core));
    error_issue(core, 601019, "a.jpg", 7, 1.5f, 0.25, Hex{10});
    error_issue(core, 902025);
    EXPECT_EQ(core.errors.number, 601019);
    EXPECT_EQ(core.errors.arguments,
              (std::vector<std::string>{"a.jpg", "7", "1.500000", "0.25", "000a"}));
    {
        ErrorsAside aside(core);
        error_issue(core, 601000, "other");
        EXPECT_EQ(core.errors.number, 601000);
    }
    EXPECT_EQ(core.errors.number, 601019);
    EXPECT_EQ(error_clear(core), 5);
    EXPECT_EQ(error_text(core), nullptr);
}

TEST(Messages, TheBestLineWins) {
    const char* messages = "# 601019 en-US a comment\n"
                           "601000 en-US File error %s\n"
                           "601019 en-US\tFile %s not found\n"
                           "601019 de-DE Datei %s fehlt\r\n"
                           "\n"
                           "no line 901001\n"
                           "901000 en-US %d%% of %s, then %s";
    struct {
        const char* language;
        const char* country;
        int32_t number;
        const char* text;
    } cases[] = {
        {"de", "DE", 601019, "Datei x fehlt"},
        {"en", "US", 601019, "File x not found"},
        {"en", "US", 601020, "File error x"},
        {"de", "DE", 601020, "File error x"},
        {"fr", "FR", 601019, "Datei x fehlt"},
        {"en", "US", 901001, "x%% of %s, then %s"},
        {"en", "US", 301000, "Error 301000: (Error message file missing/corrupt), Args: x"},
    };
    for (auto& c : cases) {
        ClientSettings client;
        client.language = c.language;
        client.country = c.country;
        ErrorState error = {c.number, {"x"}, {}};
        EXPECT_EQ(format_message(best_message(messages, c.number, client), error), c.text);
    }
    EXPECT_EQ(format_message("", {902025, {}, {}}),
              "Error 902025: (Error message file missing/corrupt)");
}
