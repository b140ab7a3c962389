#include "Modules/ModuleManager.h"

/** Module with the functions for the sample game's events. They register themselves when it is loaded. */
class FSampleScriptsModule : public IModuleInterface
{
};

IMPLEMENT_MODULE(FSampleScriptsModule, SampleScripts)
