// The numbers of all pictures in the skins' container. `tools/skins` draws them under these names,
// and `skins.h` puts them together into the tables that controls take.
//
// A frame is nine pictures with consecutive numbers, in reading order; its name is that of the
// upper left corner. Where a name stands for a run of pictures, the comment says what follows it.
#pragma once

// ---- Frames of windows, bars and menus

constexpr int IDB_WINDOW_BORDER = 30001;
constexpr int IDB_DIALOG_BACKGROUND = 31121;
constexpr int IDB_MENU_BAR = 30351; // Without the bottom row.
constexpr int IDB_MENU_BAR_HIGHLIGHT = 30691;
constexpr int IDB_MENU_FRAME = 30701;
constexpr int IDB_TAB_BAR = 30161;
constexpr int IDB_COMMAND_BAR = 30171;
constexpr int IDB_PANEL_BAR = 30181;           // Without the left column.
constexpr int IDB_ACTION_BAR = 30587;          // Only the centre and the right edge.
constexpr int IDB_SPLITTER_BACKGROUND = 30731; // Without the top row and the left column.

// ---- Frames of controls

constexpr int IDB_PUSH = 30021;
constexpr int IDB_PUSH_HOVER = 30031;
constexpr int IDB_PUSH_PRESSED = 30041;
constexpr int IDB_PUSH_DISABLED = 30051;

constexpr int IDB_COMBO = 30061;
constexpr int IDB_COMBO_HOVER = 30071;
constexpr int IDB_COMBO_PRESSED = 30081;
constexpr int IDB_COMBO_DISABLED = 30091;

constexpr int IDB_TAB = 30101;
constexpr int IDB_TAB_HOVER = 30111;
constexpr int IDB_TAB_PRESSED = 30121;
constexpr int IDB_TAB_CHECKED = 30131;
constexpr int IDB_TAB_CHECKED_HOVER = 30141;
constexpr int IDB_TAB_CHECKED_PRESSED = 30151;

constexpr int IDB_SECOND_TAB = 30191;
constexpr int IDB_SECOND_TAB_HOVER = 30201;
constexpr int IDB_SECOND_TAB_PRESSED = 30211;
constexpr int IDB_SECOND_TAB_CHECKED = 30221;
constexpr int IDB_SECOND_TAB_CHECKED_HOVER = 30231;
constexpr int IDB_SECOND_TAB_CHECKED_PRESSED = 30241;

constexpr int IDB_NARROW_TAB = 30291;
constexpr int IDB_NARROW_TAB_HOVER = 30301;
constexpr int IDB_NARROW_TAB_PRESSED = 30311;
constexpr int IDB_NARROW_TAB_CHECKED = 30321;
constexpr int IDB_NARROW_TAB_CHECKED_HOVER = 30331;
constexpr int IDB_NARROW_TAB_CHECKED_PRESSED = 30341;

constexpr int IDB_SECOND_NARROW_TAB = 30361;
constexpr int IDB_SECOND_NARROW_TAB_HOVER = 30371;
constexpr int IDB_SECOND_NARROW_TAB_PRESSED = 30381;
constexpr int IDB_SECOND_NARROW_TAB_CHECKED = 30391;
constexpr int IDB_SECOND_NARROW_TAB_CHECKED_HOVER = 30401;
constexpr int IDB_SECOND_NARROW_TAB_CHECKED_PRESSED = 30411;

constexpr int IDB_COMMAND = 30251;
constexpr int IDB_COMMAND_HOVER = 30261;
constexpr int IDB_COMMAND_PRESSED = 30271;
constexpr int IDB_COMMAND_DISABLED = 30281;

constexpr int IDB_TAB_BAR_TOGGLE = 30421;
constexpr int IDB_TAB_BAR_TOGGLE_HOVER = 30431;
constexpr int IDB_TAB_BAR_TOGGLE_PRESSED = 30441;

constexpr int IDB_PANEL_BAR_TOGGLE = 30551;
constexpr int IDB_PANEL_BAR_TOGGLE_HOVER = 30561;
constexpr int IDB_PANEL_BAR_TOGGLE_PRESSED = 30571;

constexpr int IDB_ACTION = 30651;
constexpr int IDB_ACTION_HOVER = 30661;
constexpr int IDB_ACTION_PRESSED = 30671;
constexpr int IDB_ACTION_DISABLED = 30681;

constexpr int IDB_CHOICE = 31061;
constexpr int IDB_CHOICE_HOVER = 31071;
constexpr int IDB_CHOICE_PRESSED = 31081;
constexpr int IDB_CHOICE_CHECKED = 31091;
constexpr int IDB_CHOICE_CHECKED_HOVER = 31101;
constexpr int IDB_CHOICE_CHECKED_PRESSED = 31111;

constexpr int IDB_LAYOUT_CHOICE = 31261;
constexpr int IDB_LAYOUT_CHOICE_HOVER = 31271;
constexpr int IDB_LAYOUT_CHOICE_PRESSED = 31281;
constexpr int IDB_LAYOUT_CHOICE_CHECKED = 31291;
constexpr int IDB_LAYOUT_CHOICE_DISABLED = 31301;

constexpr int IDB_SWATCH = 31161;
constexpr int IDB_SWATCH_HOVER = 31171;
constexpr int IDB_SWATCH_PRESSED = 31181;
constexpr int IDB_SWATCH_DISABLED = 31191;

constexpr int IDB_LIST = 31451;
constexpr int IDB_LIST_DISABLED = 31461;

constexpr int IDB_HEADER = 31471;
constexpr int IDB_HEADER_HOVER = 31481;
constexpr int IDB_HEADER_PRESSED = 31491;
constexpr int IDB_HEADER_DISABLED = 31501;

constexpr int IDB_CELL = 31511;
constexpr int IDB_CELL_HOVER = 31521;
constexpr int IDB_CELL_PRESSED = 31531;
constexpr int IDB_CELL_CHECKED = 31541;

constexpr int IDB_VIEW_THUMB = 30831;
constexpr int IDB_VIEW_THUMB_HOVER = 30841;
constexpr int IDB_VIEW_THUMB_PRESSED = 30851;
constexpr int IDB_VIEW_THUMB_DISABLED = 30861;

constexpr int IDB_TRAY_THUMB = 30931;
constexpr int IDB_TRAY_THUMB_HOVER = 30941;
constexpr int IDB_TRAY_THUMB_PRESSED = 30951;
constexpr int IDB_TRAY_THUMB_DISABLED = 30961;

constexpr int IDB_LIST_THUMB = 31831;
constexpr int IDB_LIST_THUMB_HOVER = 31841;
constexpr int IDB_LIST_THUMB_PRESSED = 31851;
constexpr int IDB_LIST_THUMB_DISABLED = 31861;

// ---- Single pixels, which are stretched

constexpr int IDB_MENU_HIGHLIGHT = 30715;
constexpr int IDB_DROP_DOWN_EDGE = 30771;
constexpr int IDB_DROP_DOWN_GROUND = 30775;
constexpr int IDB_DROP_DOWN_HIGHLIGHT = 30785;
constexpr int IDB_SEPARATOR = 31131;
constexpr int IDB_LIST_ITEM = 31225;
constexpr int IDB_LIST_ITEM_EDGE = 31228;
constexpr int IDB_LIST_ITEM_SELECTED = 31235;
constexpr int IDB_LIST_ITEM_SELECTED_EDGE = 31238;
constexpr int IDB_VIEW_TRACK = 30821;
constexpr int IDB_TRAY_TRACK = 30921;
constexpr int IDB_LIST_TRACK = 31821;

// ---- Runs of four: normal, under the mouse, pressed, disabled

constexpr int IDB_MINIMISE = 30461;
constexpr int IDB_MAXIMISE = 30471;
constexpr int IDB_RESTORE = 30481;
constexpr int IDB_CLOSE = 30491;
constexpr int IDB_ACTION_ARROW = 30611;
constexpr int IDB_COMBO_ARROW = 30761;
constexpr int IDB_SPIN_UP = 30871;
constexpr int IDB_SPIN_DOWN = 30875;
constexpr int IDB_VIEW_UP = 30801;
constexpr int IDB_VIEW_DOWN = 30811;
constexpr int IDB_TRAY_LEFT = 30901;
constexpr int IDB_TRAY_RIGHT = 30911;
constexpr int IDB_LIST_UP = 31801;
constexpr int IDB_LIST_DOWN = 31811;
constexpr int IDB_FOLDER_BACK = 31980;
constexpr int IDB_FOLDER_UP = 31984;
constexpr int IDB_FILES_DETAILS = 31988;
constexpr int IDB_FILES_MEDIUM = 31992;
constexpr int IDB_FILES_SMALL = 31996;
constexpr int IDB_FILES_LARGE = 32000;

// ---- Runs of seven, one for each state

constexpr int IDB_CHECK = 30511;
constexpr int IDB_RADIO = 30751;
constexpr int IDB_PORTRAIT = 30971;
constexpr int IDB_LANDSCAPE = 30981;

// ---- Icons of the bars and panels

constexpr int IDB_UNDO = 30520;
constexpr int IDB_UNDO_PRESSED = 30521;
constexpr int IDB_UNDO_DISABLED = 30522;
constexpr int IDB_REDO = 30523;
constexpr int IDB_REDO_PRESSED = 30524;
constexpr int IDB_REDO_DISABLED = 30525;
constexpr int IDB_SAVE = 30526;
constexpr int IDB_SAVE_PRESSED = 30527;
constexpr int IDB_SAVE_DISABLED = 30528;
constexpr int IDB_HELP = 30529;
constexpr int IDB_HELP_PRESSED = 30530;
constexpr int IDB_EXPAND = 30581;
constexpr int IDB_EXPAND_PRESSED = 30582;
constexpr int IDB_COLLAPSE = 30583;
constexpr int IDB_COLLAPSE_PRESSED = 30584;

constexpr int IDB_PHOTOS_TAB = 30531;
constexpr int IDB_PHOTOS_TAB_HOVER = 30532;
constexpr int IDB_PHOTOS_TAB_CHECKED = 30533;
constexpr int IDB_ALBUM_TAB = 30534;
constexpr int IDB_ALBUM_TAB_HOVER = 30535;
constexpr int IDB_ALBUM_TAB_CHECKED = 30536;
constexpr int IDB_PAPER_TAB = 30537;
constexpr int IDB_PAPER_TAB_HOVER = 30538;
constexpr int IDB_PAPER_TAB_CHECKED = 30539;
constexpr int IDB_ART_TAB = 30540;
constexpr int IDB_ART_TAB_HOVER = 30541;
constexpr int IDB_TEXT_TAB = 30542;
constexpr int IDB_TEXT_TAB_HOVER = 30543;
constexpr int IDB_PRINT_TAB = 30544;
constexpr int IDB_PRINT_TAB_HOVER = 30545;
constexpr int IDB_PRINT_TAB_CHECKED = 30546;

constexpr int IDB_THEMES_TAB = 30791;
constexpr int IDB_PAGE_BORDERS_TAB = 30792;
constexpr int IDB_PHOTO_FRAMES_TAB = 30793;
constexpr int IDB_TEXT_FRAMES_TAB = 30794;
constexpr int IDB_CLIP_ART_TAB = 30795;

constexpr int IDB_BOLD = 31001;
constexpr int IDB_BOLD_CHECKED = 31002;
constexpr int IDB_BOLD_DISABLED = 31007;
constexpr int IDB_ITALIC = 31003;
constexpr int IDB_ITALIC_CHECKED = 31004;
constexpr int IDB_ITALIC_DISABLED = 31008;
constexpr int IDB_UNDERLINE = 31005;
constexpr int IDB_UNDERLINE_CHECKED = 31006;
constexpr int IDB_UNDERLINE_DISABLED = 31009;
constexpr int IDB_ALIGN_LEFT = 30991;
constexpr int IDB_ALIGN_LEFT_CHECKED = 30992;
constexpr int IDB_ALIGN_LEFT_DISABLED = 30997;
constexpr int IDB_ALIGN_CENTRE = 30995;
constexpr int IDB_ALIGN_CENTRE_CHECKED = 30996;
constexpr int IDB_ALIGN_CENTRE_DISABLED = 30999;
constexpr int IDB_ALIGN_RIGHT = 30993;
constexpr int IDB_ALIGN_RIGHT_CHECKED = 30994;
constexpr int IDB_ALIGN_RIGHT_DISABLED = 30998;

constexpr int IDB_CATEGORY_CLOSED = 31211;
constexpr int IDB_CATEGORY_CLOSED_HOVER = 31212;
constexpr int IDB_CATEGORY_OPEN = 31214;
constexpr int IDB_CATEGORY_OPEN_HOVER = 31215;
constexpr int IDB_SELECT_FIRST = 31441; // Beside "Select a photo first."
constexpr int IDB_EFFECT_BADGE = 31442;

// ---- Tools: the normal picture, which the pressed and the disabled one follow at a distance

constexpr int to_pressed_tool = 2;
constexpr int to_disabled_tool = 6;
constexpr int to_lying_page = 1; // From each of a layout's three pictures.

constexpr int IDB_LAYOUT_COLUMNS = 31361;
constexpr int IDB_LAYOUT_ROWS = 31371;
constexpr int IDB_LAYOUT_CASUAL = 31381;
constexpr int IDB_LAYOUT_TILTED = 31391;
constexpr int IDB_LAYOUT_RADIAL = 31401;
constexpr int IDB_LAYOUT_RING = 31411;
constexpr int IDB_LAYOUT_CURVE = 31421;
constexpr int IDB_LAYOUT_ONE = 31551;
constexpr int IDB_LAYOUT_TWO = 31561;
constexpr int IDB_LAYOUT_THREE_IN_LINE = 31571;
constexpr int IDB_LAYOUT_THREE_STAGGERED = 31581;
constexpr int IDB_LAYOUT_FOUR = 31591;
constexpr int IDB_LAYOUT_FOUR_IN_LINE = 31601;
constexpr int IDB_LAYOUT_FOUR_STAGGERED = 31611;
constexpr int IDB_LAYOUT_SIX = 31621;
constexpr int IDB_LAYOUT_EIGHT = 31631;
constexpr int IDB_LAYOUT_ONE_TO_THE_EDGE = 31641;

constexpr int IDB_TOOL_CROP = 31651;
constexpr int IDB_TOOL_OTHER_PROGRAM = 31661;
constexpr int IDB_TOOL_UNDO = 31671;
constexpr int IDB_TOOL_REDO = 31681;
constexpr int IDB_TOOL_TURN_LEFT = 31691;
constexpr int IDB_TOOL_TURN_RIGHT = 31701;

// ---- Pictures that stand alone

constexpr int IDB_WINDOW_ICON = 30451;
constexpr int IDB_MENU_SEPARATOR = 30721;
constexpr int IDB_MENU_CHECK = 30722;
constexpr int IDB_MENU_ARROW = 30723;
constexpr int IDB_SIZE_GRIP = 30501;
constexpr int IDB_SPLITTER_BAR = 30741;
constexpr char IDB_CONTROL_MENU[] = "IDVWI_CONTROL_MENU";

constexpr int IDB_SLIDER_THUMB = 20131;
constexpr int IDB_SLIDER_THUMB_PRESSED = 20132;
constexpr int IDB_SLIDER_THUMB_HOVER = 20133;
constexpr int IDB_SLIDER_CHANNEL_BOTTOM = 20134;
constexpr int IDB_SLIDER_CHANNEL = 20135;
constexpr int IDB_SLIDER_CHANNEL_TOP = 20136;
constexpr int IDB_SIZE_WEDGE = 20137;

constexpr int IDB_HANDLE_RIGHT = 20000;
constexpr int IDB_HANDLE_BOTTOM = 20002;
constexpr int IDB_HANDLE_TURN = 20006;
constexpr int IDB_SWITCH_TO_RESIZING = 20012;
constexpr int IDB_SWITCH_TO_TURNING = 20015;
constexpr int IDB_CROP_FALLING_CORNER = 20024; // Upper left and lower right.
constexpr int IDB_CROP_RISING_CORNER = 20025;
constexpr int IDB_CROP_TO_LANDSCAPE = 20026;
constexpr int IDB_CROP_TO_PORTRAIT = 20027;

// ---- JPEG pictures of the type "JFIF"

constexpr int IDB_SPLASH = 134;
constexpr int IDB_DEFAULT_PHOTO_FRAME = 137;
constexpr int IDB_DEFAULT_PAGE_BORDER = 138;
constexpr int IDB_DEFAULT_TEXT_FRAME = 139;

// ---- JPEG pictures of the plain type

constexpr int IDB_EXPORT_WEB_ALBUM = 20050;
constexpr int IDB_EXPORT_WEB_PAGES = 20051;
constexpr int IDB_EXPORT_PICTURES = 20052;
constexpr int IDB_EXPORT_FOLDER = 20053;
constexpr int IDB_EXPORT_QUALITY = 20054;
constexpr int IDB_EXPORT_WEB_ALBUM_PROGRESS = 20055;
constexpr int IDB_EXPORT_WEB_PAGES_PROGRESS = 20056;
constexpr int IDB_EXPORT_PICTURES_PROGRESS = 20057;

// ---- An icon file

constexpr int IDB_PROGRAM_ICON = 128;
