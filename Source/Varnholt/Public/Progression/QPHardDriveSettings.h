#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Settings/QPSettings.h"
#include "QPHardDriveSettings.generated.h"

class UQPSchematic;

/** Settings for the rewards of hard drives. */
UCLASS(Abstract)
class VARNHOLT_API UQPHardDriveSettings : public UQPSettings
{
	GENERATED_BODY()
public:
	/** Item that players get for a hard drive if there are no schematics left to choose from. */
	UFUNCTION(BlueprintPure)
	FItemAmount GetFallbackReturnItem() const { return mFallbackReturnItem; }
	/** Schematic that represents the research of a hard drive. All hard drives share it. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematic> GetHardDriveResearchSchematic();
	/** Returns randomly chosen alternate schematics that no player has unlocked yet. */
	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPSchematic>> GetResearchRewardPackages(UWorld* world);

private:
	/** Number of schematics from which players can choose after they have researched a hard drive. */
	UPROPERTY(EditDefaultsOnly)
	int32 mUniqueItemCount = 0;
	UPROPERTY(EditDefaultsOnly)
	FItemAmount mFallbackReturnItem;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mHardDriveResearchSchematic;
};
