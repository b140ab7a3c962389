#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectGlobals.h"
#include "SmallObject.generated.h"

/** As little as an object can be that is worth having. */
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

/** Something with parts, as a level has actors and an actor has components. */
UCLASS()
class UManyObjects : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TArray<TObjectPtr<UObject>> Parts;
};
