/*
 * Tests that translations are looked up by text and context, ignoring case.
 */
#include <gtest/gtest.h>

#include "core/translate.h"
#include "core/translation_table.h"

TEST(Translation, GoesByTextAndContext) {
    auto table = std::make_unique<RTranslationTable>();
    table->Add("Cancel", "", "Abbrechen");
    table->Add("Cancel", "order", "Stornieren");
    RTranslationTable::Install(std::move(table));
    EXPECT_EQ(RTranslate("cancel"), "Abbrechen");
    EXPECT_EQ(RTranslate("Cancel", "Order"), "Stornieren");
    // An unknown context gives back the original text, not the translation without context.
    EXPECT_EQ(RTranslate("Cancel", "menu"), "Cancel");
    RTranslationTable::Install(nullptr);
    EXPECT_EQ(RTranslate("Cancel"), "Cancel");
}
