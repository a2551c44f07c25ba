#include <gtest/gtest.h>

#include "core/exception.h"
#include "gui/layout/xml_loader.h"
#include "values/value.h"

namespace {
std::unique_ptr<RValue> Create(std::initializer_list<std::pair<const char*, const char*>> attributes) {
    RXmlItem element("value");
    for (const auto& [name, text] : attributes) element.SetAttribute(name, text);
    return RXmlLoader::CreateValue(element);
}
}  // namespace

TEST(ValueCreators, AKindStartsWithItsOwnRangeAndText) {
    const struct {
        const char *type, *start, *highest;
    } kinds[] = {
        {"Int32", "0", "100"},       {"int16", "0", "100"},        {"percents", "0.00%", "100.0%"},
        {"pitch", "+1.00", "+4.00"}, {"stdicon", "left", "phone"}, {"checkboxstate", "off", "grayed"},
    };
    for (const auto& kind : kinds) {
        const auto value = Create({{"type", kind.type}});
        ASSERT_TRUE(value) << kind.type;
        EXPECT_EQ(value->GetText().ToUTF8(), kind.start);
        value->SetNormalized(1);
        EXPECT_EQ(value->GetText().ToUTF8(), kind.highest);
    }
}

TEST(ValueCreators, TheElementDescribesTheValue) {
    const auto frequency = Create({{"type", "frequency"}, {"min", "10"}, {"max", "1000"}, {"value", "100"}});
    EXPECT_NEAR(frequency->GetNormalized(), 0.5, 1e-9);
    EXPECT_EQ(Create({{"type", "country"}, {"value", "Germany"}})->GetText().ToUTF8(), "Germany");
}

TEST(ValueCreators, AValueOnACoarseGridCanBeStepped) {
    const auto value = Create({{"type", "stepdouble"}, {"step", "5"}});
    EXPECT_TRUE(value->Increment(1, 0));
    EXPECT_TRUE(value->StepBy(1));
    EXPECT_DOUBLE_EQ(value->ToString().ToDouble(), 10);
}

TEST(ValueCreators, AnUnknownKindGivesNothingAndAMissingOneFails) {
    EXPECT_FALSE(Create({{"type", "colour"}}));
    EXPECT_THROW(Create({{"min", "1"}}), RException);
}
