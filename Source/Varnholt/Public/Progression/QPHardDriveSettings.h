#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Settings/QPSettings.h"
#include "QPHardDriveSettings.generated.h"

class UQPSchematic;

/** What players get for the hard drives that they bring home. */
UCLASS(Abstract)
class VARNHOLT_API UQPHardDriveSettings : public UQPSettings
{
	GENERATED_BODY()
public:
	/** Given back when there is nothing left to choose from. */
	UFUNCTION(BlueprintPure)
	FItemAmount GetFallbackReturnItem() const { return mFallbackReturnItem; }
	/** The research that a hard drive begins. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematic> GetHardDriveResearchSchematic();
	/** Draws a package of alternates that nobody has yet. No hard drive hears of it. */
	UFUNCTION(BlueprintCallable)
	static TArray<TSubclassOf<UQPSchematic>> GetResearchRewardPackages(UWorld* world);

private:
	/** Of a package. */
	UPROPERTY(EditDefaultsOnly)
	int32 mUniqueItemCount = 0;
	UPROPERTY(EditDefaultsOnly)
	FItemAmount mFallbackReturnItem;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematic> mHardDriveResearchSchematic;
};
