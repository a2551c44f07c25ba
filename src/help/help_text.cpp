/*
 * Gives the help's own tags a look in two ways: the prologue defines them for styled text, and
 * ToHTML rewrites them for a manual. A new tag therefore needs an entry in both the prologue and
 * `kSpans`.
 */
#include "help/help_text.h"

namespace {
constexpr const char* kSpans[] = {"name",      "shortcut", "shortcutnop", "control", "value", "range",
                                  "reference", "symbol",   "example",     "cred",    "cblue", "cgreen"};

// A line break has no end, so the closing paragraph tag vanishes. Both l2 and l3 become the
// largest heading, l1 the one below it.
constexpr struct {
    const char *markup, *html;
} kBlocks[] = {
    {"<p>", "<br />"}, {"</p>", ""},       {"<l1>", "<h2>"}, {"</l1>", "</h2>"},
    {"<l2>", "<h1>"},  {"</l2>", "</h1>"}, {"<l3>", "<h1>"}, {"</l3>", "</h1>"},
};
}  // namespace

const char* const RHelpText::kPrologue =
    "<tagset name=\"name\"><b><cred></tagset>"
    "<tagset name=\"shortcut\"><p><cgreen></tagset>"
    "<tagset name=\"shortcutnop\"><cgreen></tagset>"
    "<tagset name=\"control\"><cgreen></tagset>"
    "<tagset name=\"value\"><cgreen></tagset>"
    "<tagset name=\"reference\"><cred><i></tagset>"
    "<tagset name=\"symbol\"><cgreen></tagset>"
    "<tagset name=\"example\"><i></tagset>"
    "<tagset name=\"range\"><cgreen></tagset>";

void RHelpText::ToHTML(RString& text) {
    // The bracket belongs to what is searched, so "shortcut" does not match within "shortcutnop",
    // and a tag with attributes stays as it is.
    for (const RString tag : kSpans) {
        text.ReplaceNoCase("<" + tag + ">", "<span class=\"" + tag + "\">");
        text.ReplaceNoCase("</" + tag + ">", "</span>");
    }
    for (const auto& block : kBlocks) text.ReplaceNoCase(block.markup, block.html);
}

RString RHelpText::FindTitle(const RString& text) {
    const RString opening = "<name>";
    const int tag = text.FindNoCase(opening), end = text.FindNoCase("</name>");
    const int start = tag + opening.Length();
    // With "Gain" enclosed at the very front, `start` is 6 and `end` 10, which gives four
    // characters. A missing opening tag needs its own test, for `start` would then be 5 and could
    // lie in front of a closing tag.
    return tag < 0 || end < start ? RString() : text.Mid(start, end - start);
}
