#pragma once

#include "Containers/Set.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Saving/QPSaveInterface.h"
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

/** From old saves, which had one for each level and type of plants. It hands over what it knows, and goes. */
UCLASS()
class VARNHOLT_API AQPFoliageRemoval : public AQPStaticReplicatedActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

private:
	/** In the oldest of them. */
	UPROPERTY(SaveGame)
	FRemovedInstanceArray mRemovedInstances;
	UPROPERTY(SaveGame)
	TSet<FVector> mRemovalLocations;
	UPROPERTY(SaveGame, EditAnywhere)
	FName mFoliageTypeName;
};
