// A theme is a cover, inner pages, and the frames and clip-art that go with them.
#pragma once

#include "tools/art/kinds.h"
#include "tools/art/motifs.h"

namespace art {

// The cover is drawn at full size. Inner pages are quieter, and differ by their seed.
struct Sheet {
    bool cover;
    int seed;
    double Size(double inner) const { return cover ? 1 : inner; }
};

// Which layouts take turns: many photos a page, few and large ones, or photos that lie askew.
enum class Pace { calm, stately, playful };

// What the pictures of a theme show: a title, and the numbers of sample photos, the cover's first.
struct Example {
    std::string title;
    std::vector<int> photos;
};

struct Theme {
    std::string name;
    std::string title_face; // Where it is not installed, the title has the default one.
    Example example;
    Drawing (*border)(Sheet);
    Area cover_area = {{44, 54}, {253, 188}};
    double title_height = 33; // Of its middle on the cover.
    Point title_margins;      // Left to the ornaments beside it, and beyond it at the edge.
    Area page_area = {};
    Detail detail = {};
    Pace pace = Pace::calm;
    Colour page_number;          // Dark or pale, as it may stand on a photo.
    double page_number_foot = 0; // Above what runs along the lower edge.
    // The same for the cover's border, which people choose for inner pages too; 0 for no other.
    double cover_number_foot = 0;
    Kit cover_frame;
    Kits frames; // Without any the pages take the cover's.
    Kit title, text, caption;
    Kits clip_art; // The first is the theme's own.
};

Theme SimpleTheme();
Theme NoirTheme();
Theme InstantPrintsTheme();
Theme ScrapbookTheme();
Theme WeddingTheme();
Theme BabyTheme();
Theme TravelTheme();
Theme BotanicalTheme();
Theme WinterTheme();
Theme BirthdayTheme();
Theme SeasideTheme();
Theme HeritageTheme();

// The one list of them. Scripts find it in the file of themes.
constexpr Theme (*all_themes[])() = {
    SimpleTheme, NoirTheme,      InstantPrintsTheme, ScrapbookTheme, WeddingTheme, BabyTheme,
    TravelTheme, BotanicalTheme, WinterTheme,        BirthdayTheme,  SeasideTheme, HeritageTheme,
};

// What belongs to no theme.
Kits LooseBorders();
Kits LooseFrames();
Kits ParticleArt();
Kits Masks();
Kits LooseTextFrames();
Kits LooseClipArt();
Kit Ticket(std::string name, Colour ink, Colour paper);

// The theme's kits, and its entry in the file of themes.
Kits ThemeKits(const Theme& theme);
std::string ThemeEntry(const Theme& theme);

} // namespace art
