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
 * A wish for a level: whether it shall be loaded, and whether it shall be part of the world.
 *
 * The world looks after it once a frame. A level that leaves may stay in memory and come back as the same object.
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
	/** Its objects are saved with those of the persistent level. */
	virtual bool ShouldBeAlwaysLoaded() const { return false; }
	void SetShouldBeLoaded(bool load) { bShouldBeLoaded = load; }
	void SetShouldBeVisible(bool visible) { bShouldBeVisible = visible; }
	/** Takes the level object out of memory as well when it leaves, so that it comes back as a new one. */
	void SetIsRequestingUnloadAndRemoval(bool remove) { bIsRequestingUnloadAndRemoval = remove; }

	void SetWorldAsset(const TSoftObjectPtr<UWorld>& asset) { WorldAsset = asset; }
	FName GetWorldAssetPackageFName() const;
	UWorld* GetWorld() const override;

	/** Where the level's origin lies in the world. */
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
