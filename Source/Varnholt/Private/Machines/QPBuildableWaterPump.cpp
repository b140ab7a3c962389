#include "Machines/QPBuildableWaterPump.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "Holograms/Structures/QPWaterPumpHologram.h"
#include "VarnholtLog.h"

AQPBuildableWaterPump::AQPBuildableWaterPump(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPWaterPumpHologram::StaticClass();
}

AActor* AQPBuildableWaterPump::TryFindMissingResource()
{
	const FVector from = GetActorLocation() + GetActorRotation().RotateVector(mDepthTraceOriginOffset);
	const FVector to(from.X, from.Y, GetActorLocation().Z - double(mMinimumDepthForPlacement) - 100);
	FCollisionQueryParams parameters;
	parameters.AddIgnoredActor(this);
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByObjectType(hits, from, to, FCollisionObjectQueryParams::AllObjects, parameters);
	for (const FHitResult& hit : hits)
	{
		if (CanOccupyResource(hit.GetActor()))
		{
			UE_LOG(LogFactory, Log,
				TEXT("Successfully reassign %s to IQPExtractableResourceInterface on %s after losing saved actor."),
				*hit.GetActor()->GetName(), *GetName());
			return hit.GetActor();
		}
	}
	UE_LOG(LogFactory, Warning, TEXT("Failed to reassign extractor: %s to IQPExtractableResourceInterface in Level: %s "),
		*GetName(), *GetLevel()->GetName());
	return nullptr;
}
