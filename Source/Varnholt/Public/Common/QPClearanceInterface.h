#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "QPClearanceInterface.generated.h"

UENUM(BlueprintType)
enum class EClearanceType : uint8
{
	CT_Default,
	/** Overlaps with other buildings only cause a warning. */
	CT_Soft,
	CT_BlockEverything
};

UENUM(BlueprintType)
enum class ESoftClearanceOverlapResponse : uint8
{
	SCOR_Default,
	SCOR_IgnoreBothSoft
};

/** Space around a building in which no other building may stand */
USTRUCT(BlueprintType)
struct FQPClearanceData
{
	GENERATED_BODY()

	bool IsValid() const { return ClearanceBox.IsValid != 0; }
	/** Returns the space around an object on the ground in which players cannot build. Holograms do not snap to the object. */
	static FQPClearanceData MakeForLooseThing(double halfWidth, double height)
	{
		// The box starts above the floor. Otherwise, it would overlap the floor.
		constexpr double aboveFloor = 5.;
		FQPClearanceData data;
		data.ClearanceBox = FBox(FVector(-halfWidth, -halfWidth, aboveFloor), FVector(halfWidth, halfWidth, height));
		data.ExcludeForSnapping = true;
		return data;
	}
	/** Returns the bounds of the box, relative to the building. */
	FBox GetTransformedClearanceBox() const { return ClearanceBox.TransformBy(RelativeTransform); }

	UPROPERTY(EditAnywhere)
	EClearanceType Type = EClearanceType::CT_Default;
	UPROPERTY(EditAnywhere)
	FBox ClearanceBox = FBox(ForceInit);
	/** Transform of the box, relative to the building. */
	UPROPERTY(EditAnywhere)
	FTransform RelativeTransform = FTransform::Identity;
	/** Defines whether overlaps are ignored if the boxes of both buildings have the type CT_Soft. */
	UPROPERTY(EditAnywhere)
	ESoftClearanceOverlapResponse SoftClearanceResponse = ESoftClearanceOverlapResponse::SCOR_Default;
	/** True if holograms do not snap to this box. */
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
	/** Appends the boxes around the actor in which no other building may stand. */
	UFUNCTION(BlueprintNativeEvent)
	void GetClearanceData(TArray<FQPClearanceData>& out_data) const;
	virtual void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const {}
};
