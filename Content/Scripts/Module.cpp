#include "Modules/ModuleManager.h"

/** Module with the functions for the sample game's events. The functions register themselves when the module is loaded. */
class FSampleScriptsModule : public IModuleInterface
{
};

IMPLEMENT_MODULE(FSampleScriptsModule, SampleScripts)
