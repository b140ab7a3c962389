#include "Holograms/Logistics/QPPipelineHologram.h"

#include "Components/SplineMeshComponent.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Materials/MaterialInterface.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Settings/QPGameUserSettings.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"

bool AQPPipelineHologram::sPreserveEndPoleVerticalAngle = false;

AQPPipelineHologram::AQPPipelineHologram()
{
	mBuildModeCategory = EHologramBuildModeCategory::HBMC_Pipe;
	mSnappedPassthroughs.SetNum(2);
}

void AQPPipelineHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipelineHologram, mChildPoleHologram);
	DOREPLIFETIME(AQPPipelineHologram, mChildWallPoleHologram);
	DOREPLIFETIME(AQPPipelineHologram, mSnappedConnectionComponents);
	DOREPLIFETIME(AQPPipelineHologram, mSnappedPassthroughs);
	DOREPLIFETIME(AQPPipelineHologram, mUpgradedPipeline);
}

/** Returns the two connections of a pipe, first the start and then the end. */
static TArray<UQPPipeConnectionComponentBase*> GetPipeEnds(const AActor* pipe)
{
	TArray<UQPPipeConnectionComponentBase*> components;
	if (pipe)
	{
		pipe->GetComponents(components);
	}
	check(components.Num() == 2);
	return components;
}

void AQPPipelineHologram::BeginPlay()
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	sPreserveEndPoleVerticalAngle = settings &&
									!settings->GetBoolOptionValue(TEXT("QP.OnlySetVerticalPoleRotationWhileHoldingSnap")) &&
									settings->GetBoolOptionValue(TEXT("QP.UsingOnReleaseBuilding"));
	if (const AQPBuildablePipeBase* const pipe = GetDefaultBuildable<AQPBuildablePipeBase>())
	{
		mMesh = pipe->GetSplineMesh();
		mMeshMaterial = pipe->GetSplineMeshMaterial();
		mMeshLength = pipe->GetMeshLength();
	}
	Super::BeginPlay();
	const TArray<UQPPipeConnectionComponentBase*> components = GetPipeEnds(this);
	mConnectionComponents[0] = components[0];
	mConnectionComponents[1] = components[1];
	OnRep_SplineData();
	OnRep_PlacementMaterialState();
}

// Supports that hold the ends of the pipe

void AQPPipelineHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	for (const int32 end : {0, 1})
	{
		if (AQPBuildableHologram* const support =
				SpawnSupport(TEXT("Pole"), end, mDefaultPipelineSupportRecipe, hologramOwner, spawnLocation, false))
		{
			mChildPoleHologram[end] = CastChecked<AQPPipelineSupportHologram>(support);
			mChildPoleHologram[end]->ResetBuildSteps();
		}
		if (AQPBuildableHologram* const support =
				SpawnSupport(TEXT("WallPole"), end, mDefaultPipelineWallSupportRecipe, hologramOwner, spawnLocation))
		{
			mChildWallPoleHologram[end] = CastChecked<AQPWallAttachmentHologram>(support);
			mChildWallPoleConnection[end] = support->FindComponentByClass<UQPPipeConnectionComponentBase>();
		}
	}
}

AQPSupportedSplineHologram::FSupports AQPPipelineHologram::GetSupports(int32 end) const
{
	FSupports supports;
	if (IsValid(mChildWallPoleHologram[end].Get()) && mChildWallPoleConnection[end])
	{
		supports.Add(mChildWallPoleHologram[end]);
	}
	if (IsValid(mChildPoleHologram[end].Get()))
	{
		supports.Add(mChildPoleHologram[end]);
	}
	return supports;
}

AQPSupportHologram* AQPPipelineHologram::GetStandingSupport(int32 end) const
{
	return IsValid(mChildPoleHologram[end].Get()) ? mChildPoleHologram[end].Get() : nullptr;
}

UQPPipeConnectionComponentBase* AQPPipelineHologram::FindSupportConnection(int32 end) const
{
	const AQPBuildableHologram* const support = FindSupport(end);
	return !support                             ? nullptr
		   : support == mChildPoleHologram[end] ? mChildPoleHologram[end]->GetSnapConnection()
												: mChildWallPoleConnection[end].Get();
}

void AQPPipelineHologram::OnStartPlaced()
{
	if (IsValid(mChildPoleHologram[1].Get()))
	{
		mChildPoleHologram[1]->ResetBuildSteps();
	}
}

void AQPPipelineHologram::ResetEndSupport()
{
	constexpr float FirstLength = 157.5f;
	if (IsValid(mChildPoleHologram[1].Get()))
	{
		mChildPoleHologram[1]->ResetBuildSteps();
		mChildPoleHologram[1]->SetSupportLength(FirstLength);
	}
}

void AQPPipelineHologram::ResetBuildSteps()
{
	Super::ResetBuildSteps();
	mHasScrolledEndPole = false;
	OnStartPlaced();
}

void AQPPipelineHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	for (const TSubclassOf<UQPHologramBuildModeDescriptor>& mode :
		{mBuildModeAuto, mBuildModeAuto2D, mBuildModeNoodle, mBuildModeHorzToVert})
	{
		if (mode)
		{
			out_buildmodes.AddUnique(mode);
		}
	}
}

// Connections at the ends

UQPConnectionComponent* AQPPipelineHologram::GetSnappedConnection(int32 end) const
{
	return IsValid(mSnappedConnectionComponents[end].Get()) ? mSnappedConnectionComponents[end].Get() : nullptr;
}

AQPBuildablePassthrough* AQPPipelineHologram::GetPassthrough(int32 end) const
{
	return IsValid(mSnappedPassthroughs[end].Get()) ? mSnappedPassthroughs[end].Get() : nullptr;
}

USceneComponent* AQPPipelineHologram::GetEndComponent(int32 end) const
{
	return mConnectionComponents[end];
}

void AQPPipelineHologram::ForgetSnapped(int32 end)
{
	mSnappedConnectionComponents[end] = nullptr;
	mSnappedPassthroughs[end] = nullptr;
	if (end == 0)
	{
		// mSnappedBuilding also stores the passthrough at the start of the pipe.
		mSnappedBuilding = nullptr;
	}
}

double AQPPipelineHologram::GetReachOfEnd(int32 end) const
{
	const double reach = Super::GetReachOfEnd(end);
	return GetPassthrough(end) ? FMath::Max(reach, double(GetPassthrough(end)->GetSnappedBuildingThickness())) : reach;
}

bool AQPPipelineHologram::TrySnapToActor(const FHitResult& hitResult)
{
	const int32 end = GetActiveEnd();
	if (!IsChoosingPlace())
	{
		AQPSupportHologram* const support = GetStandingSupport(end);
		return (support && TrySnapSupport(support, hitResult)) || (IsPlacingStart() && Super::TrySnapToActor(hitResult));
	}
	const UQPPipeConnectionComponentBase* const lastConnection = mSnappedConnectionComponents[end];
	const AQPBuildablePassthrough* const lastPassthrough = mSnappedPassthroughs[end];
	ForgetSnapped(end);
	if (IsPlacingStart())
	{
		// Removes the passthrough of a pipe at which the player has aimed before. TakeShapeOf sets it for both ends.
		ForgetSnapped(1);
	}
	if (TrySnapToPassthrough(hitResult) || (!mSnapToGuideLines && TrySnapToConnection(hitResult)))
	{
		if (mSnappedConnectionComponents[end] != lastConnection || mSnappedPassthroughs[end] != lastPassthrough)
		{
			OnSnap();
		}
		return true;
	}
	return GetSupports(end).ContainsByPredicate(
			   [&](AQPBuildableHologram* support) { return TrySnapSupport(support, hitResult); }) ||
		   Super::TrySnapToActor(hitResult);
}

bool AQPPipelineHologram::TrySnapToPassthrough(const FHitResult& hitResult)
{
	const int32 end = GetActiveEnd();
	AQPBuildablePassthrough* const hole = Cast<AQPBuildablePassthrough>(hitResult.GetActor());
	FVector direction;
	if (!hole || hole == mSnappedPassthroughs[0] || hole->GetConnectionClass() != mConnectionComponents[0]->GetClass() ||
		!hole->GetValidAttachDirection(direction))
	{
		return false;
	}
	const double height = hole->GetActorLocation().Z;
	if (end == 1 && !direction.IsZero() && (GetActorLocation().Z - height) * direction.Z < 0)
	{
		// `direction` is the free side of the passthrough. The pipe comes from the other side, which is occupied.
		return false;
	}
	mSnappedPassthroughs[end] = hole;
	// Connects the pipe to another pipe on the other side of the hole.
	mSnappedConnectionComponents[end] = Cast<UQPPipeConnectionComponentBase>(
		direction.Z > 0 ? hole->GetBottomSnappedConnection() : hole->GetTopSnappedConnection());
	if (end == 0)
	{
		mSnappedBuilding = hole;
		mPassthroughSnapDirection = !direction.IsZero()              ? direction
									: hitResult.Location.Z >= height ? FVector::UpVector
																	 : FVector::DownVector;
	}
	return true;
}

bool AQPPipelineHologram::TrySnapToConnection(const FHitResult& hitResult)
{
	constexpr float SnapRadius = 300.f;
	const int32 end = GetActiveEnd();
	UQPPipeConnectionComponentBase* const found = UQPPipeConnectionComponentBase::FindCompatibleOverlappingConnection(
		mConnectionComponents[end], hitResult.Location, hitResult.GetActor(), SnapRadius);
	if (!found || found->IsSnappingToDisallowed() || found == mSnappedConnectionComponents[0])
	{
		return false;
	}
	mSnappedConnectionComponents[end] = found;
	return true;
}

void AQPPipelineHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	AQPSupportHologram* const support = IsChoosingPlace() ? nullptr : GetStandingSupport(GetActiveEnd());
	if (support)
	{
		support->AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	}
	else
	{
		Super::AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	}
}

void AQPPipelineHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPPipelineHologram* const other = Cast<AQPPipelineHologram>(hologram);
	if (!other)
	{
		return;
	}
	mHasScrolledEndPole = other->mHasScrolledEndPole;
	mPassthroughSnapDirection = other->mPassthroughSnapDirection;
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = other->mSnappedConnectionComponents[end];
		mSnappedPassthroughs[end] = other->mSnappedPassthroughs[end];
		mConnectionComponents[end]->SetPipeConnectionType(other->mConnectionComponents[end]->GetPipeConnectionType());
	}
}

TArray<UQPPipeConnectionComponent*> AQPPipelineHologram::GetRelevantPipeConnectionsForGuidelines() const
{
	const bool isStart =
		mBuildStep == ESplineHologramBuildStep::SHBS_FindStart || mBuildStep == ESplineHologramBuildStep::SHBS_AdjustPole;
	UQPPipeConnectionComponent* const connection = Cast<UQPPipeConnectionComponent>(mConnectionComponents[isStart ? 0 : 1].Get());
	return connection ? TArray<UQPPipeConnectionComponent*>{connection} : TArray<UQPPipeConnectionComponent*>();
}

void AQPPipelineHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (const int32 end : {0, 1})
	{
		if (const AQPBuildablePassthrough* const hole = GetPassthrough(end))
		{
			AddSharersOfHole(hole, ignoredActors);
		}
	}
}

// Replacing another pipe

AActor* AQPPipelineHologram::GetUpgradedActor() const
{
	return mUpgradedPipeline;
}

bool AQPPipelineHologram::CanTakePlaceOf(const AActor* line) const
{
	return IsValid(line) && line->IsA<AQPBuildablePipeline>() && mBuildClass->IsChildOf(AQPBuildablePipeline::StaticClass()) &&
		   line->GetClass() != mBuildClass;
}

void AQPPipelineHologram::SetUpgradedLine(AActor* line)
{
	mUpgradedPipeline = CastChecked<AQPBuildablePipeline>(line, ECastCheckedType::NullAllowed);
}

void AQPPipelineHologram::TakeShapeOf(const AActor* line)
{
	const AQPBuildablePipeline* const pipe = CastChecked<AQPBuildablePipeline>(line);
	mSplineData = pipe->GetSplinePointData();
	// Needed for the clearance check, because a pipe may overlap the floors through which it goes.
	mSnappedPassthroughs[0] = pipe->GetSnappedPassthrough(0);
	mSnappedPassthroughs[1] = pipe->GetSnappedPassthrough(1);
	SetActorTransform(line->GetActorTransform());
	UpdateSplineComponent();
}

void AQPPipelineHologram::TakeConnectionsOf(const AActor* line)
{
	const TArray<UQPPipeConnectionComponentBase*> components = GetPipeEnds(line);
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = components[end]->GetConnection();
	}
}

// Placement checks

bool AQPPipelineHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mSnappedPassthroughs.Num() == 2;
}

/** Returns true if the pipe is above the floor when it leaves the hole at this end. */
static bool IsAboveHole(const TArray<FSplinePointData>& points, int32 end)
{
	return end == 0 ? points[0].LeaveTangent.Z > 0 : points.Last().ArriveTangent.Z < 0;
}

bool AQPPipelineHologram::TakeNewPartners()
{
	bool isFree = true;
	for (const int32 end : {0, 1})
	{
		TObjectPtr<UQPPipeConnectionComponentBase>& partner = mSnappedConnectionComponents[end];
		if (const AQPBuildablePassthrough* const hole = partner ? nullptr : GetPassthrough(end))
		{
			// Another player may have built a pipe to the other side of the hole in the meantime.
			partner = Cast<UQPPipeConnectionComponentBase>(
				IsAboveHole(mSplineData, end) ? hole->GetBottomSnappedConnection() : hole->GetTopSnappedConnection());
		}
		isFree &= SnapToNewLine(mConnectionComponents[end], partner);
	}
	return isFree;
}

void AQPPipelineHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (mUpgradedPipeline)
	{
		return;
	}
	CheckEnds(UQPCDPipeMustSnap::StaticClass());
	if (mSplineComponent->GetSplineLength() > mMaxSplineLength)
	{
		AddConstructDisqualifier(UQPCDPipeTooLong::StaticClass());
	}
	if (GetChordLength() <= GetMinChordLength())
	{
		AddConstructDisqualifier(UQPCDPipeTooShort::StaticClass());
	}
	else if (mBuildStep != ESplineHologramBuildStep::SHBS_FindStart && ValidateCurvatureAndReturnFaultyPosition() > 0)
	{
		AddConstructDisqualifier(UQPCDPipeInvalidShape::StaticClass());
	}
	if (!ValidateFluidRequirements())
	{
		AddConstructDisqualifier(UQPCDPipeFluidTypeMismatch::StaticClass());
	}
}

bool AQPPipelineHologram::IsEndLost(int32 end) const
{
	const AQPBuildablePassthrough* const hole = GetPassthrough(end);
	const UQPConnectionComponent* const inHole = !hole                           ? nullptr
												 : IsAboveHole(mSplineData, end) ? hole->GetTopSnappedConnection()
																				 : hole->GetBottomSnappedConnection();
	return inHole || IsPartnerLost(mSnappedConnectionComponents[end].Get());
}

float AQPPipelineHologram::ValidateCurvatureAndReturnFaultyPosition() const
{
	constexpr float Tolerance = 1.05f;
	const float length = mSplineComponent->GetSplineLength();
	const int32 numSteps = FMath::RoundToInt(2.f / mMinBendRadius * length);
	const float step = numSteps > 0 ? length / float(numSteps) : 0.f;
	const auto getDirection = [&](int32 index)
	{ return mSplineComponent->GetDirectionAtDistanceAlongSpline(float(index) * step, ESplineCoordinateSpace::Local); };
	FVector before = getDirection(0);
	for (int32 index = 0; index < numSteps; ++index)
	{
		const FVector after = getDirection(index + 1);
		const double angle = FMath::Acos(FMath::Clamp(before | after, -1., 1.));
		if (step < angle * (mMinBendRadius * Tolerance))
		{
			return (float(index) + 0.5f) * step;
		}
		before = after;
	}
	return -1.f;
}

bool AQPPipelineHologram::ValidateFluidRequirements() const
{
	TSubclassOf<UQPItemDescriptor> fluids[2];
	for (const int32 end : {0, 1})
	{
		const UQPPipeConnectionComponent* const connection = Cast<UQPPipeConnectionComponent>(GetSnappedConnection(end));
		if (connection && connection->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY)
		{
			fluids[end] = connection->GetFluidDescriptor();
		}
	}
	return !fluids[0] || !fluids[1] || fluids[0] == fluids[1];
}

// Construction

int32 AQPPipelineHologram::GetBaseCostMultiplier() const
{
	return AQPBuildable::GetCostMultiplierForLength(mSplineComponent->GetSplineLength(), 2 * mMeshLength);
}

static void JoinHole(AQPBuildablePassthrough* hole, UQPPipeConnectionComponentBase* connection, bool isAbove)
{
	if (isAbove)
	{
		hole->SetTopSnappedConnection(connection);
	}
	else
	{
		hole->SetBottomSnappedConnection(connection);
	}
}

void AQPPipelineHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	AQPBuildablePipeBase* const pipe = CastChecked<AQPBuildablePipeBase>(inBuildable);
	*pipe->GetMutableSplinePointData() = mSplineData;
	pipe->SetSnappedPassthroughs(GetPassthrough(0), GetPassthrough(1));
	if (mUpgradedPipeline)
	{
		CastChecked<AQPBuildablePipeline>(pipe)->AddIgnoredActorForIndicator(mUpgradedPipeline);
	}
	if (AQPBuildablePassthrough* const hole = GetPassthrough(0))
	{
		JoinHole(hole, pipe->GetConnection0(), IsAboveHole(mSplineData, 0));
	}
	if (AQPBuildablePassthrough* const hole = GetPassthrough(1))
	{
		JoinHole(hole, pipe->GetConnection1(), IsAboveHole(mSplineData, 1));
	}
}

void AQPPipelineHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	const TArray<UQPPipeConnectionComponentBase*> components = GetPipeEnds(inBuildable);
	for (const int32 end : {0, 1})
	{
		UQPPipeConnectionComponentBase* const partner = mSnappedConnectionComponents[end];
		if (partner && mUpgradedPipeline)
		{
			partner->TakePartner();
		}
		components[end]->SetPipeConnectionType(EPipeConnectionType::PCT_ANY);
		if (components[end]->CanConnectTo(partner))
		{
			components[end]->SetConnection(partner);
		}
	}
}

// Meshes

void AQPPipelineHologram::UpdateSplineComponent()
{
	Super::UpdateSplineComponent();
	UpdateConnectionComponentsFromSplineData();
	UpdateSplineMeshes(mMesh, mMeshLength, mMaxSplineLength);
	for (USplineMeshComponent* const mesh : mSplineMeshes)
	{
		mesh->SetMaterial(0, mMeshMaterial);
		// The up direction is perpendicular to the plane of the bend, so that the mesh does not twist.
		constexpr double Straight = 0.98;
		constexpr double Steep = 0.95;
		const FVector start = mesh->GetStartTangent().GetSafeNormal();
		const FVector end = mesh->GetEndTangent().GetSafeNormal();
		const FVector straightUp = FMath::Abs(start.Z) > Steep ? FVector::ForwardVector : FVector::UpVector;
		mesh->SetSplineUpDir(FMath::Abs(start | end) >= Straight ? straightUp : (start ^ end).GetSafeNormal());
	}
}

void AQPPipelineHologram::UpdateConnectionComponentsFromSplineData()
{
	constexpr double NoTangent = 0.2;
	if (mSplineData.Num() < 2 || !mConnectionComponents[0] || !mConnectionComponents[1])
	{
		return;
	}
	const FSplinePointData& start = mSplineData[0];
	const FSplinePointData& end = mSplineData.Last();
	const FVector facing = end.LeaveTangent.SizeSquared() > NoTangent ? end.LeaveTangent
																	  : mSplineComponent->GetDirectionAtSplinePoint(
																			mSplineData.Num() - 1, ESplineCoordinateSpace::Local);
	mConnectionComponents[0]->SetRelativeLocationAndRotation(start.Location, (-start.LeaveTangent).ToOrientationQuat());
	mConnectionComponents[1]->SetRelativeLocationAndRotation(end.Location, facing.ToOrientationQuat());
}

void AQPPipelineHologram::UpdateClearanceData()
{
	mClearanceData.Reset();
	AQPBuildablePipeBase::CreateClearanceData(
		mSplineComponent, mSplineData, GetActorTransform(), mClearanceData, mMaxSplineLength);
}
