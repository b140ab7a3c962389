#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Math/Vector2D.h"
#include "QPSignAttachmentPoint.generated.h"

/** Where on a sign the point is. */
UENUM(BlueprintType)
enum class ESignAttachmentPointSnapType : uint8
{
	ESAPST_Center,
	ESAPST_Top,
	ESAPST_Bottom
};

/** The places of signs, and those on other buildings for signs of some sizes. */
UCLASS()
class VARNHOLT_API UQPSignAttachmentPoint : public UQPAttachmentPointType
{
	GENERATED_BODY()
public:
	bool CanAttach_Implementation(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	ESignAttachmentPointSnapType mSignSnapType = ESignAttachmentPointSnapType::ESAPST_Center;
	/** 0 for any width, or any height. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mMaxSignSize = FVector2D::ZeroVector;
};
