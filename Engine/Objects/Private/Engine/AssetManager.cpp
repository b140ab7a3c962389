#include "Engine/AssetManager.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Content/ContentNames.h"
#include "Engine/DataAsset.h"
#include "Misc/PackageName.h"
#include "UObject/Class.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"

UAssetManager& UAssetManager::Get()
{
	static UAssetManager* const manager = []
	{
		UAssetManager* const made = NewObject<UAssetManager>(GetTransientPackage(), TEXT("AssetManager"));
		made->AddToRoot();
		return made;
	}();
	return *manager;
}

bool UAssetManager::GetPrimaryAssetDataList(FPrimaryAssetType type, TArray<FAssetData>& out) const
{
	const UClass* const native = FContentNames::FindNativeClass(type);
	return native && IAssetRegistry::GetChecked().GetAssetsBelow(native->GetClassPathName(), out);
}

FPrimaryAssetId UPrimaryDataAsset::GetPrimaryAssetId() const
{
	return {GetParentNativeClass(GetClass())->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName()))};
}
