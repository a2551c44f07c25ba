#pragma once
#include <functional>

#include "xml/xml_item.h"

/// Reads a file that several programs change; a missing one gives an empty item. Throws when it is damaged.
RXmlItem ReadSharedXmlFile(const RString& path);

/// Renames a file that is not used any more, so that nothing in it is lost: "presets.xml.damaged", then
/// "presets.xml.damaged2".
void PutFileAside(const RString& path, const RString& reason);

/// The one way to change such a file: nobody else changes it meanwhile, the change starts from what the file
/// holds now, and the old file stays until the new one is safely on the disk. The change tells whether there
/// is anything to save; when it throws, nothing has happened. A damaged file is put aside under another name
/// and counts as missing; of one that ends early a copy is put aside, and what could be read goes on. One
/// that cannot even be read is left alone, and so is everything else.
void ChangeSharedXmlFile(const RString& path, const std::function<bool(RXmlItem& root)>& change);
