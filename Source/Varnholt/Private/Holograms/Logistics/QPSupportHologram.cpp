#include "Holograms/Logistics/QPSupportHologram.h"

#include "Buildables/QPBuildablePoleBase.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"

AQPSupportHologram::AQPSupportHologram()
{
	mUseGradualFoundationRotations = true;
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
	mInstancedMeshComponent = CreateDefaultSubobject<UInstancedStaticMeshComponent>(TEXT("Instanced Mesh Component"));
	mInstancedMeshComponent->SetupAttachment(RootComponent);
	SetupPreviewMesh(mInstancedMeshComponent);
}

void AQPSupportHologram::BeginPlay()
{
	Super::BeginPlay();
	if (const AQPBuildablePoleBase* const pole = GetDefaultBuildable<AQPBuildablePoleBase>())
	{
		mCanStack = pole->CanStack();
		// Calls the base version, because overrides need a pole that was built. `pole` is only the class default object.
		mStackHeight = pole->AQPBuildablePoleBase::GetStackHeight();
	}
}

// Placement

bool AQPSupportHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	constexpr double UprightFace = 0.1;
	if (IsAdjustingHeight())
	{
		return true;
	}
	if (const AQPBuildablePoleBase* const pole = Cast<AQPBuildablePoleBase>(hitResult.GetActor()))
	{
		return mCanStack && pole->CanStack();
	}
	return Super::IsValidHitResult(hitResult) &&
		   (hitResult.ImpactNormal.Z >= UprightFace || !Cast<AQPBuildableFoundation>(hitResult.GetActor()));
}

bool AQPSupportHologram::TrySnapToActor(const FHitResult& hitResult)
{
	AQPBuildablePoleBase* const pole = Cast<AQPBuildablePoleBase>(hitResult.GetActor());
	if (IsAdjustingHeight() || !mCanStack || !pole || !pole->CanStack())
	{
		return false;
	}
	SetActorLocationAndRotation(pole->GetActorLocation() + FVector(0, 0, pole->GetStackHeight()), pole->GetActorRotation());
	mSnappedBuilding = pole;
	return true;
}

bool AQPSupportHologram::CanNudgeHologram() const
{
	return !Cast<AQPBuildablePoleBase>(mSnappedBuilding.Get()) && Super::CanNudgeHologram();
}

void AQPSupportHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	if (const AQPSupportHologram* const other = Cast<AQPSupportHologram>(hologram))
	{
		mSnappedBuilding = other->mSnappedBuilding;
	}
}

void AQPSupportHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeZoop)
	{
		out_buildmodes.AddUnique(mBuildModeZoop);
	}
}

// Height

int32 AQPSupportHologram::GetNumStacked() const
{
	return IsStacking() && mStackHeight > 0
			   ? FMath::Clamp(FMath::FloorToInt(GetWantedHeight() / mStackHeight), 0, FMath::Max(mMaxZoopAmount, 0))
			   : 0;
}

void AQPSupportHologram::ShowStack(const USceneComponent* firstMesh)
{
	mInstancedMeshComponent->ClearInstances();
	const int32 numStacked = GetNumStacked();
	for (int32 index = 1; index <= numStacked; ++index)
	{
		FTransform place = firstMesh->GetRelativeTransform();
		place.AddToTranslation(FVector(0, 0, index * mStackHeight));
		mInstancedMeshComponent->AddInstance(place);
	}
}

void AQPSupportHologram::UpdateHeightClearance(float height)
{
	const FVector& extent = mClearanceExtent;
	mHeightClearanceData.ClearanceBox =
		FBox(FVector(-extent.X, -extent.Y, 0), FVector(extent.X, extent.Y, height + 2 * extent.Z));
}

void AQPSupportHologram::GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const
{
	Super::GetClearanceData(out_ClearanceData);
	out_ClearanceData.Add(&mHeightClearanceData);
}

void AQPSupportHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	const int32 numStacked = GetNumStacked();
	for (int32 index = 1; index <= numStacked; ++index)
	{
		CheckClearance(GetActorUpVector() * (index * mStackHeight));
	}
}

AActor* AQPSupportHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const first = Super::Construct(out_children, constructionID);
	const FVector foot = GetActorLocation();
	const int32 numStacked = GetNumStacked();
	for (int32 index = 1; index <= numStacked; ++index)
	{
		const FNetConstructionID id = AQPBuildableSubsystem::Get(GetWorld())->GetNewNetConstructionID();
		SetActorLocation(foot + GetActorUpVector() * (index * mStackHeight));
		out_children.Add(Super::Construct(out_children, id));
	}
	return first;
}
