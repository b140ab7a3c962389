#include "Holograms/Structures/QPPassthroughHologram.h"

#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePassthroughBase.h"

AQPPassthroughHologram::AQPPassthroughHologram()
{
	mNeedsValidFloor = false;
}

void AQPPassthroughHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPassthroughHologram, mSnappedBuildingThickness);
}

void AQPPassthroughHologram::BeginPlay()
{
	Super::BeginPlay();
	SetThickness(0);
}

// Placement

bool AQPPassthroughHologram::TrySnapToActor(const FHitResult& hitResult)
{
	AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor());
	Unsnap();
	mSnappedBuilding = foundation;
	if (!foundation)
	{
		mSnappedFoundations.Reset();
		SetThickness(0);
		return false;
	}
	FVector location = hitResult.Location;
	FRotator rotation = foundation->GetActorRotation();
	SnapToFloor(foundation, location, rotation);
	SetActorLocationAndRotation(location, rotation);
	FitIntoFloors();
	return true;
}

void AQPPassthroughHologram::SetHologramNudgeLocation()
{
	Super::SetHologramNudgeLocation();
	FitIntoFloors();
}

void AQPPassthroughHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	FitIntoFloors();
}

void AQPPassthroughHologram::FitIntoFloors()
{
	mSnappedFoundations.Reset();
	AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(mSnappedBuilding);
	if (!IsValid(foundation))
	{
		return;
	}
	const FTransform& place = foundation->GetActorTransform();
	FVector local = place.InverseTransformPosition(GetActorLocation());
	local.Z = 0;
	SetActorLocation(place.TransformPosition(local));
	mSnappedFoundations.Add(foundation);
	FindFloors(GetActorLocation());
	double above = 0;
	double below = 0;
	if (mAllowMultiFoundationPassThrough)
	{
		above = Extend(*foundation, foundation->GetActorUpVector());
		below = Extend(*foundation, -foundation->GetActorUpVector());
	}
	SetActorLocation(GetActorLocation() + foundation->GetActorUpVector() * (above - below) * 0.5);
	SetThickness(float(above + foundation->mHeight + below));
}

double AQPPassthroughHologram::Extend(const AQPBuildableFoundation& first, const FVector& direction)
{
	constexpr double Probe = 20.;
	double length = 0;
	const FVector face = GetActorLocation() + direction * first.mHeight * 0.5;
	while (const AQPBuildableFoundation* const next = FindFloors(face + direction * (length + Probe)))
	{
		length += next->mHeight;
	}
	return length;
}

const AQPBuildableFoundation* AQPPassthroughHologram::FindFloors(const FVector& location)
{
	constexpr float ProbeHeight = 25.f;
	constexpr double FloorReach = 800.;
	const AQPBuildableFoundation* thickest = nullptr;
	if (AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		// Spawns temporary actors for floors that have none (lightweight buildings). Otherwise, the search below would not find them.
		records->SpawnTemporariesNear(location, FloorReach);
	}
	if (const AQPBuildablePassthroughBase* const hole = GetDefaultBuildable<AQPBuildablePassthroughBase>())
	{
		TArray<AQPBuildableFoundation*> found;
		hole->OverlapCheckFoundations(GetWorld(), location, GetActorQuat(), ProbeHeight, found);
		for (AQPBuildableFoundation* const foundation : found)
		{
			if (!mSnappedFoundations.Contains(foundation))
			{
				mSnappedFoundations.Add(foundation);
				thickest = thickest && thickest->mHeight > foundation->mHeight ? thickest : foundation;
			}
		}
	}
	return thickest;
}

void AQPPassthroughHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (AQPBuildableFoundation* const foundation : mSnappedFoundations)
	{
		ignoredActors.AddUnique(foundation);
	}
}

void AQPPassthroughHologram::CheckValidPlacement()
{
	constexpr double Edge = 1.;
	Super::CheckValidPlacement();
	const AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(mSnappedBuilding);
	const FVector local =
		IsValid(foundation) ? foundation->GetActorTransform().InverseTransformPosition(GetActorLocation()) : FVector::ZeroVector;
	if (!IsValid(foundation) || FMath::Abs(local.X) > foundation->mDepth * 0.5 + Edge ||
		FMath::Abs(local.Y) > foundation->mWidth * 0.5 + Edge)
	{
		AddConstructDisqualifier(UQPCDMustSnap::StaticClass());
	}
	if (mSnappedBuildingThickness >= mMaxPassthroughLength)
	{
		AddConstructDisqualifier(UQPCDPipeTooLong::StaticClass());
	}
}

// Thickness and meshes

void AQPPassthroughHologram::SetThickness(float thickness)
{
	const AQPBuildablePassthroughBase* const hole = GetDefaultBuildable<AQPBuildablePassthroughBase>();
	const float least = hole ? hole->GetClearanceMinHeight() : 0.f;
	const float allowed = thickness > 0 ? FMath::Max(thickness, least) : least * 2;
	if (Exchange(mSnappedBuildingThickness, allowed) != allowed)
	{
		RebuildMeshesAndUpdateClearance();
	}
}

void AQPPassthroughHologram::RebuildMeshesAndUpdateClearance()
{
	constexpr double Around = 400.;
	const AQPBuildablePassthroughBase* const hole = GetDefaultBuildable<AQPBuildablePassthroughBase>();
	// A malicious server can send any thickness.
	if (!hole || !AQPBuildable::IsPossibleLength(mSnappedBuildingThickness))
	{
		return;
	}
	for (UStaticMeshComponent* const mesh : mMeshComponents)
	{
		mesh->DestroyComponent();
	}
	mMeshComponents.Reset();
	hole->ForEachMesh(mSnappedBuildingThickness,
		[this](UStaticMesh* mesh, const FVector& location, const FRotator& rotation)
		{
			UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(this);
			component->SetupAttachment(RootComponent);
			component->SetMobility(EComponentMobility::Movable);
			SetupPreviewMesh(component);
			component->SetStaticMesh(mesh);
			component->SetRelativeLocationAndRotation(location, rotation.Quaternion());
			component->RegisterComponent();
			mMeshComponents.Add(component);
		});
	SetMaterialState(mPlacementMaterialState);
	const FVector room(hole->GetClearanceThickness(), hole->GetClearanceThickness(), mSnappedBuildingThickness * 0.5);
	mPassthroughClearance.ClearanceBox = FBox(-room, room);
	if (mClearanceDetector)
	{
		mClearanceDetector->SetBoxExtent(room + FVector(Around));
	}
}

void AQPPassthroughHologram::GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const
{
	Super::GetClearanceData(out_ClearanceData);
	out_ClearanceData.Add(&mPassthroughClearance);
}

int32 AQPPassthroughHologram::GetBaseCostMultiplier() const
{
	const AQPBuildablePassthroughBase* const hole = GetDefaultBuildable<AQPBuildablePassthroughBase>();
	return hole ? AQPBuildable::GetCostMultiplierForLength(mSnappedBuildingThickness, hole->GetCostSegmentLength()) : 1;
}

void AQPPassthroughHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildablePassthroughBase>(inBuildable)->SetSnappedBuildingThickness_BeforeBeginPlay(mSnappedBuildingThickness);
}
