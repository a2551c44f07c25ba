#pragma once
#include "values/range.h"
#include "values/units.h"
#include "values/value.h"

/// A number within a range, as `double`, `float` or an integer type. The owner may change the public fields
/// after construction.
template <class T>
class RValueNumber : public RValue {
public:
    /// Without a unit, the format is the text.
    RValueNumber(RValueRef<T> variable, T minimum, T maximum, const RUnit* unit = nullptr);

    RString ToString() const override;
    void FromString(const RString& text) override;
    void SaveToXml(RXmlItem& item) const override;
    /// Takes numbers outside the range as they are.
    void LoadFromXml(const RXmlItem& item) override;
    void ReadDescription(const RXmlItem& item) override;

    RString FormatValue() const override { return Show(variable.get()); }
    bool Parse(const RString& text) override;
    const RCharFilter& GetValueType() const override;
    RString GetContentAt(double position) const override { return Show(AtPosition(position)); }

    bool SetDefault() override { return Write(standard); }
    bool SetNormalized(double position) override { return Write(AtPosition(position)); }
    bool Increment(int steps, int acceleration) override;
    bool StepBy(int steps) override;
    void Clamp() override { Write(variable.get()); }
    double GetNormalized() const override {
        return GetRange().PositionOf(static_cast<double>(variable.get()));
    }
    int GetStepCount() const override;
    bool IsPresent() const override { return variable.IsPresent(); }
    bool IsGuarded() const override { return variable.IsGuarded(); }

    T minimum, maximum, standard, step, maximumStep;
    /// The value keeps to multiples of this, unless an end of the range lies between them. 0 for no grid.
    T grid = 0;
    RScale scale = RScale::Linear;
    RString format = "{0}";

protected:
    /// Makes the variable fit a new range or grid, where that is this value's business.
    void Settle() {
        if (!variable.IsGuarded()) Clamp();
    }

private:
    /// Wide enough for every step from within the range.
    using Wide = std::conditional_t<std::is_integral_v<T>, int64_t, double>;

    RRange GetRange() const { return {static_cast<double>(minimum), static_cast<double>(maximum), scale}; }
    T Limit(Wide value) const;
    Wide AtPosition(double position) const;
    bool Write(Wide value);
    RString Show(Wide value) const;

    RValueRef<T> variable;
    const RUnit* unit;
};
