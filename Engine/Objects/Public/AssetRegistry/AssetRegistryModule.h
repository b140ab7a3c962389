#pragma once

#include "AssetRegistry/IAssetRegistry.h"
#include "Modules/ModuleManager.h"

/** The module "AssetRegistry", for those who ask for it by name. */
class FAssetRegistryModule : public IModuleInterface
{
public:
	IAssetRegistry& Get() const { return IAssetRegistry::GetChecked(); }
};
