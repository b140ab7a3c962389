#pragma once

#include "AssetRegistry/IAssetRegistry.h"
#include "Modules/ModuleManager.h"

/** Module "AssetRegistry", for code that gets the registry through its module. */
class FAssetRegistryModule : public IModuleInterface
{
public:
	IAssetRegistry& Get() const { return IAssetRegistry::GetChecked(); }
};
