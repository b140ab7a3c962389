#include "Holograms/QPFactoryBuildingHologram.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/Engine.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Net/Replication.h"

AQPFactoryBuildingHologram::AQPFactoryBuildingHologram()
{
	mBuildModeCategory = EHologramBuildModeCategory::HBMC_Architecture;
}

void AQPFactoryBuildingHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPFactoryBuildingHologram, mDesiredZoop);
	DOREPLIFETIME(AQPFactoryBuildingHologram, mBuildStep);
}

void AQPFactoryBuildingHologram::BeginPlay()
{
	Super::BeginPlay();
	mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	OnRep_DesiredZoop();
	OnRep_PlacementMaterialState();
	mBuildStep = EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation;
}

// Build steps

bool AQPFactoryBuildingHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_Zoop)
	{
		return Super::IsValidHitResult(hitResult);
	}
	if (IsDebugging())
	{
		constexpr int32 key = 3;
		constexpr float oneFrame = -1.f;
		GEngine->AddOnScreenDebugMessage(key, oneFrame, FColor::White,
			FString::Printf(TEXT("Current Zoop: X: %i, Y: %i, Z: %i"), mDesiredZoop.X, mDesiredZoop.Y, mDesiredZoop.Z));
	}
	// In this step, the player's aim only determines the length of the row, so any hit is valid.
	return true;
}

bool AQPFactoryBuildingHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation || !CanBeZooped() ||
		IsCurrentBuildMode(mDefaultBuildMode))
	{
		return true;
	}
	SetIsChanged(true);
	mBuildStep = EFactoryBuildingHologramBuildStep::FBHBS_Zoop;
	return false;
}

void AQPFactoryBuildingHologram::OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode)
{
	Super::OnBuildModeChanged(buildMode);
	if (mBuildStep == EFactoryBuildingHologramBuildStep::FBHBS_Zoop && buildMode == mDefaultBuildMode)
	{
		SetZoopAmount(FIntVector(0, 0, 0));
		mBuildStep = EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation;
		SetIsChanged(false);
	}
}

void AQPFactoryBuildingHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeZoop)
	{
		out_buildmodes.AddUnique(mBuildModeZoop);
	}
}

// Rows of buildings that are built with one click ("zoop")

void AQPFactoryBuildingHologram::SetZoopAmount(const FIntVector& desiredZoop)
{
	FIntVector zoop = desiredZoop;
	ApplyMaxZoopClamp(zoop);
	if (zoop != mDesiredZoop)
	{
		mDesiredZoop = zoop;
		OnRep_DesiredZoop();
	}
}

void AQPFactoryBuildingHologram::ApplyMaxZoopClamp(FIntVector& out_zoop) const
{
	const auto clamp = [this](int32 amount, EHologramZoopDirections positive, EHologramZoopDirections negative)
	{
		const int32 high = mBlockedZoopDirections & uint8(positive) ? 0 : mMaxZoopAmount;
		const int32 low = mBlockedZoopDirections & uint8(negative) ? 0 : -mMaxZoopAmount;
		return FMath::Clamp(amount, low, high);
	};
	out_zoop.X = clamp(out_zoop.X, EHologramZoopDirections::HZD_Forward, EHologramZoopDirections::HZD_Backward);
	out_zoop.Y = clamp(out_zoop.Y, EHologramZoopDirections::HZD_Right, EHologramZoopDirections::HZD_Left);
	out_zoop.Z = clamp(out_zoop.Z, EHologramZoopDirections::HZD_Up, EHologramZoopDirections::HZD_Down);
}

bool AQPFactoryBuildingHologram::AreMessageMembersSound() const
{
	const auto isWithin = [this](int32 amount) { return amount >= -mMaxZoopAmount && amount <= mMaxZoopAmount; };
	return Super::AreMessageMembersSound() && isWithin(mDesiredZoop.X) && isWithin(mDesiredZoop.Y) && isWithin(mDesiredZoop.Z);
}

void AQPFactoryBuildingHologram::BlockZoopDirectionsBasedOnSnapDirection(const FVector& worldDirection)
{
	// Direction from the preview back to the building to which it has snapped, for each EFoundationSide. Further buildings would overlap
	// there.
	constexpr EHologramZoopDirections wayBack[] = {EHologramZoopDirections::HZD_Backward, EHologramZoopDirections::HZD_Left,
		EHologramZoopDirections::HZD_Forward, EHologramZoopDirections::HZD_Right, EHologramZoopDirections::HZD_Down,
		EHologramZoopDirections::HZD_Up};
	if (!worldDirection.IsZero())
	{
		const FVector direction = GetActorTransform().InverseTransformVector(worldDirection).GetSafeNormal();
		mBlockedZoopDirections |= uint8(wayBack[uint8(FQPHologramHelpers::FindClosestAxisDirection(direction).Side)]);
	}
}

void AQPFactoryBuildingHologram::OnRep_DesiredZoop()
{
	if (!CanBeZooped())
	{
		return;
	}
	// Only a malicious server sends more than the maximum.
	for (int32* const amount : {&mDesiredZoop.X, &mDesiredZoop.Y, &mDesiredZoop.Z})
	{
		*amount = FMath::Clamp(*amount, -mMaxZoopAmount, mMaxZoopAmount);
	}
	UpdateZoop();
	if (UQPBuildGunStateBuild* const state = GetBuildState())
	{
		const int32 longest =
			FMath::Max(FMath::Max(FMath::Abs(mDesiredZoop.X), FMath::Abs(mDesiredZoop.Y)), FMath::Abs(mDesiredZoop.Z));
		state->OnZoopUpdated(float(longest), float(mMaxZoopAmount), ConvertZoopToWorldLocation(mDesiredZoop));
	}
}

TArray<FVector> AQPFactoryBuildingHologram::GetZoopOffsets() const
{
	TArray<FVector> offsets;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		const FVector step = GetZoopStep(axis) * FMath::Sign(mDesiredZoop[axis]);
		for (int32 copy = 1; copy <= FMath::Abs(mDesiredZoop[axis]) && !step.IsZero(); ++copy)
		{
			offsets.Add(step * copy);
		}
	}
	return offsets;
}

FVector AQPFactoryBuildingHologram::ConvertZoopToWorldLocation(const FIntVector& zoop) const
{
	return GetActorTransform().TransformPosition(GetZoopStep(0) * zoop.X + GetZoopStep(1) * zoop.Y + GetZoopStep(2) * zoop.Z);
}

int32 AQPFactoryBuildingHologram::CountCopies(double distance, double size)
{
	return size > 0 ? FMath::CeilToInt((distance - size / 2) / size) : 0;
}

bool AQPFactoryBuildingHologram::FindAimOnPlane(
	const FHitResult& hitResult, const FVector& base, const FVector& normal, FVector& out_location)
{
	const FVector sight = hitResult.TraceEnd - hitResult.TraceStart;
	const double approach = sight | normal;
	if (FMath::IsNearlyZero(approach))
	{
		return false;
	}
	const double way = ((base - hitResult.TraceStart) | normal) / approach;
	const FVector place = way >= 0 ? hitResult.TraceStart + sight * way : hitResult.TraceEnd;
	out_location = FVector::PointPlaneProject(LimitAim(hitResult, place), base, normal);
	return true;
}

FVector AQPFactoryBuildingHologram::LimitAim(const FHitResult& hitResult, const FVector& place)
{
	const FVector surface = hitResult.Location + hitResult.Normal;
	const bool isInTheWay = hitResult.IsValidBlockingHit() && FVector::DistSquared(hitResult.TraceStart, surface) <
																  FVector::DistSquared(hitResult.TraceStart, place);
	return isInTheWay ? surface : place;
}

// Meshes

USceneComponent* AQPFactoryBuildingHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	USceneComponent* const component = Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
	if (UStaticMeshComponent* const mesh = Cast<UStaticMeshComponent>(component))
	{
		AddInstancedMeshComponent(mesh);
	}
	return component;
}

void AQPFactoryBuildingHologram::AddInstancedMeshComponent(UStaticMeshComponent* source)
{
	UInstancedStaticMeshComponent* const copies = NewObject<UInstancedStaticMeshComponent>(this);
	copies->SetupAttachment(RootComponent);
	SetupPreviewMesh(copies);
	copies->SetStaticMesh(source->GetStaticMesh());
	for (int32 slot = 0; slot < source->GetNumMaterials(); ++slot)
	{
		copies->SetMaterial(slot, source->GetMaterial(slot));
	}
	copies->RegisterComponent();
	mInstancedMeshComponents.Add(source, copies);
}

void AQPFactoryBuildingHologram::ChangeBuildClass(TSubclassOf<AActor> buildClass)
{
	SetBuildClass(buildClass);
	TArray<UMeshComponent*> meshes;
	GetComponents(meshes);
	for (UMeshComponent* const mesh : meshes)
	{
		if (mesh->ComponentHasTag(HOLOGRAM_MESH_TAG))
		{
			mesh->DestroyComponent();
		}
	}
	mInstancedMeshComponents.Empty();
	mGeneratedAbstractComponents.Empty();
	SetupComponents();
	OnRep_PlacementMaterialState();
	mClearanceData.Empty();
	InitializeClearanceData();
}

void AQPFactoryBuildingHologram::UpdateZoop()
{
	bool isNew = false;
	for (UStaticMeshComponent* const mesh : mGeneratedAbstractComponents)
	{
		if (!mInstancedMeshComponents.Contains(mesh))
		{
			AddInstancedMeshComponent(mesh);
			isNew = true;
		}
	}
	if (isNew)
	{
		OnRep_PlacementMaterialState();
	}
	ClearZoopInstances();
	for (const FVector& offset : GetZoopOffsets())
	{
		GenerateZoopInstance(FTransform(offset));
	}
}

void AQPFactoryBuildingHologram::ClearZoopInstances()
{
	for (const auto& [source, copies] : mInstancedMeshComponents)
	{
		copies->ClearInstances();
	}
}

void AQPFactoryBuildingHologram::GenerateZoopInstance(const FTransform& relativeTransform)
{
	for (const auto& [source, copies] : mInstancedMeshComponents)
	{
		copies->AddInstance(source->GetRelativeTransform() * relativeTransform);
	}
}

// Placement checks

void AQPFactoryBuildingHologram::CheckClearance(const FVector& locationOffset)
{
	Super::CheckClearance(locationOffset);
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	const FVector location = GetActorLocation();
	if (blueprints && blueprints->IsLocationInsideABlueprintDesigner(location) !=
						  blueprints->IsLocationInsideABlueprintDesigner(location + locationOffset))
	{
		AddConstructDisqualifier(UQPCDIntersectingBlueprintDesigner::StaticClass());
	}
}

void AQPFactoryBuildingHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	for (const FVector& offset : GetZoopOffsets())
	{
		CheckClearance(GetActorTransform().TransformVector(offset));
	}
	if (mPlacementRequirements == EFactoryBuildingPlacementRequirements::FBPR_MustSnap && !GetUpgradedActor() &&
		mBuildStep == EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation && !IsValid(mSnappedBuilding.Get()))
	{
		AddConstructDisqualifier(UQPCDMustSnap::StaticClass());
	}
}

// Construction

AActor* AQPFactoryBuildingHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const first = Super::Construct(out_children, constructionID);
	ConstructZoop(out_children);
	return first;
}

void AQPFactoryBuildingHologram::ConstructZoop(TArray<AActor*>& out_children)
{
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	const FTransform first = GetActorTransform();
	for (const FVector& offset : GetZoopOffsets())
	{
		FNetConstructionID id;
		buildables->GetNewNetConstructionID(id);
		SetActorLocation(first.TransformPosition(offset));
		out_children.Add(ConstructInstance(out_children, id));
	}
}

AActor* AQPFactoryBuildingHologram::ConstructInstance(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	return AQPBuildableHologram::Construct(out_children, constructionID);
}

// Snapping

FRotator AQPFactoryBuildingHologram::TurnWithPlayer(const FRotator& building) const
{
	return FRotator(building.Pitch, ApplyScrollRotationTo(float(building.Yaw)), building.Roll);
}

FVector AQPFactoryBuildingHologram::SnapToDesignerFloor(
	const AQPBuildableBlueprintDesigner* designer, const FVector& hitLocation, double cellSize, const FVector2D& ownSize) const
{
	constexpr double Metre = 100.;
	const FVector local = designer->GetActorQuat().UnrotateVector(hitLocation - designer->GetActorLocation());
	const auto snap = [&](double value, int32 numCells, double floorSize, double size)
	{
		double snapped = FMath::GridSnap(value, mSnapToGuideLines ? cellSize : Metre);
		if (mSnapToGuideLines && numCells % 2 == 0)
		{
			// With an even number of cells, the middle of the floor lies between two cells.
			snapped = FMath::Sign(value) * (FMath::CeilToDouble(FMath::Abs(value) / cellSize) * cellSize - cellSize / 2);
		}
		const double limit = FMath::Max((floorSize - size) / 2, 0.);
		return FMath::Clamp(snapped, -limit, limit);
	};
	const FIntVector& cells = designer->GetBlueprintDimensions();
	const FVector floor = designer->GetBlueprintDesignerSize();
	return FVector(
		snap(local.X, cells.X, floor.X, ownSize.X), snap(local.Y, cells.Y, floor.Y, ownSize.Y), designer->GetFloorHeight());
}

// Edges of floors and walls

/** Returns the horizontal angle of a direction, in quarter turns. */
static float GetHeading(const FVector& direction)
{
	const float angle = FMath::Acos(float(FMath::Clamp(direction.X, -1., 1.)));
	return (direction.Y < 0 ? -angle : angle) * 2.f / UE_PI;
}

FVector AQPFactoryBuildingHologram::GetFloorEdgeDirection(const FVector& floorLocation, const FRotator& floorRotation,
	const FVector& hitLocation, FFoundationSideSelectionFlags excludedEdges) const
{
	const FVector forward = floorRotation.Vector().GetSafeNormal2D();
	const float turn = GetHeading((hitLocation - floorLocation).GetSafeNormal2D()) - GetHeading(forward);
	int32 edge = FMath::RoundToInt(turn);
	// Flags rotated so that Front is the edge nearest to the hit
	const FFoundationSideSelectionFlags excluded = excludedEdges.RotateEdges(edge);
	if (excluded.Front)
	{
		const bool isRightOfMiddle = turn > float(edge);
		edge += isRightOfMiddle && !excluded.Right ? 1 : excluded.Left ? 2 : -1;
	}
	return forward.RotateAngleAxis(edge * 90., FVector::UpVector);
}

FVector AQPFactoryBuildingHologram::GetFloorEdgeOffset(const FVector& floorLocation, const FRotator& floorRotation,
	float floorSize, const FVector& hitLocation, float ownSize, FFoundationSideSelectionFlags excludedEdges) const
{
	if (FMath::Abs(floorSize) <= UE_SMALL_NUMBER || FMath::Abs(ownSize) <= UE_SMALL_NUMBER)
	{
		return FVector::ZeroVector;
	}
	const FVector along = GetFloorEdgeDirection(floorLocation, floorRotation, hitLocation, excludedEdges) ^ FVector::UpVector;
	return along * SlideAlongEdge((hitLocation - floorLocation) | along, floorSize, ownSize);
}

double AQPFactoryBuildingHologram::SlideAlongEdge(double distance, double edge, double ownEdge)
{
	const double limit = (edge - ownEdge) / 2;
	return FMath::Clamp(FMath::GridSnap(distance, ownEdge / 2), -limit, limit);
}

FVector AQPFactoryBuildingHologram::GetWallEdgeDirection(const AQPBuildableWall* wall, const FVector& hitLocation) const
{
	const FVector forward = wall->GetActorForwardVector();
	const FVector middle = wall->GetActorLocation() + forward * wall->mAngularDepth * 0.5;
	return (forward * (forward | (hitLocation - middle).GetSafeNormal2D())).GetSafeNormal();
}
