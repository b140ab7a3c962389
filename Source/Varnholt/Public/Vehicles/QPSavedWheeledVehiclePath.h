#pragma once

#include "GameFramework/Info.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPSavedWheeledVehiclePath.generated.h"

class AQPDrivingTargetList;
class UQPItemDescriptor;

/** A route under the name that a player gave it, for any truck to load. */
UCLASS()
class VARNHOLT_API AQPSavedWheeledVehiclePath : public AInfo, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPSavedWheeledVehiclePath()
	{
		bReplicates = true;
		bAlwaysRelevant = true;
	}
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UPROPERTY(SaveGame, Replicated, BlueprintReadOnly)
	FString mPathName;
	UPROPERTY(SaveGame, Replicated, BlueprintReadOnly)
	TObjectPtr<AQPDrivingTargetList> mTargetList;
	/** Older saves have the kind of truck here, and not in the route. */
	UPROPERTY(SaveGame)
	TObjectPtr<UClass> mOriginalVehicleType;
	/** So many trucks follow it. */
	UPROPERTY(Replicated, BlueprintReadOnly)
	int32 mUserCount = 0;
	UPROPERTY(Replicated, BlueprintReadOnly)
	bool mIsInUse = false;

	// For the truck that last asked for routes: see AQPVehicleSubsystem::FindSavedWheeledVehiclePaths.

	/** Centimetres. */
	UPROPERTY(BlueprintReadOnly)
	float mDistanceFromVehicle = 0.f;
	UPROPERTY(BlueprintReadOnly)
	bool mIsInUseByThisVehicle = false;
	/** Items of its fuel that a lap takes. */
	UPROPERTY(BlueprintReadOnly)
	float mFuelConsumptionPerTrip = 0.f;
	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mFuelType;
};
