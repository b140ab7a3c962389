#pragma once

#include "Common/QPSaveInterface.h"
#include "Containers/Set.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPFoliageRemoval.generated.h"

USTRUCT()
struct FRemovedInstance
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FTransform Transform;
};

USTRUCT()
struct FRemovedInstanceArray
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<FRemovedInstance> Items;
};

/** Actor from old saves. Passes its data to the foliage removal subsystem, and destroys itself. */
UCLASS()
class VARNHOLT_API AQPFoliageRemoval : public AQPStaticReplicatedActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

private:
	/** Used only in the oldest saves. */
	UPROPERTY(SaveGame)
	FRemovedInstanceArray mRemovedInstances;
	UPROPERTY(SaveGame)
	TSet<FVector> mRemovalLocations;
	UPROPERTY(SaveGame, EditAnywhere)
	FName mFoliageTypeName;
};
