#include <gtest/gtest.h>

#include "xml/xml_context.h"
#include "xml/xml_lookup.h"
#include "xml/xml_tree_iterator.h"

TEST(XmlItem, KeepsAttributesSortedAndUniqueWithoutCase) {
    RXmlItem item("x");
    for (const char* name : {"b", "C", "a", "A"}) item.SetAttribute(name, name);
    ASSERT_EQ(item.GetAttributes().Count(), 3);
    EXPECT_EQ(item.GetAttributes()[0].name, "a");
    EXPECT_EQ(item.GetAttribute("a"), "A");
    item.RemoveAttribute("B");
    EXPECT_FALSE(item.HasAttribute("b"));
    EXPECT_THROW(item.GetRequiredAttribute("b"), RException);
}

TEST(XmlItem, CopiesFromInsideItself) {
    RXmlItem root("root");
    root.AddSubItem("child").AddSubItem("leaf").SetAttribute("n", 1);
    root = *root.FindSubItem("child");
    EXPECT_EQ(root.GetName(), "child");
    EXPECT_EQ(root.GetRequiredSubItem("LEAF").GetAttribute("n"), "1");
    EXPECT_EQ(root.GetSubItems()[0]->GetParent(), &root);
}

TEST(XmlContext, LimitsWhatItReads) {
    constexpr const char* names[] = {"Slow", "Fast"};
    RXmlItem item("x");
    const auto exchange = [&](bool saving, double& real, int& whole, int& mode) {
        RXmlContext xml(item, saving);
        xml.Value("real", real, 0.5, 0, 1);
        xml.Sparse("whole", whole, 3, 1, 8);
        xml.Name("mode", mode, RNameTable(names), 1);
    };
    double real = 0.25;
    int whole = 3, mode = 0;
    exchange(true, real, whole, mode);
    EXPECT_FALSE(item.HasAttribute("whole"));
    real = whole = mode = 7;
    exchange(false, real, whole, mode);
    EXPECT_EQ(real, 0.25);
    EXPECT_EQ(whole, 3);
    EXPECT_EQ(mode, 0);
    item.SetAttribute("real", "1e9");
    item.SetAttribute("whole", "-99999999999");
    item.SetAttribute("mode", "unknown");
    exchange(false, real, whole, mode);
    EXPECT_EQ(real, 1);
    EXPECT_EQ(whole, 1);
    EXPECT_EQ(mode, 1);
    item.SetAttribute("real", "nan");
    exchange(false, real, whole, mode);
    EXPECT_EQ(real, 0.5);
}

TEST(XmlTreeIterator, VisitsInDocumentOrderAndSurvivesRemovals) {
    RXmlItem root("root");
    RXmlItem& x = root.AddSubItem("x");
    x.AddSubItem("y").AddSubItem("inner");
    x.AddSubItem("y");
    root.AddSubItem("z");
    RString names;
    RXmlTreeIterator iterator(root);
    while (RXmlItem* item = iterator.Next()) {
        names += item->GetName();
        if (item->GetName() == "y") iterator.DeleteCurrent();
    }
    EXPECT_EQ(names, "xyyz");
    EXPECT_TRUE(x.GetSubItems().IsEmpty());
}

TEST(XmlItemIterator, VisitsTheItemsOfOneName) {
    RXmlItem root("root");
    for (const char* name : {"a", "b", "A", "b"}) root.AddSubItem(name);
    RXmlItemIterator iterator(root, "a");
    EXPECT_EQ(iterator.Next(), root.GetSubItems()[0]);
    EXPECT_EQ(iterator.Next(), root.GetSubItems()[2]);
    EXPECT_EQ(iterator.GetCurrent().GetName(), "A");
    EXPECT_EQ(iterator.Next(), nullptr);
    EXPECT_THROW(iterator.GetCurrent(), RException);
}

TEST(XmlLookup, HoldsOnlyItsLastFind) {
    RXmlItem root("root");
    root.SetAttribute("n", 1);
    const RXmlItem& child = root.AddSubItem("child");
    RXmlLookup lookup(root);
    ASSERT_TRUE(lookup.HasAttribute("N") && lookup.HasSubItem("Child"));
    EXPECT_EQ(lookup.GetCachedAttribute(), "1");
    EXPECT_EQ(&lookup.GetCachedSubItem(), &child);
    EXPECT_FALSE(lookup.HasAttribute("m") || lookup.HasSubItem("m"));
    EXPECT_THROW(lookup.GetCachedAttribute(), RException);
    EXPECT_THROW(lookup.GetCachedSubItem(), RException);
}
