// The kinds of value that a description can ask for, each as it is before the description is read.
#include "gui/layout/xml_loader.h"
#include "values/identifiers.h"
#include "values/unit_values.h"
#include "values/value_list.h"

namespace {
// The numbers are doubles for every kind, so that one table can hold them all; `Make` converts
// them to the type that the value works with.
struct NumberKind {
    const char* type;
    std::unique_ptr<RValue> (*create)(const NumberKind& kind);
    double start, minimum, maximum;
};

template <class Value>
std::unique_ptr<RValue> Make(const NumberKind& kind) {
    using T = decltype(Value::minimum);
    // `T` is the type of the value's own member `minimum`, so 100 arrives as an int in one kind
    // and as a float in another. A fraction in the row of an integer kind would be cut off here.
    return std::make_unique<Value>(static_cast<T>(kind.start), static_cast<T>(kind.minimum),
                                   static_cast<T>(kind.maximum));
}

// The base-10 logarithm of 20. Adding 3 multiplies by 1000, so "frequencylog" spans 20 to 20000
// just as "frequency" does, and its start of 2 stands for 100.
constexpr double kLog20 = 1.3010299956639813;

// The numbers are start, minimum and maximum, in this order. A new kind needs only a row, provided
// that its class has a member `minimum` and a constructor that takes the three.
constexpr NumberKind kNumbers[] = {
    {"int", Make<RValueNumber<int>>, 0, 0, 100},
    {"int32", Make<RValueNumber<int>>, 0, 0, 100},
    {"int64", Make<RValueNumber<int64_t>>, 0, 0, 100},
    {"int16", Make<RValueNumber<int16_t>>, 0, 0, 100},
    {"float", Make<RValueNumber<float>>, 0, 0, 100},
    {"double", Make<RValueNumber<double>>, 0, 0, 100},
    {"stepdouble", Make<RValueStepDouble>, 0, 0, 100},
    {"percents", Make<RValuePercents>, 0, 0, 1},
    {"signalgeneratorshape", Make<RValueSignalGeneratorShape>, 5, 0, 15},
    {"frequency", Make<RValueFrequency>, 1000, 20, 20000},
    {"frequencylog", Make<RValueFrequencyLog>, 2, kLog20, kLog20 + 3},
    {"frequencylinear", Make<RValueFrequencyLinear>, 1000, 20, 20000},
    {"volume", Make<RValueVolume>, 1, 0, 1},
    {"panorama", Make<RValuePan>, 0, -1, 1},
    {"pitch", Make<RValuePitch>, 1, 0.25, 4},
    {"timems", Make<RValueTimeMS>, 1, 0, 1},
};

constexpr std::pair<const char*, const RNameTable*> kEnumerations[] = {
    {"stdicon", &kStdIcons},
    {"stdbitmap", &kStdBitmaps},
    {"stdcursor", &kStdCursors},
    {"stdfont", &kStdFonts},
    {"stdcolor", &kStdColors},
    {"horizontalobjectlayout", &kHorizontalObjectLayouts},
    {"verticalobjectlayout", &kVerticalObjectLayouts},
    {"language", &kLanguages},
    {"country", &kCountries},
    {"threadpriority", &kThreadPriorities},
    {"controltype", &kControlTypes},
    {"captiontype", &kCaptionTypes},
    {"modalvalue", &kModalValues},
    {"checkboxstate", &kCheckBoxStates},
};

// Numbers are searched first, so a name in both tables would give a number. The row found is
// handed to its own creator, which reads the limits from it.
std::unique_ptr<RValue> MakeOfType(const RString& type) {
    for (const NumberKind& kind : kNumbers)
        if (type.EqualsNoCase(kind.type)) return kind.create(kind);
    for (const auto& [name, names] : kEnumerations)
        if (type.EqualsNoCase(name)) return std::make_unique<RValueEnum>(0, *names);
    return nullptr;
}
}  // namespace

// An unknown type leaves the description unread and is no error here, so callers have to check for
// null before they use the value.
std::unique_ptr<RValue> RXmlLoader::CreateValue(const RXmlItem& element) {
    std::unique_ptr<RValue> value = MakeOfType(element.GetRequiredAttribute("type"));
    if (value) value->ReadDescription(element);
    return value;
}
