#include "Environment/QPGasPillarDesctructionActor.h"

#include "GeometryCollection/GeometryCollectionComponent.h"

AQPGasPillarDesctructionActor::AQPGasPillarDesctructionActor()
{
	PrimaryActorTick.bCanEverTick = false;
	mGeometryCollectionComponent = CreateDefaultSubobject<UGeometryCollectionComponent>(TEXT("GeometryCollection"));
	mGeometryCollectionComponent->SetMobility(EComponentMobility::Movable);
	SetRootComponent(mGeometryCollectionComponent);
}

void AQPGasPillarDesctructionActor::SetDestructionInfo(float appliedDamageScale, const FVector& forceLocation)
{
	constexpr double SmallestRadius = 500;
	mAppliedDamageScale = appliedDamageScale;
	mForceLocation = forceLocation;
	const double distance = FVector::Dist(GetActorLocation(), forceLocation);
	mGeometryCollectionComponent->AddRadialImpulse(forceLocation, float(FMath::Max(2 * distance, SmallestRadius)),
		appliedDamageScale * mDestructionImpulseScale, RIF_Linear, true);
	OnDestructionInfoSet();
}
