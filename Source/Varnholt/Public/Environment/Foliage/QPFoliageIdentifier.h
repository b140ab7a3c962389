#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "QPFoliageIdentifier.generated.h"

/** What may be done to a kind of foliage. A mesh lists the classes that hold for it, and whoever asks for one gets those below it, too. */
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
