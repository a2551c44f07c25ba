#pragma once
#include <map>
#include <string>
#include <vector>

#include "dice.h"
#include "gui/raster/geometry.h"

class RControl;

enum class Gesture { Click, RightClick, DoubleClick, Drag, Wheel, Key, Text };

/// Chooses what to do next in a window. It prefers what it has seldom done, and what has led to a window in
/// which much is left to do; plain chance would hardly get past the first menu.
class Aim {
public:
    struct Target {
        Gesture gesture;
        RRect area;  ///< in the window
        std::string name;
        double weight;
    };

    Target Choose(const RControl& window, Dice& dice);
    /// Of the last choice: what is in front now, and by how many the open windows have grown.
    void NoteResult(const RControl& front, int windowsOpened);

    /// The ADSR editor lies on one page of a modulator's window, and is sought until it has been used.
    bool HasUsedADSR() const { return hasUsedADSR; }

    static std::string NameOfWindow(const RControl& window);

private:
    struct Memory {
        int uses = 0;
        std::string opens;
        bool closes = false;
    };
    void Collect(const RControl& control, const std::string& name, std::vector<Target>& targets);
    double Weigh(const Target& target) const;

    std::map<std::string, Memory> memories;
    std::map<std::string, double> leftToDo;  // in each window, when it was last seen
    std::string lastChoice;
    bool hasUsedADSR = false;
};
