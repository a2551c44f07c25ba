#pragma once

class RControl;

/// Fills a container with a button for each multiparameter, which carries its slider or its switch.
void BuildMultiParameterButtons(RControl& container);
