#include "Holograms/Logistics/QPConveyorAttachmentHologram.h"

#include "Buildables/QPBuildablePoleBase.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"

const FName AQPConveyorAttachmentHologram::mInputConnection1 = TEXT("Input1");
const FName AQPConveyorAttachmentHologram::mOutputConnection1 = TEXT("Output1");

AQPConveyorAttachmentHologram::AQPConveyorAttachmentHologram()
{
	mUseBuildClearanceOverlapSnapp = false;
	mUseConveyorConnectionFrameMesh = false;
}

void AQPConveyorAttachmentHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPConveyorAttachmentHologram, mUpgradedConveyorAttachment);
	DOREPLIFETIME(AQPConveyorAttachmentHologram, mSnappedConveyor);
	DOREPLIFETIME(AQPConveyorAttachmentHologram, mSnappingConnectionIndex);
	DOREPLIFETIME(AQPConveyorAttachmentHologram, mSnappedConveyorOffset);
}

void AQPConveyorAttachmentHologram::BeginPlay()
{
	Super::BeginPlay();
	mAttachmentConnections = mCachedFactoryConnectionComponents;
	AddValidHitClass(AQPBuildableConveyorBelt::StaticClass());
	AddValidHitClass(AQPBuildableConveyorAttachment::StaticClass());
}

// Placement in each frame

UQPFactoryConnectionComponent* AQPConveyorAttachmentHologram::FindConveyorEnd(const FHitResult& hitResult) const
{
	constexpr float SnapRadius = 110.f;
	return UQPFactoryConnectionComponent::FindOverlappingConnections(GetWorld(), hitResult.Location + FVector(0, 0, 50),
		hitResult.GetActor(), SnapRadius, EFactoryConnectionConnector::FCC_CONVEYOR, EFactoryConnectionDirection::FCD_ANY,
		{AQPBuildableConveyorBase::StaticClass()});
}

bool AQPConveyorAttachmentHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AActor* const actor = hitResult.GetActor();
	return (actor && (actor->IsA<AQPBuildableConveyorBelt>() || actor->IsA<AQPBuildableConveyorAttachment>() ||
						 FindConveyorEnd(hitResult))) ||
		   Super::IsValidHitResult(hitResult);
}

void AQPConveyorAttachmentHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	if (!IsHologramLocked())
	{
		mUpgradedConveyorAttachment = nullptr;
		mSnappedConveyor = nullptr;
		mSnappedConveyorOffset = 0.f;
	}
}

bool AQPConveyorAttachmentHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (AQPBuildableConveyorBelt* const belt = Cast<AQPBuildableConveyorBelt>(hitResult.GetActor()))
	{
		return SnapToBelt(belt, hitResult);
	}
	if (AQPBuildableConveyorAttachment* const other = Cast<AQPBuildableConveyorAttachment>(hitResult.GetActor()))
	{
		StackOn(other, hitResult);
		return true;
	}
	return false;
}

bool AQPConveyorAttachmentHologram::SnapToBelt(AQPBuildableConveyorBelt* belt, const FHitResult& hitResult)
{
	constexpr float EndMargin = 25.f;
	mSnappedBuilding = belt;
	mSnappedConnection = nullptr;
	float offset = belt->FindOffsetClosestToLocation(hitResult.Location);
	if ((offset < EndMargin && !belt->GetConnection0()->IsConnected()) ||
		(offset > belt->GetLength() - EndMargin && !belt->GetConnection1()->IsConnected()))
	{
		return false;
	}
	// Set before the search for guidelines. Otherwise, the preview would line up with the poles of the belt.
	mSnappedConveyor = belt;
	if (mSnapToGuideLines && !mIsSnappedToClearanceBox)
	{
		FVector location;
		FVector direction;
		belt->GetLocationAndDirectionAtOffset(offset, location, direction);
		mGuidelineSnapResult = SnapLocationToGuidelines(location);
		offset =
			mGuidelineSnapResult.mDidSnap ? belt->FindOffsetClosestToLocation(mGuidelineSnapResult.mSnappedLocation) : offset;
	}
	mSnappedConveyorOffset = offset;
	PlaceOnBelt();
	return true;
}

void AQPConveyorAttachmentHologram::StackOn(AQPBuildableConveyorAttachment* other, const FHitResult& hitResult)
{
	constexpr double StackHeight = 200;
	mSnappedConnection = nullptr;
	mSnappedBuilding = other;
	const FVector up = other->GetActorUpVector();
	const double side = FMath::Sign((hitResult.Location - other->GetActorLocation()) | up);
	const float yaw = ApplyScrollRotationTo(float(other->GetActorRotation().Yaw), true);
	SetActorLocationAndRotation(other->GetActorLocation() + up * (StackHeight * side),
		FRotationMatrix::MakeFromZX(up, FRotator(0, yaw, 0).Vector()).ToQuat());
}

void AQPConveyorAttachmentHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	mSnappedConnection = nullptr;
	mSnappingConnectionIndex = INDEX_NONE;
	if (!SnapToConveyorEnd(hitResult))
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
}

/** Values other than input and output stay unchanged. */
static EFactoryConnectionDirection GetOpposite(EFactoryConnectionDirection direction)
{
	return direction == EFactoryConnectionDirection::FCD_INPUT    ? EFactoryConnectionDirection::FCD_OUTPUT
		   : direction == EFactoryConnectionDirection::FCD_OUTPUT ? EFactoryConnectionDirection::FCD_INPUT
																  : direction;
}

/** Returns the index of the compatible connection that faces `partner` most directly, or -1. */
template <typename Connections>
static int32 FindFacingConnection(const Connections& connections, const UQPFactoryConnectionComponent* partner)
{
	const EFactoryConnectionDirection wanted = GetOpposite(partner->GetDirection());
	int32 best = INDEX_NONE;
	double smallest = 2;
	for (int32 index = 0; index < connections.Num(); ++index)
	{
		const EFactoryConnectionDirection direction = connections[index]->GetDirection();
		const double alignment = connections[index]->GetConnectorNormal() | partner->GetConnectorNormal();
		const bool fits = wanted != EFactoryConnectionDirection::FCD_INPUT && wanted != EFactoryConnectionDirection::FCD_OUTPUT;
		if ((fits || direction == EFactoryConnectionDirection::FCD_ANY || direction == wanted) && alignment < smallest)
		{
			best = index;
			smallest = alignment;
		}
	}
	return best;
}

bool AQPConveyorAttachmentHologram::SnapToConveyorEnd(const FHitResult& hitResult)
{
	UQPFactoryConnectionComponent* const end = FindConveyorEnd(hitResult);
	const AActor* const owner = end ? end->GetOwner() : nullptr;
	if (!owner || owner->IsA<AQPBuildableConveyorAttachment>() || owner->IsA<AQPBuildablePoleBase>())
	{
		return false;
	}
	// Sets the rotation before the search, because the rotation decides which connection of the attachment faces the conveyor.
	SetActorLocationAndRotation(hitResult.Location, FRotator(0, ApplyScrollRotationTo(0), 0));
	const int32 index = FindFacingConnection(mAttachmentConnections, end);
	if (index == INDEX_NONE)
	{
		return false;
	}
	if (!owner->IsA<AQPBuildableConveyorBase>())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	mSnappingConnectionIndex = int8(index);
	mSnappedConnection = end;
	SnapToConnection(end, mAttachmentConnections[index], hitResult.Location + hitResult.ImpactNormal);
	return true;
}

void AQPConveyorAttachmentHologram::SnapToConnection(
	const UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* own, const FVector& aim)
{
	const FVector location = connection->GetConnectorLocation();
	FVector direction = -connection->GetConnectorNormal();
	if (connection->GetDirection() == EFactoryConnectionDirection::FCD_SNAP_ONLY && ((aim - location) | direction) > 0)
	{
		direction = -direction;
	}
	mSnappedBuilding = Cast<AQPBuildable>(connection->GetOwner());
	const FTransform joint(FRotationMatrix::MakeFromXZ(direction, connection->GetUpVector()).ToQuat(), location);
	SetActorTransform(own->GetRelativeTransform().Inverse() * joint);
}

int32 AQPConveyorAttachmentHologram::GetRotationStep() const
{
	return mSnappedBuilding || mSnappedConnection ? 90 : Super::GetRotationStep();
}

bool AQPConveyorAttachmentHologram::CanNudgeHologram() const
{
	return !IsValid(mSnappedConnection.Get()) && !IsValid(mSnappedConveyor.Get()) && Super::CanNudgeHologram();
}

bool AQPConveyorAttachmentHologram::ShouldActorBeConsideredForGuidelines(const AActor* actor) const
{
	return Super::ShouldActorBeConsideredForGuidelines(actor) && !(mSnappedConveyor && actor->IsA<AQPBuildablePoleBase>());
}

// Replacing another attachment

AActor* AQPConveyorAttachmentHologram::GetUpgradedActor() const
{
	return mUpgradedConveyorAttachment;
}

bool AQPConveyorAttachmentHologram::CanTakePlaceOf(const AActor* attachment) const
{
	if (!IsValid(attachment) || !attachment->IsA<AQPBuildableConveyorAttachment>() || attachment->GetClass() == mBuildClass)
	{
		return false;
	}
	TArray<UQPFactoryConnectionComponent*> connections;
	attachment->GetComponents(connections);
	return connections.Num() == mAttachmentConnections.Num();
}

bool AQPConveyorAttachmentHologram::TryUpgrade(const FHitResult& hitResult)
{
	AActor* const old = hitResult.GetActor();
	if (!mSnapToGuideLines || !CanTakePlaceOf(old))
	{
		return false;
	}
	mUpgradedConveyorAttachment = CastChecked<AQPBuildableConveyorAttachment>(old);
	mSnappedConnection = nullptr;
	SetActorTransform(old->GetActorTransform());
	return true;
}

bool AQPConveyorAttachmentHologram::HasConnectionsOf(const AActor* attachment) const
{
	constexpr double SamePlace = 100;
	TArray<UQPFactoryConnectionComponent*> connections;
	attachment->GetComponents(connections);
	const auto isMissing = [&connections](const UQPFactoryConnectionComponent* own)
	{
		return !connections.ContainsByPredicate(
			[own](const UQPFactoryConnectionComponent* other)
			{
				return FVector::Dist(own->GetRelativeLocation(), other->GetRelativeLocation()) <= SamePlace &&
					   (!other->IsConnected() || other->GetDirection() == own->GetDirection());
			});
	};
	return !mAttachmentConnections.ContainsByPredicate(isMissing);
}

void AQPConveyorAttachmentHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	// Derives the transform from the replaced attachment or from the belt, because the transform in the message is not trusted.
	mUpgradedConveyorAttachment = CanTakePlaceOf(mUpgradedConveyorAttachment) ? mUpgradedConveyorAttachment : nullptr;
	if (mUpgradedConveyorAttachment)
	{
		// An altered client could also send a belt. The server would split it, wherever it is.
		mSnappedConveyor = nullptr;
		mSnappedConnection = nullptr;
		SetActorTransform(mUpgradedConveyorAttachment->GetActorTransform());
	}
	else if (IsValid(mSnappedConveyor.Get()))
	{
		mSnappedConveyorOffset = FMath::Clamp(mSnappedConveyorOffset, 0.f, mSnappedConveyor->GetLength());
		PlaceOnBelt();
	}
}

void AQPConveyorAttachmentHologram::PlaceOnBelt()
{
	FVector location;
	FVector direction;
	mSnappedConveyor->GetLocationAndDirectionAtOffset(mSnappedConveyorOffset, location, direction);
	SetActorLocationAndRotation(location, FRotationMatrix::MakeFromX(direction).ToQuat());
}

// Placement checks

void AQPConveyorAttachmentHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	if (mSnappedConveyor)
	{
		ignoredActors.AddUnique(mSnappedConveyor);
	}
}

void AQPConveyorAttachmentHologram::CheckValidPlacement()
{
	// Straight belts always remain possible.
	constexpr float Straight = 0.1f;
	if (IsValid(mSnappedConveyor.Get()))
	{
		FVector location;
		FVector before;
		FVector after;
		mSnappedConveyor->GetLocationAndDirectionAtOffset(mSnappedConveyorOffset - mMaxValidTurnOffset, location, before);
		mSnappedConveyor->GetLocationAndDirectionAtOffset(mSnappedConveyorOffset + mMaxValidTurnOffset, location, after);
		const double turn = FMath::Acos(FMath::Clamp(before.GetSafeNormal() | after.GetSafeNormal(), -1., 1.));
		if (FMath::RadiansToDegrees(turn) >= FMath::Max(mMaxValidTurnAngle, Straight))
		{
			AddConstructDisqualifier(UQPCDConveyorAttachmentTooSharpTurn::StaticClass());
		}
	}
	// Another player may have dismantled or split the belt before the server received this request.
	const bool isBeltThere = IQPDismantleInterface::IsStillThere(mSnappedConveyor);
	const bool isBeltGone = !isBeltThere && (mSnappedConveyor || mSnappedConveyorOffset > 0);
	const bool isEndBad = mSnappedConnection && (!IsValid(mSnappedConnection.Get()) || mSnappedConnection->IsConnected() ||
													!mSnappedConnection->GetOwner()->IsA<AQPBuildableConveyorBase>());
	if (isBeltGone || isEndBad)
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	if (mUpgradedConveyorAttachment && !HasConnectionsOf(mUpgradedConveyorAttachment))
	{
		AddConstructDisqualifier(UQPCDInvalidUpgradeConnections::StaticClass());
	}
	Super::CheckValidPlacement();
}

void AQPConveyorAttachmentHologram::CheckValidFloor()
{
	// At the end of a belt or lift, the conveyor carries the attachment.
	const bool isCarried =
		mSnappedConnection && mAttachmentConnections.ContainsByPredicate([this](const UQPFactoryConnectionComponent* own)
								  { return IsPartnerAt(mSnappedConnection, own->GetComponentLocation()); });
	if (!isCarried)
	{
		Super::CheckValidFloor();
	}
}

// Construction

void AQPConveyorAttachmentHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	Super::ConfigureComponents(inBuildable);
	if (mSnappedConveyor)
	{
		JoinBelt(inBuildable);
	}
	else if (mSnappedConnection && !mSnappedConnection->IsConnected())
	{
		JoinConveyorEnd(inBuildable);
	}
}

void AQPConveyorAttachmentHologram::JoinConveyorEnd(const AQPBuildable* built) const
{
	constexpr double FaceToFace = -0.9;
	TArray<UQPFactoryConnectionComponent*> connections;
	built->GetComponents(connections);
	const int32 index = FindFacingConnection(connections, mSnappedConnection);
	if (index != INDEX_NONE && connections[index]->CanConnectTo(mSnappedConnection) &&
		IsPartnerAt(mSnappedConnection, connections[index]->GetComponentLocation()) &&
		(connections[index]->GetConnectorNormal() | mSnappedConnection->GetConnectorNormal()) < FaceToFace)
	{
		connections[index]->SetConnection(mSnappedConnection);
	}
}

void AQPConveyorAttachmentHologram::JoinBelt(const AQPBuildable* built) const
{
	// Minimum distance from the belt's ends at which the belt is split, in cm. Closer attachments go to the end.
	constexpr float ShortestPiece = 50.f;
	UQPFactoryConnectionComponent* upstream = nullptr;
	UQPFactoryConnectionComponent* downstream = nullptr;
	bool isParted = false;
	if (mSnappedConveyorOffset < ShortestPiece)
	{
		upstream = mSnappedConveyor->GetConnection0()->GetConnection();
		downstream = mSnappedConveyor->GetConnection0();
	}
	else if (mSnappedConveyorOffset > mSnappedConveyor->GetLength() - ShortestPiece)
	{
		upstream = mSnappedConveyor->GetConnection1();
		downstream = mSnappedConveyor->GetConnection1()->GetConnection();
	}
	else
	{
		isParted = true;
		const TArray<AQPBuildableConveyorBelt*> belts =
			AQPBuildableConveyorBelt::Split(mSnappedConveyor, mSnappedConveyorOffset, false);
		check(belts.Num() == 2);
		upstream = belts[0]->GetConnection1();
		downstream = belts[1]->GetConnection0();
	}
	built->ForEachComponent<UQPFactoryConnectionComponent>(false,
		[upstream, downstream](UQPFactoryConnectionComponent* connection)
		{
			const FName name = connection->GetFName();
			UQPFactoryConnectionComponent* const partner = name == mInputConnection1    ? upstream
														   : name == mOutputConnection1 ? downstream
																						: nullptr;
			if (partner)
			{
				partner->ClearConnection();
				connection->SetConnection(partner);
			}
		});
	if (AQPBuildableSubsystem* const buildings = isParted ? nullptr : AQPBuildableSubsystem::Get(GetWorld()))
	{
		// The attachment now separates the belt from the next conveyor, so the two no longer belong to the same conveyor line.
		buildings->GetConveyorLines().SplitConveyorGroupFromAttachment(mSnappedConveyor);
	}
}
