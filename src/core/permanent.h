#pragma once

/// A process-wide object that is ready before the first constructor runs and still there in the last
/// destructor, so that no order among them matters. Whoever fills it empties it.
template <class T>
union RPermanent {
    constexpr RPermanent() : object() {}
    constexpr ~RPermanent() {}

    T object;
};
