#pragma once

/// From now on colour editors and style windows get their preset buttons.
void OfferToolkitPresets();
