#include "tools/art/names.h"

#include "tools/art/drawing.h"

namespace art {

namespace {

constexpr std::string_view languages[] = {"french",   "german",   "italian",
                                          "japanese", "schinese", "spanish"};

struct Name {
    std::string_view english;
    std::string_view others[std::size(languages)];
};

// In no language may one name begin with another: lists find a name by its start.
constexpr Name names[] = {
    {"Simple", {"Simple", "Schlicht", "Semplice", "シンプル", "简约", "Sencillo"}},
    {"Noir", {"Noir", "Noir", "Noir", "ノワール", "暗夜", "Noir"}},
    {"Instant Prints",
     {"Instantanés", "Sofortbilder", "Istantanee", "インスタント写真", "即时照片", "Instantáneas"}},
    {"Scrapbook", {"Collage", "Sammelalbum", "Ritagli", "スクラップブック", "剪贴簿", "Recortes"}},
    {"Wedding", {"Mariage", "Hochzeit", "Matrimonio", "ウェディング", "婚礼", "Boda"}},
    {"Baby", {"Bébé", "Baby", "Bebè", "ベビー", "宝宝", "Bebé"}},
    {"Travel", {"Voyage", "Reise", "Viaggio", "旅行", "旅行", "Viaje"}},
    {"Botanical", {"Botanique", "Botanik", "Botanica", "ボタニカル", "植物", "Botánica"}},
    {"Winter", {"Hiver", "Winter", "Inverno", "冬", "冬日", "Invierno"}},
    {"Birthday", {"Anniversaire", "Geburtstag", "Compleanno", "誕生日", "生日", "Cumpleaños"}},
    {"Seaside", {"Bord de mer", "Am Meer", "Al mare", "海辺", "海滨", "Playa"}},
    {"Heritage", {"Héritage", "Erbstück", "D’epoca", "アンティーク", "典藏", "Legado"}},
    {"Classic", {"Classique", "Klassisch", "Classico", "クラシック", "经典", "Clásico"}},
};

} // namespace

std::string Translations(std::string_view name) {
    for (const auto& [english, others] : names) {
        if (english != name)
            continue;
        std::string text = "group_lang=[struct ";
        for (size_t i = 0; i < std::size(languages); i++)
            text += std::string(languages[i]) + "=" + Quoted(others[i]) + ",";
        return text + "],";
    }
    return {};
}

} // namespace art
