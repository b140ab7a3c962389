#include "Modules/ModuleManager.h"

/** The game module, as the engine sees it. */
class FVarnholtModule : public IModuleInterface
{
public:
	bool IsGameModule() const override { return true; }
};

IMPLEMENT_PRIMARY_GAME_MODULE(FVarnholtModule, Varnholt, Varnholt)
