#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UObject/SoftObjectPtr.h"
#include "LevelStreaming.generated.h"

class ULevel;
class UWorld;

enum class ELevelStreamingState : uint8
{
	Removed,
	Unloaded,
	FailedToLoad,
	Loading,
	LoadedNotVisible,
	MakingVisible,
	LoadedVisible,
	MakingInvisible
};

/**
 * A request to load a level, and to make it part of the world. Checked once per frame.
 *
 * A level that was removed from the world may stay in memory and return as the same object.
 */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API ULevelStreaming : public UObject
{
	GENERATED_BODY()

public:
	ULevel* GetLoadedLevel() const { return LoadedLevel; }
	bool IsLevelLoaded() const { return LoadedLevel != nullptr; }
	bool IsLevelVisible() const;

	virtual bool ShouldBeLoaded() const { return bShouldBeLoaded; }
	virtual bool ShouldBeVisible() const { return bShouldBeVisible; }
	/** Returns true if the level is never unloaded. Its objects are saved together with those of the persistent level. */
	virtual bool ShouldBeAlwaysLoaded() const { return false; }
	void SetShouldBeLoaded(bool load) { bShouldBeLoaded = load; }
	void SetShouldBeVisible(bool visible) { bShouldBeVisible = visible; }
	/** Sets whether removing the level from the world also unloads it. If so, a returning level is a new object. */
	void SetIsRequestingUnloadAndRemoval(bool remove) { bIsRequestingUnloadAndRemoval = remove; }

	void SetWorldAsset(const TSoftObjectPtr<UWorld>& asset) { WorldAsset = asset; }
	FName GetWorldAssetPackageFName() const;
	UWorld* GetWorld() const override;

	/** Transform of the level's origin in the world. */
	UPROPERTY()
	FTransform LevelTransform = FTransform::Identity;

protected:
	friend class UWorld;

	UPROPERTY()
	TSoftObjectPtr<UWorld> WorldAsset;
	UPROPERTY(Transient)
	TObjectPtr<ULevel> LoadedLevel;
	UPROPERTY()
	uint8 bShouldBeLoaded : 1 = false;
	UPROPERTY()
	uint8 bShouldBeVisible : 1 = false;
	uint8 bIsRequestingUnloadAndRemoval : 1 = false;
	ELevelStreamingState State = ELevelStreamingState::Unloaded;
};
