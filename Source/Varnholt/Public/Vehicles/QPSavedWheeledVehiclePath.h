#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Info.h"
#include "Templates/SubclassOf.h"
#include "QPSavedWheeledVehiclePath.generated.h"

class AQPDrivingTargetList;
class UQPItemDescriptor;

/** A route that a player has saved under a name, so that other trucks can load it. */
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
	/** Class of the truck that recorded the route. Only for older saves. Newer saves store the class in mTargetList. */
	UPROPERTY(SaveGame)
	TObjectPtr<UClass> mOriginalVehicleType;
	/** Number of trucks that use this route. */
	UPROPERTY(Replicated, BlueprintReadOnly)
	int32 mUserCount = 0;
	UPROPERTY(Replicated, BlueprintReadOnly)
	bool mIsInUse = false;

	// Values for a single truck. AQPVehicleSubsystem::FindSavedWheeledVehiclePaths sets them for the truck that is passed to it

	/** In cm. */
	UPROPERTY(BlueprintReadOnly)
	float mDistanceFromVehicle = 0.f;
	UPROPERTY(BlueprintReadOnly)
	bool mIsInUseByThisVehicle = false;
	/** Number of fuel items that the truck uses for one lap. */
	UPROPERTY(BlueprintReadOnly)
	float mFuelConsumptionPerTrip = 0.f;
	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> mFuelType;
};
