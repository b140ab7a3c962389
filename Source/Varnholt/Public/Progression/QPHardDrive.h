#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "UObject/ScriptDelegates.h"
#include "QPHardDrive.generated.h"

class APlayerController;
class UQPSchematic;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnHardDriveSchematicsGenerated, const TArray<TSubclassOf<UQPSchematic>>&, schematics);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnHardDriveSchematicClaimed, TSubclassOf<UQPSchematic>, schematic);

/** A hard drive that has been read, as windows show it: players have one of its schematics. Each machine makes its own. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPHardDrive : public UObject
{
	GENERATED_BODY()
public:
	/** What there is to choose from. Adds to the array. */
	UFUNCTION(BlueprintCallable)
	void GetSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/** Whether this one may still be asked for others... */
	UFUNCTION(BlueprintPure)
	bool HasReroll() const;
	/** ...and there are others. */
	UFUNCTION(BlueprintPure)
	bool CanReroll() const;
	UFUNCTION(BlueprintCallable)
	void Reroll(APlayerController* playerController);
	UFUNCTION(BlueprintCallable)
	void ClaimSchematic(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic);

	UPROPERTY(BlueprintAssignable)
	FOnHardDriveSchematicsGenerated mOnSchematicsGenerated;
	UPROPERTY(BlueprintAssignable)
	FOnHardDriveSchematicClaimed mOnSchematicClaimed;

	int32 mHardDriveID = INDEX_NONE;
};
