#pragma once
#include <memory>

#include "values/value.h"

/// The value that a control works on: its own, one that it borrows, or none.
///
///     row.Add<RKnob>("depth", std::make_unique<RValuePercents>(settings.depth, 0, 1));
///     row.Add<RKnob>("rate", rateValue);
class RValueHolder {
public:
    RValueHolder() = default;
    RValueHolder(RValue& borrowed) : value(&borrowed) {}
    template <class Value>
    RValueHolder(std::unique_ptr<Value> own) : value(own.get()), owned(std::move(own)) {}

    /// Null also while the value, or what it belongs to, is gone.
    RValue* Get() const { return value && value->IsPresent() ? value.Get() : nullptr; }
    bool IsOwned() const { return owned != nullptr; }

private:
    RWeakPtr<RValue> value;
    std::unique_ptr<RValue> owned;
};
