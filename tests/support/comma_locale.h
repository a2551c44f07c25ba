#pragma once
#include <stdlib.h>

#include <clocale>
#include <stdexcept>
#include <string_view>

/// A host in Germany: while this object lives, the whole process writes 1,5.
class CommaLocale {
public:
    CommaLocale() {
        setenv("LOCPATH", TEST_LOCALES, 1);
        if (!std::setlocale(LC_ALL, "de_DE.UTF-8") ||
            std::localeconv()->decimal_point != std::string_view(","))
            throw std::runtime_error("no locale with a decimal comma");
    }
    ~CommaLocale() {
        std::setlocale(LC_ALL, "C");
        unsetenv("LOCPATH");
    }
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;
};
