#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPClearanceInterface.generated.h"

UENUM(BlueprintType)
enum class EClearanceType : uint8
{
	CT_Default,
	/** Players are only warned. */
	CT_Soft,
	CT_BlockEverything
};

UENUM(BlueprintType)
enum class ESoftClearanceOverlapResponse : uint8
{
	SCOR_Default,
	SCOR_IgnoreBothSoft
};

/** Room that a building keeps free of others. */
USTRUCT(BlueprintType)
struct FQPClearanceData
{
	GENERATED_BODY()

	bool IsValid() const { return ClearanceBox.IsValid != 0; }
	/** For what lies loose on the ground: nothing is built over it, and nothing lines up with it. */
	static FQPClearanceData MakeForLooseThing(double halfWidth, double height)
	{
		// Not the floor on which it lies.
		constexpr double aboveFloor = 5.;
		FQPClearanceData data;
		data.ClearanceBox = FBox(FVector(-halfWidth, -halfWidth, aboveFloor), FVector(halfWidth, halfWidth, height));
		data.ExcludeForSnapping = true;
		return data;
	}
	/** Around it, as the building sees it. */
	FBox GetTransformedClearanceBox() const { return ClearanceBox.TransformBy(RelativeTransform); }

	UPROPERTY(EditAnywhere)
	EClearanceType Type = EClearanceType::CT_Default;
	UPROPERTY(EditAnywhere)
	FBox ClearanceBox = FBox(ForceInit);
	/** From the building. */
	UPROPERTY(EditAnywhere)
	FTransform RelativeTransform = FTransform::Identity;
	/** What soft room does where it meets other soft room. */
	UPROPERTY(EditAnywhere)
	ESoftClearanceOverlapResponse SoftClearanceResponse = ESoftClearanceOverlapResponse::SCOR_Default;
	/** New buildings do not line up with it. */
	UPROPERTY(EditAnywhere)
	bool ExcludeForSnapping = false;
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
