#include "Kismet/KismetSystemLibrary.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"

bool UKismetSystemLibrary::SphereTraceMulti(const UObject* worldContext, const FVector& start, const FVector& end, float radius,
	ETraceTypeQuery channel, bool traceComplex, const TArray<AActor*>& actorsToIgnore, EDrawDebugTrace::Type,
	TArray<FHitResult>& outHits, bool ignoreSelf, FLinearColor, FLinearColor, float)
{
	outHits.Reset();
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull);
	if (!world)
	{
		return false;
	}
	FCollisionQueryParams params(TEXT("SphereTraceMulti"), traceComplex);
	params.AddIgnoredActors(actorsToIgnore);
	if (ignoreSelf)
	{
		const AActor* const self = Cast<AActor>(worldContext);
		params.AddIgnoredActor(self ? self : worldContext->GetTypedOuter<AActor>());
	}
	return world->SweepMultiByChannel(outHits, start, end, FQuat::Identity, UEngineTypes::ConvertToCollisionChannel(channel),
		FCollisionShape::MakeSphere(radius), params);
}
