#include "Holograms/Logistics/QPRailroadBridgeHologram.h"

#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Railways/QPBuildableRailroadBridge.h"

void AQPRailroadBridgeHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	if (Exchange(mSnappedFoundation[mBridgeBuildStep], TObjectPtr<AQPBuildableFoundation>(foundation)) != foundation &&
		foundation)
	{
		OnSnap();
	}
	if (mBridgeBuildStep == 0)
	{
		SetActorLocation(hitResult.Location);
	}
	const FVector way = hitResult.Location - GetActorLocation();
	mSplineData = {{FVector::ZeroVector, way, way}, {way, way, way}};
	OnRep_SplineData();
}

bool AQPRailroadBridgeHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	return Exchange(mBridgeBuildStep, 1) == 1;
}

void AQPRailroadBridgeHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mBridgeBuildStep = 1;
	SetActorRotation(FRotator::ZeroRotator);
}

bool AQPRailroadBridgeHologram::IsFloorAt(const FVector& place) const
{
	constexpr float Reach = 50;
	if (AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		records->SpawnTemporariesNear(place, Reach);
	}
	return FindBuildingsAround(GetWorld(), place, Reach)
		.ContainsByPredicate([](const AQPBuildable* building) { return building->IsA<AQPBuildableFoundation>(); });
}

void AQPRailroadBridgeHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	CheckIdenticalBuilding();
	const FVector start = GetActorLocation();
	if (!IsFloorAt(start) || (mBridgeBuildStep == 1 && !IsFloorAt(start + mSplineData.Last().Location)))
	{
		AddConstructDisqualifier(UQPCDMustSnap::StaticClass());
	}
	constexpr float Shortest = 100.f;
	if (mBridgeBuildStep == 1 && mSplineComponent->GetSplineLength() < Shortest)
	{
		AddConstructDisqualifier(UQPCDTrackTooShort::StaticClass());
	}
}

void AQPRailroadBridgeHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableRailroadBridge>(inBuildable)->SetSplineData(mSplineData);
}
