#pragma once

/// The built-in resources, a stored `RXmlDocument`; the build makes it from the files in resources/.
extern const unsigned char kResources[];
extern const int kResourcesSize;
