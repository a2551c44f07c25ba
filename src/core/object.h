#pragma once

/// Root of everything that is deleted through a base pointer.
class RObject {
public:
    RObject() = default;
    RObject(const RObject&) = default;
    RObject& operator=(const RObject&) = default;
    virtual ~RObject() = default;
};
