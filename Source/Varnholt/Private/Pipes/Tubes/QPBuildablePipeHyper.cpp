#include "Pipes/Tubes/QPBuildablePipeHyper.h"

#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPTubeWay.h"
#include "Saving/SaveCustomVersion.h"

AQPBuildablePipeHyper::AQPBuildablePipeHyper()
{
	mConnection0 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("PipeHyperConnection0"));
	mConnection0->SetupAttachment(RootComponent);
	mConnection1 = CreateDefaultSubobject<UQPPipeConnectionComponentHyper>(TEXT("PipeHyperConnection1"));
	mConnection1->SetupAttachment(RootComponent);
	NetDormancy = DORM_Initial;
}

void AQPBuildablePipeHyper::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (saveVersion < FSaveCustomVersion::UnrotatedTubes)
	{
		UnrotateForBlueprintPlaced();
	}
}

TSubclassOf<UQPPipeConnectionComponentBase> AQPBuildablePipeHyper::GetConnectionType_Implementation()
{
	return UQPPipeConnectionComponentHyper::StaticClass();
}

// Trips of players through the tube

static FQPTubeWay GetWay(const AQPBuildablePipeHyper& tube)
{
	return {tube.GetConnection0(), tube.GetConnection1(), tube.GetSplineComponent()};
}

TArray<TPair<UQPPipeConnectionComponentBase*, float>> AQPBuildablePipeHyper::GetPossibleConnectionsToTransitionThrough(
	AQPCharacterPlayer*, UQPPipeConnectionComponentBase* enteredThrough)
{
	TArray<TPair<UQPPipeConnectionComponentBase*, float>> exits;
	if (UQPPipeConnectionComponentBase* const other = GetWay(*this).GetOtherEnd(enteredThrough))
	{
		exits.Emplace(other, GetLength());
	}
	return exits;
}

float AQPBuildablePipeHyper::GetLengthAlongPipe(AQPCharacterPlayer*, const FPipeHyperTravelData&)
{
	return GetLength();
}

void AQPBuildablePipeHyper::GetLocationAndRotationAlongPipe(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, FVector& out_location, FVector& out_direction)
{
	GetWay(*this).GetPlace(distance, out_location, out_direction);
}

bool AQPBuildablePipeHyper::FindDistanceClosestToWorldLocation(
	AQPCharacterPlayer*, const FVector& location, const FVector&, FPipeHyperTravelData&, float& out_distance)
{
	out_distance = FindOffsetClosestToLocation(location);
	return true;
}

UQPPipeConnectionComponentBase* AQPBuildablePipeHyper::GetConnectionToTransitThrough(
	AQPCharacterPlayer*, const FPipeHyperTravelData&, float distance, float&)
{
	return GetWay(*this).GetEndAt(distance);
}
