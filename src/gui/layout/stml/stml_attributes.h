#pragma once
#include "gui/layout/stml/stml_paragraph.h"
#include "gui/layout/stml/stml_table.h"

class RXmlItem;

// What the attributes of a tag say about its item. No value is refused: it counts as far as it can be read.
void LoadAttributes(RSTMLParagraph& paragraph, const RXmlItem& tag);
void LoadAttributes(RSTMLTableRow& row, const RXmlItem& tag);
void LoadAttributes(RSTMLTableCell& cell, const RXmlItem& tag);
void LoadAttributes(RSTMLImage& image, const RXmlItem& tag);
void LoadAttributes(RSTMLLine& line, const RXmlItem& tag);
void LoadAttributes(RSTMLRectangle& rectangle, const RXmlItem& tag);
void LoadAttributes(RSTMLIndicator& indicator, const RXmlItem& tag);
