#pragma once

#include "AssetRegistry/AssetData.h"
#include "Engine/StreamableManager.h"
#include "UObject/Object.h"
#include "AssetManager.generated.h"

/**
 * Lists content by its primary type, the name of a native class, and loads it in the background.
 *
 * There is one, of the class that "AssetManagerClassName" in the engine configuration names. Game thread.
 */
UCLASS()
class ENGINE_API UAssetManager : public UObject
{
	GENERATED_BODY()
public:
	static UAssetManager& Get();
	static FStreamableManager& GetStreamableManager() { return Get().StreamableManager; }

	/** One record for each content class or asset of that type, in the order of package names. Nothing is loaded. */
	bool GetPrimaryAssetDataList(FPrimaryAssetType type, TArray<FAssetData>& out) const;

private:
	FStreamableManager StreamableManager;
};
