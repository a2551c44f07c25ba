#pragma once
#include <algorithm>

#include "core/array.h"
#include "core/name_table.h"
#include "values/range.h"
#include "values/value.h"

/// A value that picks one of several names; the common part of both kinds below. Stepping stops at the ends.
class RValueChoice : public RValue {
public:
    explicit RValueChoice(RValueRef<int> variable) : variable(std::move(variable)) {}

    RString FormatValue() const override { return NameOf(variable.get()); }
    RString GetContentAt(double position) const override { return NameOf(AtPosition(position)); }
    bool Parse(const RString& text) override;

    bool SetDefault() override { return Write(standard); }
    bool SetNormalized(double position) override { return Write(AtPosition(position)); }
    bool Increment(int steps, int /*acceleration*/) override { return StepBy(steps); }
    bool StepBy(int steps) override { return Write(static_cast<int64_t>(variable.get()) + steps); }
    void Clamp() override { Write(variable.get()); }
    double GetNormalized() const override { return GetRange().PositionOf(variable.get()); }
    bool IsPresent() const override { return variable.IsPresent(); }
    bool IsGuarded() const override { return variable.IsGuarded(); }

    int standard = 0;

protected:
    virtual RString NameOf(int index) const = 0;
    /// -1 for a text that changes nothing.
    virtual int Find(const RString& name) const = 0;
    bool Write(int64_t index);
    /// Ends the construction: the entry that is chosen now becomes the default.
    void Settle();

    RValueRef<int> variable;

private:
    int Limit(int64_t index) const;
    RRange GetRange() const { return {0, std::max(GetStepCount() - 1.0, 0.0)}; }
    int AtPosition(double position) const { return static_cast<int>(GetRange().At(position) + 0.5); }
};

/// A member of an enumeration, stored by its name.
class RValueEnum : public RValueChoice {
public:
    /// `unknown` is what a text without a name among them selects.
    RValueEnum(RValueRef<int> variable, const RNameTable& names, int unknown = 0);

    RString ToString() const override { return GetText(); }
    void FromString(const RString& text) override { SetFromText(text); }
    void ReadDescription(const RXmlItem& item) override;
    int GetStepCount() const override { return names.Count(); }

protected:
    RString NameOf(int index) const override { return names.NameOf(index); }
    int Find(const RString& name) const override { return names.Find(name, unknown); }

private:
    RNameTable names;
    int unknown;
};

/// An entry of a list that is made while the program runs. A text that is no entry changes nothing.
class RValueList : public RValueChoice {
public:
    RValueList(RValueRef<int> variable, RArray<RString> entries);

    RString ToString() const override { return FormatValue(); }
    void FromString(const RString& text) override { Parse(text); }
    int GetStepCount() const override { return entries.Count(); }

protected:
    RString NameOf(int index) const override;
    int Find(const RString& name) const override;

private:
    RArray<RString> entries;
};
