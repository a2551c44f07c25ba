#pragma once
#include <clocale>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

#include "temp_folder.h"

/// A host whose numbers have a decimal comma. The locale is made here, since few machines have one.
class CommaLocale {
public:
    CommaLocale() {
        std::ofstream(folder / "source") << "LC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\n"
                                            "grouping 3\nEND LC_NUMERIC\n";
        // Complains that the other categories are missing, and makes the locale all the same.
        const std::string make = "localedef --quiet -c -i " + folder / "source" + " " + folder / "comma";
        [[maybe_unused]] const int result = std::system((make + " 2>/dev/null").c_str());
        setenv("LOCPATH", folder.Path().c_str(), 1);
        if (!std::setlocale(LC_NUMERIC, "comma")) throw std::runtime_error("no comma locale");
    }
    ~CommaLocale() {
        std::setlocale(LC_NUMERIC, "C");
        unsetenv("LOCPATH");
    }

private:
    TempFolder folder;
};
