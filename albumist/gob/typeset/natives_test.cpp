#include "albumist/gob/typeset/natives.h"

#include <gmock/gmock.h>

#include "albumist/foundation/script_call.h"
#include "rxapi11/rxapi11.h"

namespace {

class TypesetNatives : public testing::Test {
protected:
    TypesetNatives() {
        StartScripting();
        EXPECT_TRUE(Typeset_RegisterScriptFunctions());
        Scripting().run_text(R"(
            static append_text_run(into, box, in_use, size, face) {
                auto run;
                run = struct("codes", array(), "widths", array(), "char_widths", array());
                push(into, run + struct("size", size, "face", face));
                return run;
            }
            static append_text_rule(into, box, x0, y0, x1, y1, thickness, size) { push(into, size); }
            static summary(rtf, widths) {
                auto all;
                set_text_runs_and_rules(all = array(), rtf, 50.0, 9.0, 0.0, 1.0, 0, 0, widths);
                return sprintf("%s %.4f %d %d %g", all[0].face, all[0].size, all[0].codes[1],
                               nels(all[0].widths), all[1]);
            })");
    }
    ~TypesetNatives() override { StopScripting(); }
};

TEST_F(TypesetNatives, ScriptsGetRunsAndRules) {
    EXPECT_EQ(
        script::call<std::string>("summary", "{\\rtf1\\ul a\\u937?}", Scripting().make_array()),
        "Times New Roman 8.4722 937 2 48");
    EXPECT_THROW(script::call("summary", "{", Scripting().make_array()), ICI_Exception);
    EXPECT_THAT([] { script::call("summary", "{", Scripting().make_array({ici::Value(1)})); },
                testing::ThrowsMessage<ICI_Exception>(
                    testing::HasSubstr("Line width parameter not float")));
}

TEST_F(TypesetNatives, Encodings) {
    EXPECT_EQ(script::call<std::string>("get_encoding", 204), "win_1251");
    EXPECT_EQ(script::call<std::string>("get_encoding", 1), RX_string_local_encoding());
    EXPECT_TRUE(script::call<bool>("is_dbcs_lead_byte", 0xC3));
    EXPECT_FALSE(script::call<bool>("is_dbcs_lead_byte", 0x1C3));
}

} // namespace
