#include "Items/PuttingDown.h"

#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"

bool TraceForPutDown(const UWorld& world, FHitResult& out_hit, const FVector& start, const FVector& end,
	ECollisionChannel channel, FCollisionQueryParams params)
{
	// A line without width could pass between two adjacent floors, exactly where walls stand.
	constexpr float Width = 1.f;
	while (world.SweepSingleByChannel(out_hit, start, end, FQuat::Identity, channel, FCollisionShape::MakeSphere(Width), params))
	{
		if (!Cast<ACharacter>(out_hit.GetActor()))
		{
			return true;
		}
		params.AddIgnoredActor(out_hit.GetActor());
	}
	return false;
}
