#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "UObject/ObjectGlobals.h"
#include "BenchedBuilding.generated.h"

UINTERFACE()
class UBenchedInterface : public UInterface
{
	GENERATED_BODY()
};

class IBenchedInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	int32 Use(int32 strength);
	virtual int32 Plain(int32 strength) { return strength; }
};

/** Building whose ticks call events. */
UCLASS()
class UBenchedBuilding : public UObject, public IBenchedInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	int32 Produce(int32 items);
	UFUNCTION(BlueprintImplementableEvent)
	int32 Notice(int32 items);

	int32 Use_Implementation(int32 strength) override { return strength + 1; }
};
