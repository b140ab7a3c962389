#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "QPUseState.generated.h"

class UPrimitiveComponent;

/**
 * What happens, or why nothing does, when a player uses what they look at. The class alone tells it; an instance exists only where a
 * situation has more to say.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPUseState : public UObject
{
	GENERATED_BODY()
public:
	/** False without a class. */
	static bool CanUseInState(TSubclassOf<UQPUseState> state)
	{
		const UQPUseState* const defaults = state.GetDefaultObject();
		return defaults && defaults->mIsUsableState;
	}

	/** FUseState makes an instance. */
	UPROPERTY(EditDefaultsOnly)
	bool mWantAdditonalData = false;
	UPROPERTY(EditDefaultsOnly)
	bool mIsUsableState = false;
};

/** How things stand with what a player looks at. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUseState
{
	GENERATED_BODY()
public:
	/** Data of the same state stay. */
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

/** A place to craft at. */
UCLASS()
class VARNHOLT_API UQPUseState_WorkBench : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_WorkBench() { mIsUsableState = true; }
};

/** The player has no room for what they would get. */
UCLASS()
class VARNHOLT_API UQPUseState_FullInventory : public UQPUseState
{
	GENERATED_BODY()
};

/** The same at a resource node. */
UCLASS()
class VARNHOLT_API UQPUseState_NodeFullInventory : public UQPUseState
{
	GENERATED_BODY()
};

/** The player is about to collect it and has to keep the key pressed. */
UCLASS()
class VARNHOLT_API UQPUseState_Collecting : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_Collecting() { mIsUsableState = true; }
};

/** A resource that cannot be mined by hand. */
UCLASS()
class VARNHOLT_API UQPUseState_NonConveyorResource : public UQPUseState
{
	GENERATED_BODY()
};

/** A player who lies there dead and can be revived. */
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

// Vehicles.

/** The player gets in beside the driver. */
UCLASS()
class VARNHOLT_API UQPUseState_VehicleHasDriver : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_VehicleHasDriver() { mIsUsableState = true; }
};

/** Using it puts it back on its rails. */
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

/** All seats are taken. */
UCLASS()
class VARNHOLT_API UQPUseState_VehicleOccupied : public UQPUseState
{
	GENERATED_BODY()
};
