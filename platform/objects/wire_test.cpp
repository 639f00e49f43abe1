#include <gtest/gtest.h>

#include "platform/objects/wire.h"

namespace platform {
namespace {

TEST(Wire, MessagesComeBackAndDamagedOnesDoNot) {
    WireMessage message;
    message.kind = WireMessage::call;
    message.request = 0x123456789;
    message.object = 7;
    message.guid = Guid("{8A3C21F0-5C1B-4E43-9E0B-6E4A7D1C0F21}");
    message.number = -3;
    message.member = CallKind::set;
    message.values = {std::monostate(),
                      int16_t(-2),
                      int32_t(70000),
                      true,
                      1.5f,
                      -0.1,
                      Date{38091.5},
                      std::string("a\0b", 3),
                      Bytes{0, 255},
                      Texts{"a", ""},
                      WireReference{WireReference::sender, 9, {message.guid, Guid()}}};
    const std::string bytes = EncodeMessage(message);
    ASSERT_GT(bytes.size(), 4u);
    const std::string_view body = std::string_view(bytes).substr(4);
    EXPECT_EQ(std::string(bytes, 0, 4), std::string({char(body.size()), 0, 0, 0}));

    const auto read = DecodeMessage(body);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->request, message.request);
    EXPECT_EQ(read->object, message.object);
    EXPECT_EQ(read->guid, message.guid);
    EXPECT_EQ(read->number, message.number);
    EXPECT_EQ(read->member, message.member);
    EXPECT_EQ(read->values, message.values);

    for (size_t length = 0; length < body.size(); length++)
        EXPECT_FALSE(DecodeMessage(body.substr(0, length))) << length;
    EXPECT_FALSE(DecodeMessage(std::string(body) + "x"));
    // A list that claims four thousand million values.
    EXPECT_FALSE(
        DecodeMessage(std::string("\3\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\xFF\xFF\xFF\xFF", 21)));
}

} // namespace
} // namespace platform
