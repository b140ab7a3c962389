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

/** A researched hard drive: players choose one of its schematics. Not replicated, because server and clients create their own objects. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPHardDrive : public UObject
{
	GENERATED_BODY()
public:
	/** Appends the schematics that players can choose from. */
	UFUNCTION(BlueprintCallable)
	void GetSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const;
	/** A reroll replaces the offered schematics. */
	UFUNCTION(BlueprintPure)
	bool HasReroll() const;
	/** Returns true if there are other schematics that a reroll can offer. */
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
