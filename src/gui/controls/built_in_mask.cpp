/*
 * Loads a mask from the library's resources and makes a caption of it.
 */
#include "gui/controls/built_in_mask.h"

#include "gui/raster/alpha_mask.h"
#include "module/module.h"
#include "streams/memory_stream.h"

RContentDataPtr CreateBuiltInMaskContent(const char* resource, const RString& text) {
    RMemoryStream file;
    RModule::GetInstance().LoadResource(resource).CopyTo(file);
    // Writing left the position at the end.
    file.Seek(0);
    const auto mask = std::make_shared<RAlphaMask>();
    mask->Load(file);
    RContentDataPtr content = text.IsEmpty()
                                  ? RContent::CreateBitmap(mask.get())
                                  : RContentDataPtr::CreateWithMask(text, mask.get(), RStdColor::Shape);
    // The content was made from a bare pointer; sharing ownership keeps the mask alive with it.
    content.Edit().attachment = mask;
    return content;
}
