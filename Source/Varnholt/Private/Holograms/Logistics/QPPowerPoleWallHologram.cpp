#include "Holograms/Logistics/QPPowerPoleWallHologram.h"

#include "Engine/HitResult.h"
#include "Net/Replication.h"
#include "Power/QPCircuitConnectionComponent.h"

AQPPowerPoleWallHologram::AQPPowerPoleWallHologram()
{
	mBeamSnappingMode = EBeamSnappingMode::BSM_AllSides;
}

void AQPPowerPoleWallHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPowerPoleWallHologram, mPlacement);
}

void AQPPowerPoleWallHologram::BeginPlay()
{
	Super::BeginPlay();
	mPlacement.Initialize(*this);
}

void AQPPowerPoleWallHologram::Destroyed()
{
	mPlacement.Reset(*this);
	Super::Destroyed();
}

bool AQPPowerPoleWallHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mPlacement.CanTakePlaceOf(*this, hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPPowerPoleWallHologram::TrySnapToActor(const FHitResult& hitResult)
{
	return mPlacement.TrySnapToWire(*this, hitResult, [this] { OnSnap(); }) || Super::TrySnapToActor(hitResult);
}

void AQPPowerPoleWallHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	mPlacement.MoveWires();
	mPlacement.FaceViewer(hitResult);
	if (mSnappedBuilding && mPlacement.mSnapConnection)
	{
		for (AQPHologram* const child : GetHologramChildren())
		{
			child->SetActorLocation(mPlacement.mSnapConnection->GetComponentLocation());
		}
	}
}

void AQPPowerPoleWallHologram::CheckValidPlacement()
{
	if (!mPlacement.IsFloating())
	{
		Super::CheckValidPlacement();
	}
	mPlacement.CheckWire(*this);
}

void AQPPowerPoleWallHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mPlacement.FinishMessage(*this);
}

AActor* AQPPowerPoleWallHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const pole = Super::Construct(out_children, constructionID);
	mPlacement.PartWire(*this, pole, out_children);
	return pole;
}
