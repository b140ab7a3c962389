#pragma once

#include "AssetRegistry/AssetData.h"
#include "Engine/StreamableManager.h"
#include "UObject/Object.h"
#include "AssetManager.generated.h"

/**
 * Lists content by its primary type, which is the name of a native class, and loads content in the background.
 *
 * There is one object, whose class is set by "AssetManagerClassName" in the engine configuration. Game thread only.
 */
UCLASS()
class ENGINE_API UAssetManager : public UObject
{
	GENERATED_BODY()
public:
	static UAssetManager& Get();
	static FStreamableManager& GetStreamableManager() { return Get().StreamableManager; }

	/** Returns the registry entries of all content classes and assets of that type, sorted by package name. Loads nothing. */
	bool GetPrimaryAssetDataList(FPrimaryAssetType type, TArray<FAssetData>& out) const;

private:
	FStreamableManager StreamableManager;
};
