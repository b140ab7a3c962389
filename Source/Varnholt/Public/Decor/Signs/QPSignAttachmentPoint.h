#pragma once

#include "Buildables/QPAttachmentPoint.h"
#include "Math/Vector2D.h"
#include "QPSignAttachmentPoint.generated.h"

/** Position of an attachment point on a sign. */
UENUM(BlueprintType)
enum class ESignAttachmentPointSnapType : uint8
{
	ESAPST_Center,
	ESAPST_Top,
	ESAPST_Bottom
};

/** Attachment point for signs. Used by the signs themselves, and by buildings to which signs can be attached. */
UCLASS()
class VARNHOLT_API UQPSignAttachmentPoint : public UQPAttachmentPointType
{
	GENERATED_BODY()
public:
	bool CanAttach_Implementation(const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	ESignAttachmentPointSnapType mSignSnapType = ESignAttachmentPointSnapType::ESAPST_Center;
	/** Maximum width and height. 0 for no limit. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mMaxSignSize = FVector2D::ZeroVector;
};
