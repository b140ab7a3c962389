#include "Engine/HitResult.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/OverlapResult.h"
#include "GameFramework/Actor.h"

FActorInstanceHandle::FActorInstanceHandle(AActor* actor) : Actor(actor) {}

AActor* FActorInstanceHandle::FetchActor() const
{
	return Actor.Get();
}

FName FActorInstanceHandle::GetFName() const
{
	const AActor* const actor = FetchActor();
	return actor ? actor->GetFName() : NAME_None;
}

bool FActorInstanceHandle::operator==(const AActor* other) const
{
	return FetchActor() == other;
}

FHitResult::FHitResult(AActor* actor, UPrimitiveComponent* component, const FVector& location, const FVector& normal)
	: Location(location)
	, ImpactPoint(location)
	, Normal(normal)
	, ImpactNormal(normal)
	, HitObjectHandle(actor)
	, Component(component)
{
}

void FHitResult::Reset(float time, bool preserveTraceData)
{
	FHitResult fresh(time);
	if (preserveTraceData)
	{
		fresh.TraceStart = TraceStart;
		fresh.TraceEnd = TraceEnd;
	}
	*this = fresh;
}

UPrimitiveComponent* FHitResult::GetComponent() const
{
	return Component.Get();
}

FHitResult* FHitResult::GetFirstBlockingHit(TArray<FHitResult>& hits)
{
	return hits.FindByPredicate([](const FHitResult& hit) { return hit.bBlockingHit; });
}

FHitResult FHitResult::GetReversedHit(const FHitResult& hit)
{
	FHitResult reversed = hit;
	reversed.Normal = -hit.Normal;
	reversed.ImpactNormal = -hit.ImpactNormal;
	return reversed;
}

FString FHitResult::ToString() const
{
	return FString::Printf(
		TEXT("bBlockingHit:%s bStartPenetrating:%s Time:%f Location:%s ImpactPoint:%s Normal:%s ImpactNormal:%s "
			 "TraceStart:%s TraceEnd:%s PenetrationDepth:%f Item:%d Actor:%s Component:%s BoneName:%s"),
		bBlockingHit ? TEXT("True") : TEXT("False"), bStartPenetrating ? TEXT("True") : TEXT("False"), Time, *Location.ToString(),
		*ImpactPoint.ToString(), *Normal.ToString(), *ImpactNormal.ToString(), *TraceStart.ToString(), *TraceEnd.ToString(),
		PenetrationDepth, Item, *GetNameSafe(GetActor()), *GetNameSafe(GetComponent()), *BoneName.ToString());
}

UPrimitiveComponent* FOverlapResult::GetComponent() const
{
	return Component.Get();
}
