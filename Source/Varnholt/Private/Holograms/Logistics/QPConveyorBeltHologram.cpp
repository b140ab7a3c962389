#include "Holograms/Logistics/QPConveyorBeltHologram.h"

#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/Logistics/QPConveyorPoleHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPConveyorBeltHologram::AQPConveyorBeltHologram()
{
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
}

void AQPConveyorBeltHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPConveyorBeltHologram, mConnectionArrowComponentDirection);
	DOREPLIFETIME(AQPConveyorBeltHologram, mChildPoleHologram);
	DOREPLIFETIME(AQPConveyorBeltHologram, mChildWallPoleHologram);
	DOREPLIFETIME(AQPConveyorBeltHologram, mChildCeilingPoleHologram);
	DOREPLIFETIME(AQPConveyorBeltHologram, mSnappedConnectionComponents);
	DOREPLIFETIME(AQPConveyorBeltHologram, mUpgradedConveyorBelt);
}

/** Returns the two connections of a belt, first the start and then the end. */
static TArray<UQPFactoryConnectionComponent*> GetBeltConnections(const AActor* belt)
{
	TArray<UQPFactoryConnectionComponent*> components;
	if (belt)
	{
		belt->GetComponents(components);
	}
	check(components.Num() == 2);
	return components;
}

void AQPConveyorBeltHologram::BeginPlay()
{
	if (const AQPBuildableConveyorBelt* const belt = GetDefaultBuildable<AQPBuildableConveyorBelt>())
	{
		mMesh = belt->GetSplineMesh();
		mBeltMeshLength = belt->GetMeshLength();
	}
	Super::BeginPlay();
	const TArray<UQPFactoryConnectionComponent*> components = GetBeltConnections(this);
	mConnectionComponents[0] = components[0];
	mConnectionComponents[1] = components[1];
	OnRep_SplineData();
	OnRep_PlacementMaterialState();
	OnRep_ConnectionArrowComponentDirection();
}

// Supports that hold the ends of the belt

void AQPConveyorBeltHologram::SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator)
{
	const auto spawnAttachment = [&](const TCHAR* name, int32 end, const TSubclassOf<UQPRecipe>& recipe,
									 TObjectPtr<AQPWallAttachmentHologram>& out_hologram,
									 TObjectPtr<UQPFactoryConnectionComponent>& out_connection)
	{
		if (AQPBuildableHologram* const support = SpawnSupport(name, end, recipe, hologramOwner, spawnLocation))
		{
			out_hologram = CastChecked<AQPWallAttachmentHologram>(support);
			out_connection = support->FindComponentByClass<UQPFactoryConnectionComponent>();
		}
	};
	constexpr float UsualPoleHeight = 100.f;
	for (const int32 end : {0, 1})
	{
		if (AQPBuildableHologram* const support =
				SpawnSupport(TEXT("Pole"), end, mDefaultConveyorPoleRecipe, GetOwner(), GetActorLocation()))
		{
			mChildPoleHologram[end] = CastChecked<AQPConveyorPoleHologram>(support);
			mChildPoleHologram[end]->SetPoleHeight(UsualPoleHeight);
		}
		spawnAttachment(TEXT("WallPole"), end, mDefaultConveyorWallPoleRecipe, mChildWallPoleHologram[end],
			mChildWallPoleSnapConnection[end]);
		spawnAttachment(TEXT("CeilingPole"), end, mDefaultConveyorCeilingPoleRecipe, mChildCeilingPoleHologram[end],
			mChildCeilingPoleSnapConnection[end]);
	}
}

AQPSupportedSplineHologram::FSupports AQPConveyorBeltHologram::GetSupports(int32 end) const
{
	FSupports supports;
	for (AQPBuildableHologram* const support : std::initializer_list<AQPBuildableHologram*>{
			 mChildWallPoleHologram[end], mChildCeilingPoleHologram[end], mChildPoleHologram[end]})
	{
		if (IsValid(support))
		{
			supports.Add(support);
		}
	}
	return supports;
}

AQPSupportHologram* AQPConveyorBeltHologram::GetStandingSupport(int32 end) const
{
	return IsValid(mChildPoleHologram[end].Get()) ? mChildPoleHologram[end].Get() : nullptr;
}

UQPFactoryConnectionComponent* AQPConveyorBeltHologram::FindSupportConnection(int32 end) const
{
	const AQPBuildableHologram* const support = FindSupport(end);
	return !support                                 ? nullptr
		   : support == mChildPoleHologram[end]     ? mChildPoleHologram[end]->GetSnapConnection()
		   : support == mChildWallPoleHologram[end] ? mChildWallPoleSnapConnection[end].Get()
													: mChildCeilingPoleSnapConnection[end].Get();
}

void AQPConveyorBeltHologram::ResetEndSupport()
{
	constexpr float FirstHeight = 90.f;
	if (IsValid(mChildPoleHologram[1].Get()))
	{
		mChildPoleHologram[1]->ResetBuildSteps();
		mChildPoleHologram[1]->SetPoleHeight(FirstHeight);
	}
}

void AQPConveyorBeltHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeStraight)
	{
		out_buildmodes.AddUnique(mBuildModeStraight);
	}
}

// Ends of the belt

UQPConnectionComponent* AQPConveyorBeltHologram::GetSnappedConnection(int32 end) const
{
	return IsValid(mSnappedConnectionComponents[end].Get()) ? mSnappedConnectionComponents[end].Get() : nullptr;
}

USceneComponent* AQPConveyorBeltHologram::GetEndComponent(int32 end) const
{
	return mConnectionComponents[end];
}

bool AQPConveyorBeltHologram::TrySnapToConnection(const FHitResult& hitResult)
{
	constexpr float SnapRadius = 300.f;
	const int32 end = GetActiveEnd();
	UQPFactoryConnectionComponent* const found = UQPFactoryConnectionComponent::FindCompatibleOverlappingConnections(
		mConnectionComponents[end], hitResult.Location, hitResult.GetActor(), SnapRadius);
	const bool isStart = end == 0;
	if (!found || (!isStart && found == mSnappedConnectionComponents[0]) ||
		FMath::Abs(float(FMath::Asin(found->GetConnectorNormal().Z))) > FMath::DegreesToRadians(mMaxIncline))
	{
		return false;
	}
	if (Exchange(mSnappedConnectionComponents[end], TObjectPtr<UQPFactoryConnectionComponent>(found)) != found)
	{
		OnSnap();
	}
	if (isStart)
	{
		SetActorLocationAndRotation(found->GetConnectorLocation(), FRotator::ZeroRotator);
	}
	return true;
}

bool AQPConveyorBeltHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (!IsChoosingPlace())
	{
		if (AQPSupportHologram* const pole = GetStandingSupport(GetActiveEnd()); pole && pole->TrySnapToActor(hitResult))
		{
			pole->SetDisabled(false);
		}
		return Super::TrySnapToActor(hitResult);
	}
	if (!mSnapToGuideLines && TrySnapToConnection(hitResult))
	{
		return true;
	}
	return GetSupports(GetActiveEnd())
			   .ContainsByPredicate([&](AQPBuildableHologram* support) { return TrySnapSupport(support, hitResult); }) ||
		   Super::TrySnapToActor(hitResult);
}

void AQPConveyorBeltHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	AQPSupportHologram* const pole = GetStandingSupport(GetActiveEnd());
	if (pole && mBuildStep != ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding)
	{
		pole->AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	}
	else
	{
		Super::AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	}
}

void AQPConveyorBeltHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPConveyorBeltHologram* const other = Cast<AQPConveyorBeltHologram>(hologram);
	if (!other)
	{
		return;
	}
	mEndSupportScrolled = other->mEndSupportScrolled;
	mReverseWallPoleDirection = other->mReverseWallPoleDirection;
	mWayFromEndToAim = other->mWayFromEndToAim;
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = other->mSnappedConnectionComponents[end];
		mConnectionComponents[end]->SetDirection(other->mConnectionComponents[end]->GetDirection());
	}
	if (mBuildStep != ESplineHologramBuildStep::SHBS_FindStart)
	{
		mConnectionArrowComponentDirection = mConnectionComponents[1]->GetDirection();
		OnRep_ConnectionArrowComponentDirection();
	}
}

void AQPConveyorBeltHologram::OnStartPlaced()
{
	SetupSnappedConnectionDirections();
	mConnectionArrowComponentDirection = mConnectionComponents[1]->GetDirection();
	OnRep_ConnectionArrowComponentDirection();
}

void AQPConveyorBeltHologram::SetupSnappedConnectionDirections()
{
	const UQPFactoryConnectionComponent* const start = mSnappedConnectionComponents[0];
	if (!IsValid(start) || start->GetDirection() == EFactoryConnectionDirection::FCD_SNAP_ONLY)
	{
		mConnectionComponents[0]->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
		mConnectionComponents[1]->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
		return;
	}
	mConnectionComponents[0]->SetDirection(start->GetCompatibleSnapDirection());
	mConnectionComponents[1]->SetDirection(start->GetDirection());
	if (start->GetDirection() == EFactoryConnectionDirection::FCD_ANY)
	{
		UE_LOG(LogHologram, Warning,
			TEXT("Connecting a conveyor to a connection with direction 'ANY' is not supported, invalid configuration of "
				 "building?"));
	}
}

void AQPConveyorBeltHologram::OnRep_ConnectionArrowComponentDirection()
{
	if (mConnectionArrowComponent)
	{
		mConnectionArrowComponent->DestroyComponent();
	}
	mConnectionArrowComponent =
		CreateFactoryConnectionArrow(mConnectionComponents[1], mConnectionArrowComponentDirection, FVector(0, 0, 70));
}

EFactoryConnectionDirection AQPConveyorBeltHologram::GetActiveConnectionDirection() const
{
	return mBuildStep != ESplineHologramBuildStep::SHBS_FindStart && GetSnappedConnection(0)
			   ? mSnappedConnectionComponents[0]->GetDirection()
			   : EFactoryConnectionDirection::FCD_ANY;
}

TArray<AQPBuildable*> AQPConveyorBeltHologram::GetAnyConnectedBuildables() const
{
	TArray<AQPBuildable*> buildables;
	for (const int32 end : {0, 1})
	{
		const UQPConnectionComponent* const connection = GetSnappedConnection(end);
		AQPBuildable* const buildable = connection ? Cast<AQPBuildable>(connection->GetOwner()) : nullptr;
		if (buildable && mBuildStep != ESplineHologramBuildStep::SHBS_FindStart)
		{
			buildables.Add(buildable);
		}
	}
	return buildables;
}

TArray<UQPFactoryConnectionComponent*> AQPConveyorBeltHologram::GetRelevantFactoryConnectionsForGuidelines() const
{
	const bool isStart =
		mBuildStep == ESplineHologramBuildStep::SHBS_FindStart || mBuildStep == ESplineHologramBuildStep::SHBS_AdjustPole;
	return {mConnectionComponents[isStart ? 0 : 1]};
}

// Replacing another belt

AActor* AQPConveyorBeltHologram::GetUpgradedActor() const
{
	return mUpgradedConveyorBelt;
}

bool AQPConveyorBeltHologram::CanTakePlaceOf(const AActor* line) const
{
	return IsValid(line) && line->IsA<AQPBuildableConveyorBelt>() && line->GetClass() != mBuildClass;
}

void AQPConveyorBeltHologram::SetUpgradedLine(AActor* line)
{
	mUpgradedConveyorBelt = CastChecked<AQPBuildableConveyorBelt>(line, ECastCheckedType::NullAllowed);
}

void AQPConveyorBeltHologram::TakeShapeOf(const AActor* line)
{
	mSplineData = CastChecked<AQPBuildableConveyorBelt>(line)->GetSplinePointData();
	SetActorTransform(line->GetActorTransform());
	UpdateSplineComponent();
}

void AQPConveyorBeltHologram::TakeConnectionsOf(const AActor* line)
{
	const TArray<UQPFactoryConnectionComponent*> components = GetBeltConnections(line);
	for (const int32 end : {0, 1})
	{
		mSnappedConnectionComponents[end] = components[end]->GetConnection();
		mConnectionComponents[end]->SetDirection(components[end]->GetDirection());
	}
}

void AQPConveyorBeltHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	if (!mUpgradedConveyorBelt)
	{
		// Derives the directions from the connected buildings, because the directions in the message are not trusted.
		SetupSnappedConnectionDirections();
	}
}

// Placement checks

bool AQPConveyorBeltHologram::TakeNewPartners()
{
	bool isFree = true;
	for (const int32 end : {0, 1})
	{
		isFree &= SnapToNewLine(mConnectionComponents[end], mSnappedConnectionComponents[end]);
	}
	return isFree;
}

void AQPConveyorBeltHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (mUpgradedConveyorBelt)
	{
		return;
	}
	CheckEnds(UQPCDBeltMustSnap::StaticClass());
	if (mSplineComponent->GetSplineLength() > mMaxSplineLength)
	{
		AddConstructDisqualifier(UQPCDConveyorTooLong::StaticClass());
	}
	if (!ValidateMinLength())
	{
		AddConstructDisqualifier(UQPCDConveyorTooShort::StaticClass());
	}
	if (!ValidateIncline())
	{
		AddConstructDisqualifier(UQPCDConveyorTooSteep::StaticClass());
	}
}

bool AQPConveyorBeltHologram::IsEndLost(int32 end) const
{
	return IsPartnerLost(mSnappedConnectionComponents[end].Get());
}

bool AQPConveyorBeltHologram::ValidateMinLength() const
{
	return GetChordLength() > GetMinChordLength();
}

float AQPConveyorBeltHologram::GetMinChordLength() const
{
	constexpr float LeastMeshes = 0.5001f;
	return mBeltMeshLength * LeastMeshes;
}

bool AQPConveyorBeltHologram::ValidateIncline() const
{
	check(mSplineData.Num() >= 2);
	const float steepest = FMath::DegreesToRadians(mMaxIncline);
	for (int32 index = 1; index < mSplineData.Num(); ++index)
	{
		const FVector way = (mSplineData[index].Location - mSplineData[index - 1].Location).GetSafeNormal();
		if (FMath::Abs(float(FMath::Asin(way.Z))) > steepest)
		{
			return false;
		}
	}
	return true;
}

// Construction

int32 AQPConveyorBeltHologram::GetBaseCostMultiplier() const
{
	return AQPBuildable::GetCostMultiplierForLength(mSplineComponent->GetSplineLength(), mBeltMeshLength);
}

void AQPConveyorBeltHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	if (mConnectionComponents[0]->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
	{
		mSplineComponent->ReverseSpline();
	}
	TArray<FSplinePointData>& points = *CastChecked<AQPBuildableConveyorBelt>(inBuildable)->GetMutableSplinePointData();
	for (int32 index = 0; index < mSplineComponent->GetNumberOfSplinePoints(); ++index)
	{
		points.Add(mSplineComponent->GetSplinePointData(index, ESplineCoordinateSpace::Local));
	}
}

void AQPConveyorBeltHologram::ConfigureComponents(AQPBuildable* inBuildable) const
{
	TArray<UQPFactoryConnectionComponent*> components = GetBeltConnections(Cast<AQPBuildableConveyorBelt>(inBuildable));
	if (mConnectionComponents[0]->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
	{
		Swap(components[0], components[1]);
	}
	for (const int32 end : {0, 1})
	{
		UQPFactoryConnectionComponent* const partner = mSnappedConnectionComponents[end];
		if (partner && mUpgradedConveyorBelt)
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
