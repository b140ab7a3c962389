#include "Holograms/Logistics/QPPowerPoleWallHologram.h"

#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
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
	AddValidHitClass(AQPBuildableWire::StaticClass());
	mPlacement.Initialize(*this);
}

void AQPPowerPoleWallHologram::Destroyed()
{
	mPlacement.Reset(*this);
	Super::Destroyed();
}

void AQPPowerPoleWallHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	mPlacement.SpawnWires(*this, mDefaultPowerLineRecipe, hologramOwner, spawnLocation);
}

// The placement of a frame.

bool AQPPowerPoleWallHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mPlacement.CanTakePlaceOf(*this, hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

bool AQPPowerPoleWallHologram::TrySnapToActor(const FHitResult& hitResult)
{
	bool isNewWire = false;
	if (!mPlacement.TrySnapToWire(*this, hitResult, isNewWire))
	{
		return Super::TrySnapToActor(hitResult);
	}
	if (isNewWire)
	{
		OnSnap();
	}
	return true;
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

void AQPPowerPoleWallHologram::OnInvalidHitResult()
{
	if (!mPlacement.IsWireTaken())
	{
		mPlacement.Reset(*this);
	}
}

bool AQPPowerPoleWallHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	return mPlacement.TakeBuildStep(*this, isInputFromARelease);
}

void AQPPowerPoleWallHologram::CheckValidPlacement()
{
	// While it floats on a wire, anything may be in its way.
	if (!mPlacement.IsSplitting() || mPlacement.IsWireTaken())
	{
		Super::CheckValidPlacement();
	}
	if (!mPlacement.IsWireFree())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

// At the server.

void AQPPowerPoleWallHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mPlacement.FinishMessage(*this);
}

AActor* AQPPowerPoleWallHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	TArray<AActor*> wires;
	AActor* const pole = Super::Construct(wires, constructionID);
	mPlacement.PartWire(*this, pole, wires);
	out_children.Append(wires);
	return pole;
}
