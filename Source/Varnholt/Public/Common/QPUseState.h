#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "QPUseState.generated.h"

class UPrimitiveComponent;

/**
 * Describes whether a player can use the actor at which the player looks, and the reason if not. Usually, only the class is used. An
 * instance is only created for states with additional data.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPUseState : public UObject
{
	GENERATED_BODY()
public:
	/** Returns true if the player can use the actor in this state. Returns false if the class is null. */
	static bool CanUseInState(TSubclassOf<UQPUseState> state)
	{
		const UQPUseState* const defaults = state.GetDefaultObject();
		return defaults && defaults->mIsUsableState;
	}

	/** True if FUseState::AdditionalData has to contain an object of this class. */
	UPROPERTY(EditDefaultsOnly)
	bool mWantAdditonalData = false;
	UPROPERTY(EditDefaultsOnly)
	bool mIsUsableState = false;
};

/** Defines whether and how a player can use the actor that the player looks at. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUseState
{
	GENERATED_BODY()
public:
	/** Sets the state and creates its additional data. Keeps the data if the state stays the same. */
	void SetUseState(TSubclassOf<UQPUseState> newClass);

	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UObject> AdditionalData;
	UPROPERTY(BlueprintReadWrite)
	FVector UseLocation = FVector::ZeroVector;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> UseComponent;
	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPUseState> State;
};

UCLASS()
class VARNHOLT_API UQPUseState_Valid : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_Valid() { mIsUsableState = true; }
};

/** The actor is a workbench, at which players craft by hand. */
UCLASS()
class VARNHOLT_API UQPUseState_WorkBench : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_WorkBench() { mIsUsableState = true; }
};

UCLASS()
class VARNHOLT_API UQPUseState_FullInventory : public UQPUseState
{
	GENERATED_BODY()
};

/** The player's inventory has no room for the resource of a node. */
UCLASS()
class VARNHOLT_API UQPUseState_NodeFullInventory : public UQPUseState
{
	GENERATED_BODY()
};

/** The item is collected while the player holds the use key. */
UCLASS()
class VARNHOLT_API UQPUseState_Collecting : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_Collecting() { mIsUsableState = true; }
};

/** Despite its name, this state means that the resource cannot be mined by hand. */
UCLASS()
class VARNHOLT_API UQPUseState_NonConveyorResource : public UQPUseState
{
	GENERATED_BODY()
};

/** The actor is a dead player who can be revived. */
UCLASS()
class VARNHOLT_API UQPUseState_ReviveValid : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_ReviveValid() { mIsUsableState = true; }
};

UCLASS()
class VARNHOLT_API UQPUseState_ReviveInvalid_PlayerNotDead : public UQPUseState
{
	GENERATED_BODY()
};

/** The vehicle has a driver. The player gets in as a passenger. */
UCLASS()
class VARNHOLT_API UQPUseState_VehicleHasDriver : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_VehicleHasDriver() { mIsUsableState = true; }
};

/** Using the vehicle puts it back on its rails. */
UCLASS()
class VARNHOLT_API UQPUseState_VehicleDerailed : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_VehicleDerailed() { mIsUsableState = true; }
};

UCLASS()
class VARNHOLT_API UQPUseState_VehicleInWater : public UQPUseState
{
	GENERATED_BODY()
};

/** All seats of the vehicle are taken. */
UCLASS()
class VARNHOLT_API UQPUseState_VehicleOccupied : public UQPUseState
{
	GENERATED_BODY()
};
