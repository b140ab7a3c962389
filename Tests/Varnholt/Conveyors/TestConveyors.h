#pragma once

#include "ContentBench.h"
#include "Conveyors/QPBuildableAttachmentMerger.h"
#include "Conveyors/QPBuildableAttachmentSplitter.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPBuildableSplitterSmart.h"
#include "Items/QPItemDescriptor.h"
#include "TestConveyors.generated.h"

class AQPBuildableStorage;
class FNetBench;
class FNetMachine;
enum class EFactoryConnectionDirection : uint8;

/** Moves items at 600 cm per second. This is five items per second. */
UCLASS()
class ATestConveyorBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ATestConveyorBelt() { mSpeed = 600; }
};

/** Moves one item per second. */
UCLASS()
class ATestSlowBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ATestSlowBelt() { mSpeed = 120; }
};

/** Moves ten items per second. */
UCLASS()
class ATestFastBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ATestFastBelt() { mSpeed = 1200; }
};

UCLASS()
class ATestLift : public AQPBuildableConveyorLift
{
	GENERATED_BODY()
public:
	ATestLift() { mSpeed = 600; }
};

UCLASS()
class ATestSplitter : public AQPBuildableAttachmentSplitter
{
	GENERATED_BODY()
public:
	ATestSplitter();
};

UCLASS()
class ATestSmartSplitter : public AQPBuildableSplitterSmart
{
	GENERATED_BODY()
public:
	ATestSmartSplitter();
};

UCLASS()
class ATestMerger : public AQPBuildableAttachmentMerger
{
	GENERATED_BODY()
public:
	ATestMerger();
};

/** Three types of items for the tests. */
struct FTestGoods : FContentFolder
{
	FTestGoods();

	TSubclassOf<UQPItemDescriptor> Ore;
	TSubclassOf<UQPItemDescriptor> Bar;
	TSubclassOf<UQPItemDescriptor> Gem;
};

AQPBuildableStorage* AddContainer(UWorld* world);
UQPFactoryConnectionComponent* FindFreeEnd(const AActor* actor, EFactoryConnectionDirection direction);
/** Adds a straight belt along X, connected to the next free ends of two buildings or belts. Both may be null. */
AQPBuildableConveyorBelt* AddBelt(UWorld* world, UClass* type, AActor* from, AActor* to, double length, const FVector& location);
template <typename T = ATestConveyorBelt>
T* AddBelt(UWorld* world, AActor* from, AActor* to, double length, const FVector& location = FVector::ZeroVector)
{
	return static_cast<T*>(AddBelt(world, T::StaticClass(), from, to, length, location));
}

/**
 * Returns the largest distance between a client's items and those of the server, in seconds of travel. Up to `numPassing` items may have
 * passed an end on one side only. Returns 99 if the items differ otherwise.
 */
float GetItemLag(const FNetBench& bench, const FNetMachine& client, AQPBuildableConveyorBase* belt, int32 numPassing = 3);
