#include "Pipes/Tubes/QPBuildablePassthroughPipeHyper.h"

#include "Holograms/Logistics/QPPassthroughPipeBaseHologram.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"

AQPBuildablePassthroughPipeHyper::AQPBuildablePassthroughPipeHyper()
{
	mHologramClass = AQPPassthroughPipeBaseHologram::StaticClass();
	mConnection0 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("Connection0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("Connection1"));
	mConnection1->SetupAttachment(RootComponent);
}

void AQPBuildablePassthroughPipeHyper::BeginPlay()
{
	Super::BeginPlay();
	const FVector cap(0, 0, GetCapHeight());
	const FVector facing = GetEndCapRotation().Vector();
	mConnection0->SetRelativeLocationAndRotation(cap, facing.ToOrientationQuat());
	mConnection1->SetRelativeLocationAndRotation(-cap, (-facing).ToOrientationQuat());
}

FVector AQPBuildablePassthroughPipeHyper::GetWayDirection() const
{
	return (mConnection1->GetComponentLocation() - mConnection0->GetComponentLocation()).GetSafeNormal();
}

TArray<TPair<UQPPipeConnectionComponentBase*, float>> AQPBuildablePassthroughPipeHyper::GetPossibleConnectionsToTransitionThrough(
	AQPCharacterPlayer*, UQPPipeConnectionComponentBase*)
{
	// The search for the next junction ends here, because it only continues through a single exit.
	return {{mConnection0, 0.f}, {mConnection1, GetSnappedBuildingThickness()}};
}

float AQPBuildablePassthroughPipeHyper::GetLengthAlongPipe(AQPCharacterPlayer*, const FPipeHyperTravelData&)
{
	return GetSnappedBuildingThickness();
}

void AQPBuildablePassthroughPipeHyper::GetLocationAndRotationAlongPipe(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, FVector& out_location, FVector& out_direction)
{
	out_direction = GetWayDirection();
	out_location = mConnection0->GetComponentLocation() + out_direction * distance;
}

bool AQPBuildablePassthroughPipeHyper::FindDistanceClosestToWorldLocation(
	AQPCharacterPlayer*, const FVector& location, const FVector&, FPipeHyperTravelData&, float& out_distance)
{
	out_distance = float((location - mConnection0->GetComponentLocation()) | GetWayDirection());
	return out_distance >= 0 && out_distance <= GetSnappedBuildingThickness();
}

UQPPipeConnectionComponentBase* AQPBuildablePassthroughPipeHyper::GetConnectionToTransitThrough(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, float&)
{
	return distance <= 0 ? mConnection0 : distance >= GetSnappedBuildingThickness() ? mConnection1 : nullptr;
}
