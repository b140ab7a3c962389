#pragma once

#include "AssetRegistry/AssetData.h"
#include "Engine/StreamableManager.h"
#include "UObject/Object.h"
#include "AssetManager.generated.h"

/**
 * Lists content by its primary type, and loads content in the background. The primary type is the name of a native class.
 *
 * There is only one asset manager. Game thread only.
 */
UCLASS()
class ENGINE_API UAssetManager : public UObject
{
	GENERATED_BODY()
public:
	static UAssetManager& Get();
	static FStreamableManager& GetStreamableManager() { return Get().StreamableManager; }

	/** Finds all content classes and assets with this primary type, sorted by package name. Does not load them. */
	bool GetPrimaryAssetDataList(FPrimaryAssetType type, TArray<FAssetData>& out) const;

private:
	FStreamableManager StreamableManager;
};
