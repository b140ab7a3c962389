#include "Conveyors/QPBuildableConveyorBelt.h"

#include "Components/SplineComponent.h"

AQPBuildableConveyorBelt::AQPBuildableConveyorBelt()
{
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->ClearSplinePoints();
}

FVector AQPBuildableConveyorBelt::GetVelocityForBase(const AActor* basedActor, const UPrimitiveComponent*) const
{
	constexpr double HalfWidth = 70;
	check(basedActor);
	const FVector place = basedActor->GetActorLocation();
	const float key = mSplineComponent->FindInputKeyClosestToWorldLocation(place);
	const FVector nearest = mSplineComponent->GetLocationAtSplineInputKey(key, ESplineCoordinateSpace::World);
	return FVector::DistSquared2D(place, nearest) < FMath::Square(HalfWidth)
			   ? mSplineComponent->GetDirectionAtSplineInputKey(key, ESplineCoordinateSpace::World) * mSpeed
			   : FVector::ZeroVector;
}
