#include "Modules/ModuleManager.h"

/** The bodies of the sample game's events. They register themselves when this is loaded. */
class FSampleScriptsModule : public IModuleInterface
{
};

IMPLEMENT_MODULE(FSampleScriptsModule, SampleScripts)
