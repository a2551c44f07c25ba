#include "xml/xml_document.h"

#include <gtest/gtest.h>

#include "core/exception.h"

namespace {
/// A document as it is stored, with a plain tree.
std::string Stored(const std::string& resources, const std::string& data, int claimedData) {
    const std::string xml = "<solution><resources>" + resources + "</resources></solution>";
    const int32_t header[] = {77, static_cast<int32_t>(xml.size()), claimedData};
    return std::string(reinterpret_cast<const char*>(header), sizeof header) + xml + data;
}
}  // namespace

TEST(XmlDocument, OpensAttachmentsBeforeAndAfterSaving) {
    RMemoryStream compressed;
    RZLibStream deflating(compressed, true);
    deflating.WriteText("packed text");
    deflating.Terminate();
    const std::string packed(compressed.GetBytes());
    const std::string file = Stored(
        "<resource id=plain size=5 offset=0/><xresource id=outside />"
        "<RESOURCEeq id=packed compressed=1 offset=5 size=" +
            std::to_string(packed.size()) + " />",
        "plain" + packed, static_cast<int>(5 + packed.size()));
    const auto check = [](const RXmlDocument& document) {
        ASSERT_EQ(document.GetAttachments().Count(), 2);
        for (int time = 0; time < 2; time++) {
            EXPECT_EQ(document.GetAttachments()[0]->Open().ReadAllText(), "plain");
            RMemoryStream text;
            document.GetAttachments()[1]->Open().CopyTo(text);
            EXPECT_EQ(text.GetBytes(), "packed text");
        }
    };
    RMemoryStream source(file.data(), static_cast<int>(file.size())), saved;
    RXmlDocument document, copy;
    document.LoadFromMemoryStream(source);
    EXPECT_EQ(source.GetSize() - source.GetPosition(), 5 + packed.size());
    check(document);
    document.SaveToStream(saved);
    saved.Seek(0);
    copy.LoadFromStream(saved);
    check(copy);
}

TEST(XmlDocument, RefusesWhatDoesNotFit) {
    const std::string cases[] = {
        Stored("", "four", 5),
        Stored("", "four", -1),
        Stored("<resource id=a size=5 offset=0/>", "four", 4),
        Stored("<resource id=a size=1 offset=4/>", "four", 4),
        Stored("<resource id=a size=-1 offset=0/>", "four", 4),
        Stored("<resource id=a size=9223372036854775807 offset=1/>", "four", 4),
        Stored("", "", 0).substr(0, 11),
        Stored("", "", 0).substr(0, 40),
    };
    for (const std::string& file : cases)
        for (bool inMemory : {true, false}) {
            RMemoryStream source(file.data(), static_cast<int>(file.size()));
            RXmlDocument document;
            document.SetName("before");
            try {
                inMemory ? document.LoadFromMemoryStream(source) : document.LoadFromStream(source);
                ADD_FAILURE() << file;
            } catch (const RException& exception) {
                EXPECT_EQ(exception.GetMessage(), "Could not read required data from stream.");
                EXPECT_EQ(document.GetName(), "before");
            }
        }
}
