#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectGlobals.h"
#include "SmallObject.generated.h"

/** Smallest useful object: one number and one reference. */
UCLASS()
class USmallObject : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	int32 Number = 1;
	UPROPERTY()
	TObjectPtr<UObject> Friend;
};

/** Object with parts, as a level has actors and an actor has components. */
UCLASS()
class UManyObjects : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TArray<TObjectPtr<UObject>> Parts;
};
