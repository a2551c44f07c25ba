#pragma once
#include "plugin/parameters/typed_parameter.h"

/// Shows an effect to the host: every automatable record and every modulation object becomes parameters. From
/// then on the plug-in's processing lock guards the effect's settings. The caller numbers the parameters when
/// all are there.
void CreateEffectParameters(RAudioPlugin& plugin, RPlugin& effect, const RString& tag = {});
/// Only those of the temporary lists, after the ones before were destroyed.
void CreateTemporaryParameters(RAudioPlugin& plugin, RPlugin& effect, const RString& tag = {});

/// Shows one record of the layers around the effect.
ParameterBaseCustom& CreatePluginParameter(RAudioPlugin& plugin, RPluginParameterInfo& record,
                                           const RString& tag, int orderKey);
/// Shows what an adapter answers for.
void AddParameter(RAudioPlugin& plugin, std::unique_ptr<RAudioPlugin::AutomationAdapter> parameter,
                  const RString& tag, int orderKey);
