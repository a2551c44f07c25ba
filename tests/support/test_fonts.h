#pragma once
#include <string>

#include "gui/raster/font.h"

/// A font file of one bit per pixel, whose baseline lies two pixels above the line's end. A blank is 4 wide,
/// a tab 8. Each of "a" to "f" is 10 wide and shows the pixels "#.#" from column 1 of the row above the
/// baseline.
inline std::string PixelFontFile(int lineHeight = 12, const std::string& weight = "Medium",
                                 const std::string& slant = "R") {
    const std::string height = std::to_string(lineHeight);
    std::string file =
        "STARTFONT 2.1\nFONT pixels\nSIZE " + height + " 72 72\nFONTBOUNDINGBOX 10 " + height +
        " 0 -2\nSTARTPROPERTIES 8\nFAMILY_NAME \"Test Pixels\"\nWEIGHT_NAME \"" + weight + "\"\nSLANT \"" +
        slant + "\"\nPIXEL_SIZE " + height + "\nFONT_ASCENT " + std::to_string(lineHeight - 2) +
        "\nFONT_DESCENT 2\nCHARSET_REGISTRY \"ISO10646\"\nCHARSET_ENCODING \"1\"\nENDPROPERTIES\nCHARS 8\n";
    for (const char character : std::string("\t abcdef")) {
        const std::string code = std::to_string(character);
        const char* advance = character == ' ' ? "4" : character == '\t' ? "8" : "10";
        file += "STARTCHAR c" + code + "\nENCODING " + code + "\nSWIDTH 0 0\nDWIDTH " + advance + " 0\n" +
                (character > ' ' ? "BBX 3 1 1 0\nBITMAP\nA0\n" : "BBX 0 0 0 0\nBITMAP\n") + "ENDCHAR\n";
    }
    return file + "ENDFONT\n";
}

inline RFont PixelFont(int lineHeight = 12) {
    const std::string file = PixelFontFile(lineHeight);
    RFont font;
    font.LoadFromMemory(file.data(), file.size());
    font.SetSize(-lineHeight);
    return font;
}
