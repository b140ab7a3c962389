#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPClearanceInterface.generated.h"

/** Room that a building keeps free of others. */
USTRUCT(BlueprintType)
struct FQPClearanceData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FBox ClearanceBox = FBox(ForceInit);
	/** From the building. */
	UPROPERTY(EditAnywhere)
	FTransform RelativeTransform = FTransform::Identity;
};

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPClearanceInterface : public UInterface
{
	GENERATED_BODY()
};

class VARNHOLT_API IQPClearanceInterface
{
	GENERATED_BODY()
public:
	/** Appends. */
	UFUNCTION(BlueprintNativeEvent)
	void GetClearanceData(TArray<FQPClearanceData>& out_data) const;
	virtual void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const {}
};
