#include "Holograms/Logistics/QPConveyorLiftHologram.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Engine/BlockingVolume.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePassthrough.h"

AQPConveyorLiftHologram::AQPConveyorLiftHologram()
{
	mUseBuildClearanceOverlapSnapp = false;
	mLiftClearance.Type = EClearanceType::CT_Soft;
	mSnappedPassthroughs.SetNum(2);
}

void AQPConveyorLiftHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPConveyorLiftHologram, mTopTransform);
	DOREPLIFETIME(AQPConveyorLiftHologram, mArrowDirection);
	DOREPLIFETIME(AQPConveyorLiftHologram, mSnappedPassthroughs);
	DOREPLIFETIME(AQPConveyorLiftHologram, mSnappedConnectionComponents);
	DOREPLIFETIME(AQPConveyorLiftHologram, mUpgradedConveyorLift);
}

/** Returns both connections. For a built lift, the input is first. For a preview, the end at its origin is first. */
static TArray<UQPFactoryConnectionComponent*> GetLiftConnections(const AActor* lift)
{
	TArray<UQPFactoryConnectionComponent*> components;
	lift->GetComponents(components);
	check(components.Num() == 2);
	return components;
}

void AQPConveyorLiftHologram::BeginPlay()
{
	constexpr float FewestPieces = 2.f;
	constexpr float MostPieces = 24.f;
	Super::BeginPlay();
	AddValidHitClass(AQPBuildable::StaticClass());
	if (const AQPBuildableConveyorLift* const lift = GetDefaultBuildable<AQPBuildableConveyorLift>())
	{
		mMeshHeight = lift->GetMeshHeight();
		mMinHeight = FewestPieces * mMeshHeight;
		mMaxHeight = MostPieces * mMeshHeight;
	}
	const TArray<UQPFactoryConnectionComponent*> components = GetLiftConnections(this);
	mConnectionComponents[0] = components[0];
	mConnectionComponents[1] = components[1];
	mTopTransform = FTransform(FVector(0, 0, mMinHeight));
	OnRep_TopTransform();
	UpdateConnectionDirections();
}

void AQPConveyorLiftHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeReverse)
	{
		out_buildmodes.AddUnique(mBuildModeReverse);
	}
}

AQPBuildablePassthrough* AQPConveyorLiftHologram::GetPassthrough(int32 end) const
{
	return mSnappedPassthroughs.IsValidIndex(end) && IsValid(mSnappedPassthroughs[end].Get()) ? mSnappedPassthroughs[end].Get()
																							  : nullptr;
}

float AQPConveyorLiftHologram::GetPassthroughThickness() const
{
	float thickness = 0.f;
	for (const int32 end : {0, 1})
	{
		thickness += GetPassthrough(end) ? GetPassthrough(end)->GetSnappedBuildingThickness() / 2 : 0;
	}
	return thickness;
}

UQPFactoryConnectionComponent* AQPConveyorLiftHologram::GetSnappedConnection(int32 end) const
{
	return IsValid(mSnappedConnectionComponents[end].Get()) ? mSnappedConnectionComponents[end].Get() : nullptr;
}

// Direction of the items

void AQPConveyorLiftHologram::UpdateConnectionDirections()
{
	const UQPFactoryConnectionComponent* const partner = GetSnappedConnection(0);
	EFactoryConnectionDirection foot = EFactoryConnectionDirection::FCD_INPUT;
	EFactoryConnectionDirection top = EFactoryConnectionDirection::FCD_OUTPUT;
	if (partner && partner->GetDirection() != EFactoryConnectionDirection::FCD_SNAP_ONLY)
	{
		foot = partner->GetCompatibleSnapDirection();
		top = partner->GetDirection();
	}
	else if (IsCurrentBuildMode(mBuildModeReverse))
	{
		Swap(foot, top);
	}
	mConnectionComponents[0]->SetDirection(foot);
	mConnectionComponents[1]->SetDirection(top);
	mIsReversed = foot == EFactoryConnectionDirection::FCD_OUTPUT;
	if (Exchange(mArrowDirection, top) != top || !mArrowComponent)
	{
		OnRep_ArrowDirection();
	}
}

void AQPConveyorLiftHologram::OnRep_ArrowDirection()
{
	if (mArrowComponent)
	{
		mArrowComponent->DestroyComponent();
	}
	mArrowComponent = CreateFactoryConnectionArrow(mConnectionComponents[1], mArrowDirection, FVector(200, 0, 70));
}

// First end of the lift

void AQPConveyorLiftHologram::SnapTo(UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* last)
{
	mSnappedConnectionComponents[mPlacementStep] = connection;
	if (connection != last)
	{
		OnSnap();
	}
}

void AQPConveyorLiftHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	const UQPFactoryConnectionComponent* const last = mSnappedConnectionComponents[mPlacementStep];
	mSnappedConnectionComponents[mPlacementStep] = nullptr;
	UpdateConnectionDirections();
	if (IsPlacingTop())
	{
		PlaceTop(hitResult, last);
	}
	else
	{
		mSnappedPassthroughDirection = FVector::ZeroVector;
		mTopTransform = FTransform(FVector(0, 0, mMinHeight));
		if (!PlaceFootAtConnection(hitResult, last))
		{
			Super::SetHologramLocationAndRotation(hitResult);
			if (mSnapToGuideLines && !mIsSnappedToClearanceBox)
			{
				SnapHologramToGuidelines();
			}
		}
	}
	mConnectionComponents[0]->ResetRelativeTransform();
	mSnappedPassthroughs[mPlacementStep] = nullptr;
	OnRep_TopTransform();
}

bool AQPConveyorLiftHologram::PlaceFootAtConnection(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last)
{
	constexpr float SnapRadius = 300.f;
	constexpr double NearlyUpright = 0.1;
	const FVector aim = hitResult.Location + FVector(0, 0, GetHologramHoverHeight());
	UQPFactoryConnectionComponent* nearest = nullptr;
	double best = TNumericLimits<double>::Max();
	for (const UQPFactoryConnectionComponent* const own : mConnectionComponents)
	{
		UQPFactoryConnectionComponent* const found =
			UQPFactoryConnectionComponent::FindCompatibleOverlappingConnections(own, aim, hitResult.GetActor(), SnapRadius);
		const double distance = found ? FVector::DistSquared(found->GetConnectorLocation(), hitResult.Location) : best;
		const bool isUpright = found && FMath::Abs(FMath::Abs(found->GetRelativeRotation().Vector().Z) - 1) <= NearlyUpright;
		if (distance < best && !isUpright)
		{
			nearest = found;
			best = distance;
		}
	}
	if (!nearest)
	{
		return false;
	}
	SnapTo(nearest, last);
	mSnappedBuilding = Cast<AQPBuildable>(nearest->GetOwner());
	FVector facing = nearest->GetConnectorNormal();
	if (nearest->GetDirection() == EFactoryConnectionDirection::FCD_SNAP_ONLY &&
		((hitResult.Location - nearest->GetComponentLocation()) | facing) < 0)
	{
		facing = -facing;
	}
	const float clearance = nearest->GetConnectorClearance() + mConnectionComponents[0]->GetConnectorClearance();
	SetActorLocationAndRotation(nearest->GetComponentLocation() + facing * clearance, (-facing).ToOrientationQuat());
	UpdateConnectionDirections();
	return true;
}

// Top of the lift

void AQPConveyorLiftHologram::UpdateTopTransform(const FHitResult& hitResult, const FRotator& rotation)
{
	float height = FMath::RoundToFloat(FHologramHelpers::CalcPoleHeight(hitResult, GetActorLocation()) / HeightStep) * HeightStep;
	float rest = 0.f;
	float lowest = mMinHeight;
	const float onlyWay = float(mSnappedPassthroughDirection.Z);
	if (const AQPBuildablePassthrough* const hole = GetPassthrough(0))
	{
		// `rest` makes the visible part of the lift a multiple of HeightStep, because the lift begins inside the floor.
		const float depth = hole->GetSnappedBuildingThickness() / 2 + HeightStep;
		rest = float(FMath::TruncToInt(depth) % FMath::TruncToInt(HeightStep));
		lowest = depth - rest + (onlyWay < 0 ? HeightStep : 0);
	}
	if (height == 0 || height * onlyWay < 0)
	{
		height = onlyWay;
	}
	height = height >= 0 ? FMath::Clamp(height, lowest, mMaxHeight) + rest : FMath::Clamp(height, -mMaxHeight, -lowest) - rest;
	if (IsPlacingTop() && height + HeightStep <= -lowest - rest && IsInGround(GetActorLocation() + FVector(0, 0, height)))
	{
		// Players who lead a lift down look at the ground, but a belt needs room at its end.
		height += HeightStep;
	}
	mTopTransform = FTransform(rotation, FVector(0, 0, height));
}

bool AQPConveyorLiftHologram::IsInGround(const FVector& lowerEnd) const
{
	if (IsBuried(lowerEnd, lowerEnd))
	{
		return true;
	}
	// Some maps have a volume as their ground, and long lifts could come out below it.
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByObjectType(
		hits, GetActorLocation(), lowerEnd, FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects));
	return hits.ContainsByPredicate(
		[](const FHitResult& hit) { return hit.GetActor() && hit.GetActor()->IsA<ABlockingVolume>(); });
}

void AQPConveyorLiftHologram::PlaceTop(const FHitResult& hitResult, const UQPFactoryConnectionComponent* last)
{
	constexpr float SnapRadius = 300.f;
	constexpr double Ahead = 50;
	UpdateTopTransform(hitResult, FRotator(0, ApplyScrollRotationTo(mFirstStepYaw), 0));
	mConnectionComponents[1]->SetRelativeTransform(mTopTransform);
	const FVector aim =
		GetActorTransform().TransformPosition(mTopTransform.GetTranslation() + mTopTransform.GetUnitAxis(EAxis::X) * Ahead);
	UQPFactoryConnectionComponent* const found =
		UQPFactoryConnectionComponent::FindCompatibleOverlappingConnections(mConnectionComponents[1], aim, nullptr, SnapRadius);
	if (CanConnectToConnection(mConnectionComponents[1], found))
	{
		const double height = found->GetComponentLocation().Z - GetActorLocation().Z;
		mTopTransform.SetTranslation(FVector(0, 0, FMath::Clamp(height, -mMaxHeight, mMaxHeight)));
		SnapTo(found, last);
	}
}

bool AQPConveyorLiftHologram::CanConnectToConnection(
	const UQPFactoryConnectionComponent* from, const UQPFactoryConnectionComponent* to) const
{
	constexpr double FaceToFace = -0.995;
	constexpr double GapTolerance = 25;
	constexpr double SideTolerance = 1;
	constexpr double HeightTolerance = 10;
	check(from);
	if (!to)
	{
		return false;
	}
	const FVector normal = from->GetConnectorNormal();
	const FVector way = to->GetConnectorLocation() - from->GetConnectorLocation();
	const double gap = FMath::Abs(way | normal) - from->GetConnectorClearance() - to->GetConnectorClearance();
	const double offGrid = FMath::Fmod(FMath::Abs(way.Z), double(HeightStep));
	return (normal | to->GetConnectorNormal()) <= FaceToFace && gap <= GapTolerance &&
		   FMath::Abs((normal ^ FVector::UpVector) | way) <= SideTolerance &&
		   (offGrid <= HeightTolerance || offGrid >= HeightStep - HeightTolerance) &&
		   FMath::Abs(GetActorLocation().Z - to->GetConnectorLocation().Z) <= mMaxHeight;
}

// Build steps

bool AQPConveyorLiftHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return IsPlacingTop() || Super::IsValidHitResult(hitResult);
}

bool AQPConveyorLiftHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	if (mUpgradedConveyorLift)
	{
		mPlacementStep = 1;
		TakeConnectionsOf(mUpgradedConveyorLift);
		return true;
	}
	if (IsPlacingTop())
	{
		return true;
	}
	const AQPBuildablePassthrough* const hole = GetPassthrough(0);
	mFirstStepYaw = hole ? float(FMath::Abs(GetActorRotation().Yaw - 360) + hole->GetActorRotation().Yaw) : 0.f;
	mPlacementStep = 1;
	return false;
}

int32 AQPConveyorLiftHologram::GetRotationStep() const
{
	return mIsSnappedToClearanceBox || mGuidelineSnapResult.mDidSnap || IsPlacingTop() || mSnappedBuilding ? 90 : 0;
}

bool AQPConveyorLiftHologram::CanNudgeHologram() const
{
	return !GetSnappedConnection(0) && !GetSnappedConnection(1) && !GetPassthrough(0) && !GetPassthrough(1);
}

void AQPConveyorLiftHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPConveyorLiftHologram* const other = Cast<AQPConveyorLiftHologram>(hologram);
	if (!other)
	{
		return;
	}
	mSnappedBuilding = other->mSnappedBuilding;
	mPlacementStep = other->mPlacementStep;
	SetIsChanged(other->IsChanged());
	mSnappedPassthroughDirection = other->mSnappedPassthroughDirection;
	mFirstStepYaw = other->mFirstStepYaw;
	mTopTransform = other->mTopTransform;
	mSnappedPassthroughs = other->mSnappedPassthroughs;
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = other->mSnappedConnectionComponents[end];
		mConnectionComponents[end]->SetDirection(other->mConnectionComponents[end]->GetDirection());
	}
	UpdateConnectionDirections();
}

// Replacing another lift

AActor* AQPConveyorLiftHologram::GetUpgradedActor() const
{
	return mUpgradedConveyorLift;
}

bool AQPConveyorLiftHologram::CanTakePlaceOf(const AActor* lift) const
{
	return IsValid(lift) && lift->IsA<AQPBuildableConveyorLift>() && lift->GetClass() != mBuildClass;
}

bool AQPConveyorLiftHologram::TryUpgrade(const FHitResult& hitResult)
{
	AActor* const lift = hitResult.GetActor();
	mUpgradedConveyorLift =
		!IsPlacingTop() && !FindHole(hitResult) && CanTakePlaceOf(lift) ? CastChecked<AQPBuildableConveyorLift>(lift) : nullptr;
	if (mUpgradedConveyorLift)
	{
		TakeShapeOf(mUpgradedConveyorLift);
	}
	return mUpgradedConveyorLift != nullptr;
}

void AQPConveyorLiftHologram::TakeShapeOf(const AQPBuildableConveyorLift* lift)
{
	mTopTransform = lift->GetTopTransform();
	mIsReversed = lift->GetIsReversed();
	mSnappedPassthroughs = lift->GetSnappedPassthroughs();
	mSnappedPassthroughs.SetNum(2);
	SetActorTransform(lift->GetActorTransform());
	OnRep_TopTransform();
}

void AQPConveyorLiftHologram::TakeConnectionsOf(const AQPBuildableConveyorLift* lift)
{
	TArray<UQPFactoryConnectionComponent*> components = GetLiftConnections(lift);
	if (lift->GetIsReversed())
	{
		Swap(components[0], components[1]);
	}
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = components[end]->GetConnection();
		mConnectionComponents[end]->SetDirection(components[end]->GetDirection());
	}
}

// Construction message from the client to the server

bool AQPConveyorLiftHologram::AreMessageMembersSound() const
{
	const FVector top = mTopTransform.GetTranslation();
	return Super::AreMessageMembersSound() && FMath::Abs(top.Z) <= 2 * mMaxHeight && top.Size2D() <= 1 &&
		   mTopTransform.GetRotation().IsNormalized() && mSnappedPassthroughs.Num() <= 2;
}

void AQPConveyorLiftHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	// Sets the last build step, because only finished previews are sent.
	mPlacementStep = 1;
	mSnappedPassthroughs.SetNum(2);
	if (CanTakePlaceOf(mUpgradedConveyorLift))
	{
		TakeShapeOf(mUpgradedConveyorLift);
		TakeConnectionsOf(mUpgradedConveyorLift);
	}
	else
	{
		// Drops connections that are too far away, because a client can send any connection in its message.
		mUpgradedConveyorLift = nullptr;
		// An altered client could send a scale, and a huge lift would be in everybody's way.
		mTopTransform.SetScale3D(FVector::OneVector);
		OnRep_TopTransform();
		for (const int32 end : {0, 1})
		{
			const UQPFactoryConnectionComponent* const own = mConnectionComponents[end];
			const UQPFactoryConnectionComponent* const partner = GetSnappedConnection(end);
			const double gap = partner ? own->GetConnectorClearance() + partner->GetConnectorClearance() : 0;
			if (partner && !IsPartnerAt(partner, own->GetComponentLocation(), gap + GetPassthroughThickness() + HeightStep))
			{
				mSnappedConnectionComponents[end] = nullptr;
			}
		}
		UpdateConnectionDirections();
	}
}

// Placement checks

bool AQPConveyorLiftHologram::IsInsideJoinedLift(int32 end) const
{
	const UQPFactoryConnectionComponent* const partner = GetSnappedConnection(end);
	const AQPBuildableConveyorLift* const lift = partner ? Cast<AQPBuildableConveyorLift>(partner->GetOwner()) : nullptr;
	if (!lift || FVector::Dist2D(lift->GetActorLocation(), GetActorLocation()) > HeightStep / 2)
	{
		return false;
	}
	const double foot = GetActorLocation().Z;
	const double otherFoot = lift->GetActorLocation().Z;
	const double top = foot + mTopTransform.GetTranslation().Z;
	const double otherTop = otherFoot + lift->GetTopTransform().GetTranslation().Z;
	return FMath::Min(FMath::Max(foot, top), FMath::Max(otherFoot, otherTop)) -
			   FMath::Max(FMath::Min(foot, top), FMath::Min(otherFoot, otherTop)) >
		   HeightStep;
}

bool AQPConveyorLiftHologram::IsAboveHole(const AQPBuildablePassthrough& hole) const
{
	return hole.GetActorLocation().Z <= GetActorLocation().Z + mTopTransform.GetTranslation().Z / 2;
}

void AQPConveyorLiftHologram::TakeNewPartners()
{
	for (const int32 end : {0, 1})
	{
		TObjectPtr<UQPFactoryConnectionComponent>& partner = mSnappedConnectionComponents[end];
		partner = GetSnappedConnection(end);
		if (const AQPBuildablePassthrough* const hole = partner ? nullptr : GetPassthrough(end))
		{
			partner = GetPartnerInHole(hole, IsAboveHole(*hole) ? FVector::UpVector : FVector::DownVector);
		}
		if (!SnapToNewLine(mConnectionComponents[end], partner))
		{
			AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		}
	}
	if (!IQPDismantleInterface::IsStillThere(mSnappedBuilding))
	{
		mSnappedBuilding = GetSnappedConnection(0) ? GetSnappedConnection(0)->GetOuterBuildable() : nullptr;
	}
	UpdateConnectionDirections();
}

void AQPConveyorLiftHologram::CheckValidPlacement()
{
	if (!mUpgradedConveyorLift)
	{
		TakeNewPartners();
	}
	Super::CheckValidPlacement();
	// If the lift leads down to a free end, no belt could be connected there in the ground.
	const bool hasFreeLowerEnd = mTopTransform.GetTranslation().Z < 0 && !GetSnappedConnection(1) && !GetPassthrough(1);
	if (IsPlacingTop() && !mUpgradedConveyorLift && hasFreeLowerEnd &&
		IsInGround(mConnectionComponents[1]->GetComponentLocation()))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	if (FMath::Abs(mTopTransform.GetTranslation().Z) <= GetPassthroughThickness() + 1)
	{
		AddConstructDisqualifier(UQPCDConveyorTooShort::StaticClass());
	}
	for (const int32 end : {0, 1})
	{
		const AQPBuildablePassthrough* const hole = GetPassthrough(end);
		const UQPConnectionComponent* const inHole = !hole                ? nullptr
													 : IsAboveHole(*hole) ? hole->GetTopSnappedConnection()
																		  : hole->GetBottomSnappedConnection();
		const UQPFactoryConnectionComponent* const partner = GetSnappedConnection(end);
		const bool isTaken = inHole || (partner && partner->IsConnected());
		const bool isOpposed = partner && partner->GetDirection() == mConnectionComponents[end]->GetDirection();
		if (IsPlacingTop() && !mUpgradedConveyorLift && (isTaken || isOpposed))
		{
			AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		}
		if (IsPlacingTop() && !mUpgradedConveyorLift && IsInsideJoinedLift(end))
		{
			AddConstructDisqualifier(UQPCDEncroachingClearance::StaticClass());
		}
	}
}

void AQPConveyorLiftHologram::CheckValidFloor()
{
	if (!mSnappedConnectionComponents[0])
	{
		Super::CheckValidFloor();
	}
}

void AQPConveyorLiftHologram::CheckBlueprintCommingling()
{
	Super::CheckBlueprintCommingling();
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints && IsPlacingTop() &&
		blueprints->IsLocationInsideABlueprintDesigner(mConnectionComponents[0]->GetComponentLocation()) !=
			blueprints->IsLocationInsideABlueprintDesigner(mConnectionComponents[1]->GetComponentLocation()))
	{
		AddConstructDisqualifier(UQPCDDesignerWorldCommingling::StaticClass());
	}
}

void AQPConveyorLiftHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (const int32 end : {0, 1})
	{
		if (GetPassthrough(end))
		{
			AddSharersOfHole(GetPassthrough(end), ignoredActors);
		}
		if (GetSnappedConnection(end))
		{
			ignoredActors.AddUnique(GetSnappedConnection(end)->GetOwner());
		}
	}
}

void AQPConveyorLiftHologram::GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const
{
	Super::GetClearanceData(out_ClearanceData);
	out_ClearanceData.Add(&mLiftClearance);
}

void AQPConveyorLiftHologram::UpdateClearance()
{
	mLiftClearance.ClearanceBox = AQPBuildableConveyorLift::FitClearance(
		float(mTopTransform.GetTranslation().Z), mMeshHeight, FVector2D(100, 100), FVector(-5), false, false, false);
}

// Meshes

void AQPConveyorLiftHologram::OnRep_TopTransform()
{
	const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(mBuildClass.GetDefaultObject());
	// A malicious server can send any length.
	const bool isPossible = AQPBuildable::IsPossibleLength(mTopTransform.GetTranslation().Size());
	if (!lift || mMeshHeight <= 0 || !mConnectionComponents[1] || !isPossible)
	{
		return;
	}
	mConnectionComponents[1]->SetRelativeTransform(mTopTransform);
	const int32 numPieces = mMeshComponents.Num();
	mSnappedPassthroughs.SetNum(2);
	lift->BuildStaticMeshes(RootComponent, mTopTransform, mIsReversed, mSnappedPassthroughs, mMeshComponents,
		[](USceneComponent* parent)
		{
			UStaticMeshComponent* const piece = NewObject<UStaticMeshComponent>(parent->GetOwner());
			piece->SetMobility(EComponentMobility::Movable);
			piece->SetupAttachment(parent);
			SetupPreviewMesh(piece);
			return piece;
		});
	UpdateClearance();
	if (mMeshComponents.Num() > numPieces)
	{
		OnRep_PlacementMaterialState();
		ApplyMeshPrimitiveData(mCustomizationData);
	}
}

// Construction

int32 AQPConveyorLiftHologram::GetBaseCostMultiplier() const
{
	return AQPBuildable::GetCostMultiplierForLength(float(FMath::Abs(mTopTransform.GetTranslation().Z)), mMeshHeight);
}

void AQPConveyorLiftHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	AQPBuildableConveyorLift* const lift = CastChecked<AQPBuildableConveyorLift>(inBuildable);
	lift->SetIsReversed(mConnectionComponents[0]->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT);
	lift->SetTopTransform(mTopTransform);
	lift->SetSnappedPassthroughs(GetPassthrough(0), GetPassthrough(1));
	for (const int32 end : {0, 1})
	{
		if (AQPBuildablePassthrough* const hole = GetPassthrough(end))
		{
			UQPFactoryConnectionComponent* const connection =
				mConnectionComponents[end]->GetDirection() == EFactoryConnectionDirection::FCD_INPUT ? lift->GetConnection0()
																									 : lift->GetConnection1();
			if (IsAboveHole(*hole))
			{
				hole->SetTopSnappedConnection(connection);
			}
			else
			{
				hole->SetBottomSnappedConnection(connection);
			}
		}
	}
}

void AQPConveyorLiftHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	TArray<UQPFactoryConnectionComponent*> components = GetLiftConnections(CastChecked<AQPBuildableConveyorLift>(inBuildable));
	if (mConnectionComponents[0]->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
	{
		Swap(components[0], components[1]);
	}
	for (const int32 end : {0, 1})
	{
		UQPFactoryConnectionComponent* const partner = GetSnappedConnection(end);
		if (partner && mUpgradedConveyorLift)
		{
			partner->ClearConnection();
		}
		components[end]->SetDirection(mConnectionComponents[end]->GetDirection());
		if (components[end]->CanConnectTo(partner))
		{
			components[end]->SetConnection(partner);
		}
	}
}
