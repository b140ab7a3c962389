#include "Decor/Signs/QPSignAttachmentPoint.h"

#include "Holograms/Structures/QPStandaloneSignHologram.h"

bool UQPSignAttachmentPoint::CanAttach_Implementation(
	const FQPAttachmentPoint& point, const FQPAttachmentPoint& targetPoint) const
{
	if (!Super::CanAttach_Implementation(point, targetPoint))
	{
		return false;
	}
	const UQPSignAttachmentPoint* const target = Cast<UQPSignAttachmentPoint>(targetPoint.Type.GetDefaultObject());
	if (!target)
	{
		return true;
	}
	if (mSignSnapType != target->mSignSnapType)
	{
		return false;
	}
	const AQPStandaloneSignHologram* const sign = Cast<AQPStandaloneSignHologram>(point.Owner.Get());
	const FVector2D size = sign ? sign->GetSignSize() : FVector2D::ZeroVector;
	const FVector2D& most = target->mMaxSignSize;
	return (most.X <= 0 || size.X <= most.X) && (most.Y <= 0 || size.Y <= most.Y);
}
