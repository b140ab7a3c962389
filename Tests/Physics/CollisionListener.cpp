#include "CollisionListener.h"

void UCollisionListener::ListenTo(UPrimitiveComponent* component)
{
	component->OnComponentBeginOverlap.AddDynamic(this, &UCollisionListener::HandleBegin);
	component->OnComponentEndOverlap.AddDynamic(this, &UCollisionListener::HandleEnd);
	component->PhysicsVolumeChangedDelegate.AddDynamic(this, &UCollisionListener::HandleVolume);
}

FString UCollisionListener::Take()
{
	const FString all = FString::Join(Events, TEXT(", "));
	Events.Reset();
	return all;
}

void UCollisionListener::HandleBegin(UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent*, int32 otherBodyIndex,
	bool fromSweep, const FHitResult& sweepResult)
{
	Events.Add(
		FString::Printf(TEXT("begin %s %d%s"), *otherActor->GetName(), otherBodyIndex, fromSweep ? TEXT(" swept") : TEXT("")));
	LastImpact = sweepResult.ImpactPoint;
	++NumOpen;
	if (OnBegin)
	{
		OnBegin();
	}
}

void UCollisionListener::HandleEnd(UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent*, int32 otherBodyIndex)
{
	Events.Add(FString::Printf(TEXT("end %s %d"), *otherActor->GetName(), otherBodyIndex));
	--NumOpen;
}

void UCollisionListener::HandleVolume(APhysicsVolume* newVolume)
{
	Events.Add(FString::Printf(TEXT("volume %d"), newVolume->Priority));
}
