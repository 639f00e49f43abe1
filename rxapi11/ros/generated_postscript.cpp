// Written by tools/charsets/make_tables.
// clang-format off
#include "rxapi11/ros/charset.h"

static constexpr ros_row postscript_dingbats_rows[] = {
    {0x0,
     u"\u0000\u0001\u0002\u0003\u0004\u0005\u0006\u0007\u0008\u0009\u000A\u000B\u000C\u000D"
     u"\u000E\u000F\u0010\u0011\u0012\u0013\u0014\u0015\u0016\u0017\u0018\u0019\u001A\u001B"
     u"\u001C\u001D\u001E\u001F ✁✂✃✄☎✆✇✈✉☛☞✌✍✎✏✐✑"
     u"✒✓✔✕✖✗✘✙✚✛✜✝✞✟✠✡✢✣✤✥✦✧★✩✪✫✬✭✮✯✰✱✲✳✴✵✶✷✸✹✺✻"
     u"✼✽✾✿❀❁❂❃❄❅❆❇❈❉❊❋●❍■❏❐❑❒▲▼◆❖◗❘❙❚❛❜❝❞\uFFFD"
     u"\uF8D7\uF8D8\uF8D9\uF8DA\uF8DB\uF8DC\uF8DD"
     u"\uF8DE\uF8DF\uF8E0\uF8E1\uF8E2\uF8E3\uF8E4"
     u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD"
     u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD"
     u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD❡❢❣❤❥❦❧♣♦♥♠①"
     u"②③④⑤⑥⑦⑧⑨⑩❶❷❸❹❺❻❼❽❾❿➀➁➂➃➄➅➆➇➈➉➊➋➌➍➎➏➐➑➒➓➔→↔"
     u"↕➘➙➚➛➜➝➞➟➠➡➢➣➤➥➦➧➨➩➪➫➬➭➮➯\uFFFD➱➲➳➴➵➶➷➸➹➺➻"
     u"➼➽➾"},
};
const ros_charset ros_postscript_dingbats(postscript_dingbats_rows);

static constexpr ros_row postscript_standard_rows[] = {
    {0x0,
     u"\u0000\u0001\u0002\u0003\u0004\u0005\u0006\u0007\u0008\u0009\u000A\u000B\u000C\u000D"
     u"\u000E\u000F\u0010\u0011\u0012\u0013\u0014\u0015\u0016\u0017\u0018\u0019\u001A\u001B"
     u"\u001C\u001D\u001E\u001F !\"#$%&’()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ["
     u"\\]^_‘abcdefghijklmnopqrstuvwxyz{|}~"},
    {0xA1,
     u"¡¢£⁄¥ƒ§¤'“«‹›ﬁﬂ\uFFFD–†‡·\uFFFD¶•‚„”»…‰"
     u"\uFFFD¿\uFFFD`´ˆ˜¯˘˙¨\uFFFD˚¸\uFFFD˝˛ˇ—"
     u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD"
     u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD"
     u"\uFFFD\uFFFDÆ\uFFFDª\uFFFD\uFFFD\uFFFD"
     u"\uFFFDŁØŒº\uFFFD\uFFFD\uFFFD\uFFFD\uFFFDæ"
     u"\uFFFD\uFFFD\uFFFDı\uFFFD\uFFFDłøœß"},
};
const ros_charset ros_postscript_standard(postscript_standard_rows);

static constexpr ros_row postscript_symbol_rows[] = {
    {0x0,
     u"\u0000\u0001\u0002\u0003\u0004\u0005\u0006\u0007\u0008\u0009\u000A\u000B\u000C\u000D"
     u"\u000E\u000F\u0010\u0011\u0012\u0013\u0014\u0015\u0016\u0017\u0018\u0019\u001A\u001B"
     u"\u001C\u001D\u001E\u001F !∀#∃%&∋()∗+,−./0123456789:;<=>?"
     u"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_\uF8E5αβχδεφγηιϕκλµνοπθρστυϖωξψζ{|}"
     u"∼"},
    {0xA0,
     u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…\uF8E6\uF8E7↵"
     u"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇\uF6DA\uF6D9\uF6DB∏√⋅¬∧∨"
     u"⇔⇐⇑⇒⇓◊〈\uF8E8\uF8E9\uF8EA∑\uF8EB\uF8EC"
     u"\uF8ED\uF8EE\uF8EF\uF8F0\uF8F1\uF8F2\uF8F3"
     u"\uF8F4\uFFFD〉∫⌠\uF8F5⌡\uF8F6\uF8F7\uF8F8"
     u"\uF8F9\uF8FA\uF8FB\uF8FC\uF8FD\uF8FE"},
};
const ros_charset ros_postscript_symbol(postscript_symbol_rows);
