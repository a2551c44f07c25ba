#include "values/identifiers.h"

#include "core/exception.h"
#include "core/string_format.h"

namespace {
// clang-format off
// Drawing and styles.
constexpr const char* colorOps[] = {
    "None", "Alphablend", "Modulate", "Copy", "Overlay", "Color", "Invert", "Add", "Subtract", "Lighten",
    "Darken", "Difference", "IncContrast", "DecContrast", "LightenByContrast", "DarkenByContrast",
    "AddAndOverflow",
};
constexpr const char* alignments[] = {
    "center,center", "left,center", "right,center", "yyy", "center,top", "left,top", "right,top", "xxx",
    "center,bottom", "left,bottom", "right,bottom",
};
constexpr const char* bitmapFills[] = {"Stretch", "HPattern", "VPattern", "Pattern", "None"};

// Controls and windows.
constexpr const char* controlTypes[] = {
    "empty", "nobackground", "window", "panel", "control", "static", "button", "captionbutton", "checkbox",
    "tracker", "rotator", "knob", "hscrollbar", "vscrollbar", "edit", "switcher", "progressbar", "listbox",
    "treecontrol", "tabset", "menu", "menubar",
};
constexpr const char* captionTypes[] = {"none", "small", "normal", "large"};
constexpr const char* modalValues[] = {"none", "ok", "cancel", "yes", "no"};
constexpr const char* checkBoxStates[] = {"off", "on", "grayed"};
constexpr const char* horizontalObjectLayouts[] = {"Left", "Center", "Right"};
constexpr const char* verticalObjectLayouts[] = {"Top", "Center", "Bottom"};
constexpr const char* stdCursors[] = {
    "arrow", "wait", "cross", "ibeam", "link", "no", "pen", "eraser", "selection", "move", "size", "arrowud",
    "arrowlr", "hollow",
};
constexpr const char* stdFonts[] = {
    "normal", "bold", "italic", "small", "large1", "large2", "large3", "large4",
};
constexpr const char* stdBitmaps[] = {"yes", "no", "notice", "question", "exclamation"};
constexpr const char* stdColors[] = {"text", "shape", "highlight", "light", "dark", "red", "green", "blue"};
constexpr const char* stdMetrics[] = {"deflayoutspace", "scrollerlayoutspace", "xspaceinrcontent", "yspaceinrcontent", "xborderinrcontent", "yborderinrcontent", "defaultlistboxitemheight", "listboxitemcheckboxsize", "defaulttreeitemheight", "treeitemcheckboxsize", "alphaenabled", "alphadisabled", "tabsetleftsize", "tabsetrightsize", "tabsetoverlapsize", "menubarleftsize", "menubarrightsize", "menubaroverlapsize", "checkboxiconsize", "maxstdiconsizex", "maxstdiconsizey", "maxstdbitmapsizex", "maxstdbitmapsizey", "hsplittersize", "vsplittersize", "windowbordersizex", "windowbordersizey"};
constexpr const char* stdIcons[] = {
    "left", "right", "up", "down", "add", "delete", "moveup", "movedown", "duplicate", "report", "list",
    "eye", "plus", "minus", "mul", "div", "close", "maximize", "unmaximize", "minimize", "help", "collapse",
    "load", "save", "saveas", "deletefile", "directory", "directoryup", "cancel", "ok", "default", "enable",
    "pencil", "selector", "eraser", "arrow", "clipboardcopy", "clipboardpaste", "process", "play", "pause",
    "zoomin", "zoomout", "zoomdefault", "bullet1", "bullet2", "bullet3", "checkboxoff", "checkboxon",
    "checkboxgrayed", "www", "mail", "phone",
};

// System.
constexpr const char* threadPriorities[] = {"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"};
constexpr const char* languages[] = {
    "Default", "C", "Abkhazian", "Afan", "Afar", "Afrikaans", "Albanian", "Amharic", "Arabic", "Armenian",
    "Assamese", "Aymara", "Azerbaijani", "Bashkir", "Basque", "Bengali", "Bhutani", "Bihari", "Bislama",
    "Breton", "Bulgarian", "Burmese", "Byelorussian", "Cambodian", "Catalan", "Chinese", "Corsican",
    "Croatian", "Czech", "Danish", "Dutch", "English", "Esperanto", "Estonian", "Faroese", "Fiji", "Finnish",
    "French", "Frisian", "Gaelic", "Galician", "Georgian", "German", "Greek", "Greenlandic", "Guarani",
    "Gujarati", "Hausa", "Hebrew", "Hindi", "Hungarian", "Icelandic", "Indonesian", "Interlingua",
    "Interlingue", "Inuktitut", "Inupiak", "Irish", "Italian", "Japanese", "Javanese", "Kannada", "Kashmiri",
    "Kazakh", "Kinyarwanda", "Kirghiz", "Korean", "Kurdish", "Kurundi", "Laothian", "Latin", "Latvian",
    "Lingala", "Lithuanian", "Macedonian", "Malagasy", "Malay", "Malayalam", "Maltese", "Maori", "Marathi",
    "Moldavian", "Mongolian", "Nauru", "Nepali", "Norwegian", "Occitan", "Oriya", "Pashto", "Persian",
    "Polish", "Portuguese", "Punjabi", "Quechua", "RhaetoRomance", "Romanian", "Russian", "Samoan", "Sangho",
    "Sanskrit", "Serbian", "SerboCroatian", "Sesotho", "Setswana", "Shona", "Sindhi", "Singhalese", "Siswati",
    "Slovak", "Slovenian", "Somali", "Spanish", "Sundanese", "Swahili", "Swedish", "Tagalog", "Tajik",
    "Tamil", "Tatar", "Telugu", "Thai", "Tibetan", "Tigrinya", "Tonga", "Tsonga", "Turkish", "Turkmen", "Twi",
    "Uigur", "Ukrainian", "Urdu", "Uzbek", "Vietnamese", "Volapuk", "Welsh", "Wolof", "Xhosa", "Yiddish",
    "Yoruba", "Zhuang", "Zulu", "Nynorsk",
};
constexpr const char* countries[] = {
    "Default", "Afghanistan", "Albania", "Algeria", "AmericanSamoa", "Andorra", "Angola", "Anguilla",
    "Antarctica", "AntiguaAndBarbuda", "Argentina", "Armenia", "Aruba", "Australia", "Austria", "Azerbaijan",
    "Bahamas", "Bahrain", "Bangladesh", "Barbados", "Belarus", "Belgium", "Belize", "Benin", "Bermuda",
    "Bhutan", "Bolivia", "BosniaAndHerzegowina", "Botswana", "BouvetIsland", "Brazil",
    "BritishIndianOceanTerritory", "BruneiDarussalam", "Bulgaria", "BurkinaFaso", "Burundi", "Cambodia",
    "Cameroon", "Canada", "CapeVerde", "CaymanIslands", "CentralAfricanRepublic", "Chad", "Chile", "China",
    "ChristmasIsland", "CocosIslands", "Colombia", "Comoros", "DemocraticRepublicOfCongo",
    "PeoplesRepublicOfCongo", "CookIslands", "CostaRica", "IvoryCoast", "Croatia", "Cuba", "Cyprus",
    "CzechRepublic", "Denmark", "Djibouti", "Dominica", "DominicanRepublic", "EastTimor", "Ecuador", "Egypt",
    "ElSalvador", "EquatorialGuinea", "Eritrea", "Estonia", "Ethiopia", "FalklandIslands", "FaroeIslands",
    "Fiji", "Finland", "France", "MetropolitanFrance", "FrenchGuiana", "FrenchPolynesia",
    "FrenchSouthernTerritories", "Gabon", "Gambia", "Georgia", "Germany", "Ghana", "Gibraltar", "Greece",
    "Greenland", "Grenada", "Guadeloupe", "Guam", "Guatemala", "Guinea", "GuineaBissau", "Guyana", "Haiti",
    "HeardAndMcDonaldIslands", "Honduras", "HongKong", "Hungary", "Iceland", "India", "Indonesia", "Iran",
    "Iraq", "Ireland", "Israel", "Italy", "Jamaica", "Japan", "Jordan", "Kazakhstan", "Kenya", "Kiribati",
    "DemocraticRepublicOfKorea", "RepublicOfKorea", "Kuwait", "Kyrgyzstan", "Lao", "Latvia", "Lebanon",
    "Lesotho", "Liberia", "LibyanArabJamahiriya", "Liechtenstein", "Lithuania", "Luxembourg", "Macau",
    "Macedonia", "Madagascar", "Malawi", "Malaysia", "Maldives", "Mali", "Malta", "MarshallIslands",
    "Martinique", "Mauritania", "Mauritius", "Mayotte", "Mexico", "Micronesia", "Moldova", "Monaco",
    "Mongolia", "Montserrat", "Morocco", "Mozambique", "Myanmar", "Namibia", "Nauru", "Nepal", "Netherlands",
    "NetherlandsAntilles", "NewCaledonia", "NewZealand", "Nicaragua", "Niger", "Nigeria", "Niue",
    "NorfolkIsland", "NorthernMarianaIslands", "Norway", "Oman", "Pakistan", "Palau", "PalestinianTerritory",
    "Panama", "PapuaNewGuinea", "Paraguay", "Peru", "Philippines", "Pitcairn", "Poland", "Portugal",
    "PuertoRico", "Qatar", "Reunion", "Romania", "RussianFederation", "Rwanda", "SaintKittsAndNevis",
    "StLucia", "StVincentAndTheGrenadines", "Samoa", "SanMarino", "SaoTomeAndPrincipe", "SaudiArabia",
    "Senegal", "Seychelles", "SierraLeone", "Singapore", "Slovakia", "Slovenia", "SolomonIslands", "Somalia",
    "SouthAfrica", "SouthGeorgiaAndTheSouthSandwichIslands", "Spain", "SriLanka", "StHelena",
    "StPierreAndMiquelon", "Sudan", "Suriname", "SvalbardAndJanMayenIslands", "Swaziland", "Sweden",
    "Switzerland", "SyrianArabRepublic", "Taiwan", "Tajikistan", "Tanzania", "Thailand", "Togo", "Tokelau",
    "Tonga", "TrinidadAndTobago", "Tunisia", "Turkey", "Turkmenistan", "TurksAndCaicosIslands", "Tuvalu",
    "Uganda", "Ukraine", "UnitedArabEmirates", "UnitedKingdom", "UnitedStates",
    "UnitedStatesMinorOutlyingIslands", "Uruguay", "Uzbekistan", "Vanuatu", "VaticanCityState", "Venezuela",
    "VietNam", "BritishVirginIslands", "USVirginIslands", "WallisAndFutunaIslands", "WesternSahara", "Yemen",
    "Yugoslavia", "Zambia", "Zimbabwe",
};

// Sound.
constexpr const char* attackReleaseModes[] = {
    "Slowest", "Slow", "Medium", "Fast", "Fastest", "Extreme", "Custom", "Custom (logarithmic)",
};
constexpr const char* releaseTimeModes[] = {
    "Manual", "Automatic", "Automatic fast", "Linear 1", "Linear 2", "Opto",
};
constexpr const char* filterTypes[] = {
    "Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6", "HighPass6", "BandPass", "Notch",
    "AllPass",
};
constexpr const char* lowPassSlopes[] = {
    "LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96", "LP 108", "LP 120",
};
constexpr const char* highPassSlopes[] = {
    "HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96", "HP 108", "HP 120",
};
constexpr const char* graphPointTypes[] = {
    "Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1", "Smooth 2", "Stairs", "Pulses", "Saw",
    "Triangles", "Sines",
};
constexpr const char* graphSmoothingTypes[] = {"Mode 1", "Mode 2"};
constexpr const char* signalGeneratorModes[] = {"Normal", "Harmonics"};
constexpr const char* channelModes[] = {
    "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround",
};
constexpr const char* editorModes[] = {"Sliders", "Knobs", "Buttons"};
constexpr const char* signalGeneratorShapes[] = {
    "Exponencial", "Triangle", "Sine power 8", "Sine power 4", "Sine square", "Sine", "Harmonics",
    "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root", "Rectangle", "Saw", "Full saw",
    "Noise", "Mess",
};
// clang-format on

int Parse(const RNameTable& names, const RString& name, int empty, const char* message) {
    if (name.IsEmpty()) return empty;
    const int value = names.Find(name, -1);
    if (value < 0) throw RException(RStringFormat(message) << name);
    return value;
}
}  // namespace

constexpr RNameTable kColorOps = colorOps;
constexpr RNameTable kAlignments = alignments;
constexpr RNameTable kBitmapFills = bitmapFills;
constexpr RNameTable kControlTypes = controlTypes;
constexpr RNameTable kCaptionTypes = captionTypes;
constexpr RNameTable kModalValues = modalValues;
constexpr RNameTable kCheckBoxStates = checkBoxStates;
constexpr RNameTable kHorizontalObjectLayouts = horizontalObjectLayouts;
constexpr RNameTable kVerticalObjectLayouts = verticalObjectLayouts;
constexpr RNameTable kStdCursors = stdCursors;
constexpr RNameTable kStdFonts = stdFonts;
constexpr RNameTable kStdBitmaps = stdBitmaps;
constexpr RNameTable kStdColors = stdColors;
constexpr RNameTable kStdIcons = stdIcons;
constexpr RNameTable kStdMetrics = stdMetrics;
constexpr RNameTable kThreadPriorities = threadPriorities;
constexpr RNameTable kLanguages = languages;
constexpr RNameTable kCountries = countries;
constexpr RNameTable kAttackReleaseModes = attackReleaseModes;
constexpr RNameTable kReleaseTimeModes = releaseTimeModes;
constexpr RNameTable kFilterTypes = filterTypes;
constexpr RNameTable kLowPassSlopes = lowPassSlopes;
constexpr RNameTable kHighPassSlopes = highPassSlopes;
constexpr RNameTable kGraphPointTypes = graphPointTypes;
constexpr RNameTable kGraphSmoothingTypes = graphSmoothingTypes;
constexpr RNameTable kSignalGeneratorModes = signalGeneratorModes;
constexpr RNameTable kChannelModes = channelModes;
constexpr RNameTable kEditorModes = editorModes;
constexpr RNameTable kSignalGeneratorShapes = signalGeneratorShapes;

int ParseColorOp(const RString& name) {
    return Parse(kColorOps, name, 1, "Invalid RColorOp identifier to parse ({0}).");
}
int ParseAlignment(const RString& name) {
    return Parse(kAlignments, name, 0, "Invalid RAlignment identifier to parse ({0}).");
}
int ParseBitmapFill(const RString& name) {
    return Parse(kBitmapFills, name, 0, "Invalid RBitmapFill identifier to parse ({0}).");
}
