#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPFoliageIdentifier.generated.h"

/**
 * Something that can be done to a plant, for example picking it up. Each foliage mesh has a list of these classes. A search for one class
 * also finds meshes with a subclass of it.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPFoliageIdentifier : public UObject
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_RemovableByBuildings : public UQPFoliageIdentifier
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_Pickupable : public UQPFoliageIdentifier_RemovableByBuildings
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_Chainsawable : public UQPFoliageIdentifier
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_ChainsawableXmasTree : public UQPFoliageIdentifier_Chainsawable
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_ExplosiveDestroyable : public UQPFoliageIdentifier
{
	GENERATED_BODY()
};

UCLASS()
class VARNHOLT_API UQPFoliageIdentifier_VehicleDestroyable : public UQPFoliageIdentifier
{
	GENERATED_BODY()
};
