#include "Items/PuttingDown.h"

#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "GameFramework/Character.h"

bool TraceForPutDown(const UWorld& world, FHitResult& out_hit, const FVector& start, const FVector& end,
	ECollisionChannel channel, FCollisionQueryParams params)
{
	while (world.LineTraceSingleByChannel(out_hit, start, end, channel, params))
	{
		if (!Cast<ACharacter>(out_hit.GetActor()))
		{
			return true;
		}
		params.AddIgnoredActor(out_hit.GetActor());
	}
	return false;
}
