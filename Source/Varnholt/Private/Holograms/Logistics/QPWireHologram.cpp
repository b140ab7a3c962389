#include "Holograms/Logistics/QPWireHologram.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/Logistics/QPPowerPoleHologram.h"
#include "Holograms/Logistics/QPPowerPoleWallHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Items/QPBuildDescriptor.h"
#include "Net/Replication.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

static const TCHAR* const PoleName = TEXT("Pole");
static const TCHAR* const WallPoleName = TEXT("WallPole");

AQPWireHologram::AQPWireHologram()
{
	mNeedsValidFloor = false;
	mUseBuildClearanceOverlapSnapp = false;
}

void AQPWireHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPWireHologram, mStartLocation);
	DOREPLIFETIME(AQPWireHologram, mPowerPole);
	DOREPLIFETIME(AQPWireHologram, mPowerPoleWall);
	DOREPLIFETIME(AQPWireHologram, mCurrentConnection);
	DOREPLIFETIME(AQPWireHologram, mConnections);
}

void AQPWireHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildable::StaticClass());
	if (const AQPBuildableWire* const wire = GetDefaultBuildable<AQPBuildableWire>())
	{
		mCircuitType = wire->GetCircuitType();
		mMaxLength = wire->GetMaxLength();
		mMaxPowerTowerLength = wire->GetMaxPowerTowerLength();
		mLengthPerCost = wire->GetLengthPerCost();
	}
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	const auto isAvailable = [recipes](const TSubclassOf<UQPRecipe>& recipe)
	{ return recipes && recipe && recipes->IsRecipeAvailable(recipe); };
	mCanPlaceAutomaticPole = isAvailable(mDefaultPowerPoleRecipe);
	mCanPlaceAutomaticWallPole = isAvailable(mDefaultPowerPoleWallRecipe);
}

void AQPWireHologram::Destroyed()
{
	StopLookAtBuilding();
	Super::Destroyed();
}

// The two ends of the wire

void AQPWireHologram::SetConnection(int32 index, UQPCircuitConnectionComponent* connection)
{
	if (index == 0 || index == 1)
	{
		mConnections[index] = connection;
	}
}

void AQPWireHologram::BecomeHalfOf(AQPBuildableWire* parted, int32 end, UQPCircuitConnectionComponent* atPole)
{
	mPartedWire = parted;
	mConnections[0] = parted->GetConnection(end);
	mConnections[1] = atPole;
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	if (parted->GetBuiltWithRecipe() && recipes && recipes->IsRecipeAvailable(parted->GetBuiltWithRecipe()))
	{
		SetRecipe(parted->GetBuiltWithRecipe());
		SetBuildClass(parted->GetClass());
	}
}

float AQPWireHologram::GetLength() const
{
	return IsValid(mConnections[0].Get()) && IsValid(mConnections[1].Get())
			   ? float(FVector::Dist(mConnections[0]->GetComponentLocation(), mConnections[1]->GetComponentLocation()))
			   : 0.f;
}

/** Returns PCT_Any for connections that are not power connections, because only power connections have a type. */
static EPowerConnectionType GetConnectionType(const UQPCircuitConnectionComponent* connection)
{
	const UQPPowerConnectionComponent* const power = Cast<UQPPowerConnectionComponent>(connection);
	return power ? power->GetPowerConnectionType() : EPowerConnectionType::PCT_Any;
}

bool AQPWireHologram::IsPowerTowerWire() const
{
	return GetConnectionType(mConnections[0]) == EPowerConnectionType::PCT_PowerTower ||
		   GetConnectionType(mConnections[1]) == EPowerConnectionType::PCT_PowerTower;
}

bool AQPWireHologram::CanTakeWire(const UQPCircuitConnectionComponent* connection, const UQPCircuitConnectionComponent* otherEnd,
	EPowerConnectionType type) const
{
	const bool isOfThatType = type == EPowerConnectionType::PCT_Any || GetConnectionType(connection) == type ||
							  !connection->IsA<UQPPowerConnectionComponent>();
	return isOfThatType && !connection->IsHidden() && connection != otherEnd && connection->GetCircuitType() == mCircuitType;
}

UQPCircuitConnectionComponent* AQPWireHologram::FindOverlappingCircuitConnectionComponent(
	const FVector& location, const AActor* actor, const UQPCircuitConnectionComponent* ignored, EPowerConnectionType type) const
{
	UQPCircuitConnectionComponent* nearest = nullptr;
	double best = TNumericLimits<float>::Max();
	if (!actor)
	{
		return nullptr;
	}
	actor->ForEachComponent<UQPCircuitConnectionComponent>(false,
		[&](UQPCircuitConnectionComponent* connection)
		{
			if (!CanTakeWire(connection, ignored, type))
			{
				return;
			}
			const double bias = connection->GetConnectionDistanceBias();
			const double score = FVector::DistSquared(location, connection->GetComponentLocation()) + bias * FMath::Abs(bias);
			if (score < best)
			{
				nearest = connection;
				best = score;
			}
		});
	return nearest;
}

bool AQPWireHologram::TakeConnection(UQPCircuitConnectionComponent* found)
{
	UQPCircuitConnectionComponent* const current = mConnections[mCurrentConnection];
	const bool isFull = found->GetNumFreeConnections() <= 0;
	if (found == current)
	{
		return !isFull;
	}
	TArray<UQPCircuitConnectionComponent*> partners;
	found->GetConnections(partners);
	const bool isJoined = IsPlacingSecondEnd() && mConnections[0] &&
						  (partners.Contains(mConnections[0]) || found->HasHiddenConnection(mConnections[0]));
	if (current)
	{
		StopLookAtBuilding();
	}
	mConnections[mCurrentConnection] = found;
	if (isFull || isJoined)
	{
		StartLookAtTooManyConnectionsBuilding(found);
	}
	else
	{
		OnSnap();
		StartLookAtBuilding(found);
	}
	return !isFull;
}

// Placement in each frame

float AQPWireHologram::GetBuildGunRangeOverride_Implementation() const
{
	const AQPBuildGun* const gun = GetBuildGun();
	return gun && IsPowerTowerWire() && mMaxPowerTowerLength > gun->GetDefaultBuildGunRange()
			   ? mMaxPowerTowerLength
			   : Super::GetBuildGunRangeOverride_Implementation();
}

bool AQPWireHologram::TryUpgrade(const FHitResult& hitResult)
{
	AQPBuildableWire* const wire = IsPlacingSecondEnd() ? nullptr : Cast<AQPBuildableWire>(hitResult.GetActor());
	AQPBuildableWire* const target = wire && wire->GetClass() != mBuildClass ? wire : nullptr;
	if (target != mUpgradeTarget)
	{
		mUpgradeTarget = target;
		for (const int32 end : {0, 1})
		{
			mConnections[end] = target ? target->GetConnection(end) : nullptr;
		}
		for (const FWireInstance& instance : mWireInstances)
		{
			if (IsValid(instance.WireMesh.Get()))
			{
				instance.WireMesh->SetVisibility(target != nullptr);
			}
		}
		OnAutomaticPoleDisableToggle(!target);
	}
	if (target)
	{
		// Moves the preview to the replaced wire, because later checks use the preview's location.
		SetActorTransform(target->GetActorTransform());
	}
	return target != nullptr;
}

/** Returns the horizontal rotation that faces away from the player. */
static FRotator GetViewRotation(const FHitResult& hitResult)
{
	return (hitResult.Location - hitResult.TraceStart).GetSafeNormal2D().ToOrientationRotator();
}

UQPCircuitConnectionComponent* AQPWireHologram::FindSocketInPlaceOf(const AQPPowerPoleWallHologram& pole) const
{
	constexpr float Reach = 10.f;
	const FVector place = pole.GetSnapConnection()->GetComponentLocation();
	for (const AQPBuildable* const building : FindBuildingsAround(GetWorld(), place, Reach))
	{
		UQPCircuitConnectionComponent* const found =
			FindOverlappingCircuitConnectionComponent(place, building, mConnections[0], GetConnectionType(mConnections[0]));
		if (found && FVector::Dist(found->GetComponentLocation(), place) < Reach)
		{
			return found;
		}
	}
	return nullptr;
}

bool AQPWireHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (!IsValid(mPowerPoleWall.Get()) || !mCanPlaceAutomaticWallPole)
	{
		return false;
	}
	const UQPCircuitConnectionComponent* const current = mConnections[mCurrentConnection];
	const bool isConnected = current && !(mActivePoleHologram && current == mActiveSnapConnection);
	const bool isOnWall = IsPlacingSecondEnd() && mPowerPoleWall->TrySnapToActor(hitResult);
	UQPCircuitConnectionComponent* const socket = isOnWall ? FindSocketInPlaceOf(*mPowerPoleWall) : nullptr;
	if (!IsPlacingSecondEnd() || isConnected || socket)
	{
		SetActiveAutomaticPoleHologram(nullptr);
	}
	if (socket)
	{
		TakeConnection(socket);
		SetActorLocationAndRotation(socket->GetComponentLocation(), GetViewRotation(hitResult));
		return true;
	}
	if (!isOnWall || isConnected)
	{
		return false;
	}
	SetActiveAutomaticPoleHologram(mPowerPoleWall);
	mConnections[1] = mPowerPoleWall->GetSnapConnection();
	SetActorLocationAndRotation(
		mPowerPoleWall->GetActorLocation() + FVector(0, 0, mConnections[1]->GetRelativeLocation().Z), GetViewRotation(hitResult));
	return true;
}

void AQPWireHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	UQPCircuitConnectionComponent* const first = IsPlacingSecondEnd() ? mConnections[0].Get() : nullptr;
	const EPowerConnectionType type = GetConnectionType(first);
	UQPCircuitConnectionComponent* found =
		FindOverlappingCircuitConnectionComponent(hitResult.Location, hitResult.GetActor(), first, type);
	// Refuses wires within one building. On a switch, such a wire would connect both sides even while it is off.
	const bool joinsItself = found && first && found->GetOwner() == first->GetOwner();
	found = joinsItself ? nullptr : found;
	FVector location = hitResult.Location;
	if (!found)
	{
		StopLookAtBuilding();
		mConnections[mCurrentConnection] = nullptr;
		mStartLocation = IsPlacingSecondEnd() ? mStartLocation : FVector::ZeroVector;
	}
	else if (TakeConnection(found))
	{
		location = found->GetComponentLocation();
	}

	const FRotator rotation = GetViewRotation(hitResult);
	const bool canStand = IsValid(mPowerPole.Get()) && mCanPlaceAutomaticPole;
	// Smallest Z component of the surface normal. Poles can stand on slopes, but not on walls.
	constexpr double UprightFace = 0.1;
	if (canStand && IsPlacingSecondEnd() && !found && !joinsItself && hitResult.ImpactNormal.Z >= UprightFace)
	{
		StandOnAutomaticPole(hitResult, rotation);
		return;
	}
	if (canStand)
	{
		SetActiveAutomaticPoleHologram(nullptr);
	}
	SetActorLocationAndRotation(location, rotation);
}

void AQPWireHologram::OnInvalidHitResult()
{
	Super::OnInvalidHitResult();
	TryUpgrade(FHitResult());
	if (mConnections[mCurrentConnection])
	{
		StopLookAtBuilding();
		mConnections[mCurrentConnection] = nullptr;
		mStartLocation = IsPlacingSecondEnd() ? mStartLocation : FVector::ZeroVector;
	}
}

bool AQPWireHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (isInputFromARelease)
	{
		return false;
	}
	SetIsChanged(true);
	if (mUpgradeTarget)
	{
		mConnections[0] = mUpgradeTarget->GetConnection(0);
		mConnections[1] = mUpgradeTarget->GetConnection(1);
		return mConnections[0] && mConnections[1];
	}
	if (IsPlacingSecondEnd())
	{
		return true;
	}
	if (mConnections[0])
	{
		const FTransform& place = mConnections[0]->GetComponentTransform();
		mStartLocation = place.GetLocation();
		TArray<FVector> strands = mConnections[0]->GetWireConnectionLocations();
		if (strands.IsEmpty())
		{
			strands.Add(FVector::ZeroVector);
		}
		mWireInstances.Reset();
		for (const FVector& strand : strands)
		{
			mWireInstances.Add(AQPBuildableWire::CreateWireInstance(
				place.TransformPosition(strand), FVector::ZeroVector, RootComponent->GetComponentTransform()));
		}
		// When a new pole splits a wire, the pole is the parent of both halves. They need no automatic poles.
		if (!GetParentHologram())
		{
			SpawnAutomaticPoles();
		}
	}
	++mCurrentConnection;
	return false;
}

void AQPWireHologram::ScrollRotate(int32 delta, int32 step)
{
	if (!IsPlacingSecondEnd())
	{
		Super::ScrollRotate(delta, step);
	}
	// Rotates the poles even while the second end is being placed.
	for (AQPHologram* const pole : std::initializer_list<AQPHologram*>{mPowerPole, mPowerPoleWall})
	{
		if (IsValid(pole))
		{
			pole->ScrollRotate(delta, step);
		}
	}
}

// Automatic poles

template <typename T>
void AQPWireHologram::SpawnAutomaticPole(
	TObjectPtr<T>& out_pole, const TCHAR* name, TSubclassOf<UQPRecipe> recipe, const AActor* turnedLike)
{
	if (IsValid(out_pole.Get()) || !recipe)
	{
		return;
	}
	const TSubclassOf<AQPHologram> preview =
		UQPBuildDescriptor::GetHologramClass(UQPRecipe::GetDescriptorForRecipe(recipe).Get());
	if (!preview || !preview->IsChildOf(T::StaticClass()))
	{
		return;
	}
	out_pole = Cast<T>(SpawnChildHologramFromRecipe(this, name, recipe, GetOwner(), GetActorLocation()));
	if (out_pole)
	{
		out_pole->SetScrollRotateValue(
			turnedLike ? FMath::RoundToInt(turnedLike->GetActorRotation().Yaw) : GetScrollRotateValue());
		out_pole->SetDisabled(true);
	}
}

void AQPWireHologram::SpawnAutomaticPoles()
{
	// The automatic pole is of the same kind as the pole at the start, if there is one.
	const AQPBuildablePowerPole* const start = Cast<AQPBuildablePowerPole>(mConnections[0]->GetOwner());
	const EPowerPoleType type = start ? start->GetPowerPoleType() : EPowerPoleType::PPT_POLE;
	const bool isOnWall = type == EPowerPoleType::PPT_WALL || type == EPowerPoleType::PPT_WALL_DOUBLE;
	const bool isBesideTower =
		type == EPowerPoleType::PPT_TOWER && GetConnectionType(mConnections[0]) != EPowerConnectionType::PCT_PowerTower;
	if (start && isOnWall)
	{
		SpawnAutomaticPole(mPowerPoleWall, WallPoleName, start->GetBuiltWithRecipe(), nullptr);
	}
	else if (start && !isBesideTower)
	{
		SpawnAutomaticPole(mPowerPole, PoleName, start->GetBuiltWithRecipe(), start);
	}
	SpawnAutomaticPole(mPowerPole, PoleName, mDefaultPowerPoleRecipe, start);
	SpawnAutomaticPole(mPowerPoleWall, WallPoleName, mDefaultPowerPoleWallRecipe, nullptr);
}

bool AQPWireHologram::MayAddChild(FName childName, const AQPHologram& child) const
{
	return !GetParentHologram() && ((childName == PoleName && child.IsA<AQPPowerPoleHologram>()) ||
									   (childName == WallPoleName && child.IsA<AQPPowerPoleWallHologram>()));
}

void AQPWireHologram::SetActiveAutomaticPoleHologram(AQPBuildableHologram* pole)
{
	if (pole == mActivePoleHologram)
	{
		return;
	}
	if (IsValid(mActivePoleHologram.Get()))
	{
		mActivePoleHologram->SetDisabled(true);
	}
	mActiveSnapConnection = !pole                ? nullptr
							: pole == mPowerPole ? mPowerPole->GetSnapConnection()
												 : mPowerPoleWall->GetSnapConnection();
	if (pole)
	{
		pole->SetDisabled(false);
	}
	if (!pole != !mActivePoleHologram)
	{
		OnAutomaticPoleDisableToggle(!pole);
	}
	mActivePoleHologram = pole;
}

void AQPWireHologram::StandOnAutomaticPole(const FHitResult& hitResult, const FRotator& rotation)
{
	SetActiveAutomaticPoleHologram(mPowerPole);
	UQPCircuitConnectionComponent* end = mPowerPole->GetSnapConnection();
	if (mConnections[0] && mConnections[0]->IsA<UQPPowerConnectionComponent>())
	{
		const EPowerConnectionType type = GetConnectionType(mConnections[0]);
		for (UQPPowerConnectionComponent* const connection : mPowerPole->GetCachedPowerConnectionComponents())
		{
			if (connection->GetPowerConnectionType() == type)
			{
				end = connection;
				break;
			}
		}
	}
	mConnections[1] = end;
	mPowerPole->SetSnapToGuideLines(mSnapToGuideLines);
	mPowerPole->SetUseAutomaticBuildClearanceOverlapSnapp(mUseAutomaticBuildClearanceOverlapSnapp);
	mPowerPole->SetHologramLocationAndRotation(hitResult);
	SetActorLocationAndRotation(mPowerPole->GetActorLocation() + FVector(0, 0, end->GetRelativeLocation().Z), rotation);
}

bool AQPWireHologram::ShouldActorBeConsideredForGuidelines(const AActor* actor) const
{
	return IsValid(mActivePoleHologram.Get()) && !mActivePoleHologram->IsDisabled() &&
		   mActivePoleHologram->ShouldActorBeConsideredForGuidelines(actor);
}

// Placement checks

void AQPWireHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	if (!mUpgradeTarget)
	{
		SnapToNewStart();
		CheckValidSnap();
	}
	CheckLength();
}

void AQPWireHologram::SnapToNewStart()
{
	constexpr float SamePlace = 10.f;
	const AActor* const old = mConnections[0] ? mConnections[0]->GetOwner() : nullptr;
	if (!IsPlacingSecondEnd() || !old || IQPDismantleInterface::IsStillThere(old))
	{
		return;
	}
	for (const AQPBuildable* const building : FindBuildingsAround(GetWorld(), old->GetActorLocation(), SamePlace))
	{
		UQPCircuitConnectionComponent* const found = FindOverlappingCircuitConnectionComponent(
			mConnections[0]->GetComponentLocation(), building, mConnections[1], GetConnectionType(mConnections[0]));
		if (found && building->GetActorLocation().Equals(old->GetActorLocation(), SamePlace))
		{
			mConnections[0] = found;
			mStartLocation = found->GetComponentLocation();
			return;
		}
	}
}

void AQPWireHologram::CheckLength()
{
	if (GetLength() > (IsPowerTowerWire() ? mMaxPowerTowerLength : mMaxLength))
	{
		AddConstructDisqualifier(UQPCDWireTooLong::StaticClass());
	}
}

bool AQPWireHologram::DoEndsMatch() const
{
	const UQPCircuitConnectionComponent* const first = mConnections[0];
	const UQPCircuitConnectionComponent* const second = mConnections[1];
	if (const AQPHologram* const pole = Cast<AQPHologram>(second->GetOwner()))
	{
		// A new pole always matches, because its connection is chosen after the pole was built. Altered clients may send other previews, for
		// example those of other players.
		return !pole->IsDisabled() && (pole == GetParentHologram() || pole->GetParentHologram() == this) &&
			   !first->GetOwner()->IsA<AQPHologram>();
	}
	return CanTakeWire(first, second, EPowerConnectionType::PCT_Any) && CanTakeWire(second, first, GetConnectionType(first));
}

void AQPWireHologram::CheckValidSnap()
{
	const auto isMissing = [this](int32 end)
	{ return !IsValid(mConnections[end].Get()) || !IQPDismantleInterface::IsStillThere(mConnections[end]->GetOwner()); };
	const auto isFull = [&](int32 end) { return !isMissing(end) && mConnections[end]->GetNumFreeConnections() <= 0; };
	if (isMissing(0) || (IsPlacingSecondEnd() && (isMissing(1) || !DoEndsMatch())))
	{
		AddConstructDisqualifier(UQPCDWireSnap::StaticClass());
	}
	// Skips the halves of a split wire, which have a parent. Removing the old wire frees their connections.
	if (!GetParentHologram() && (isFull(0) || isFull(1)))
	{
		AddConstructDisqualifier(UQPCDWireTooManyConnections::StaticClass());
	}
	if (!isMissing(0) && !isMissing(1))
	{
		TArray<UQPCircuitConnectionComponent*> partners;
		mConnections[0]->GetConnections(partners);
		if (partners.Contains(mConnections[1]) || mConnections[0]->HasHiddenConnection(mConnections[1]))
		{
			AddConstructDisqualifier(UQPCDWireConnectionAlreadyExists::StaticClass());
		}
	}
}

void AQPWireHologram::CheckBlueprintCommingling()
{
	Super::CheckBlueprintCommingling();
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints || !IsValid(mConnections[0].Get()) || !IsValid(mConnections[1].Get()))
	{
		return;
	}
	const auto isInDesigner = [blueprints](const UQPCircuitConnectionComponent* connection)
	{
		const AQPBuildable* const owner = Cast<AQPBuildable>(connection->GetOwner());
		return blueprints->IsLocationInsideABlueprintDesigner(connection->GetComponentLocation()) ||
			   (owner && owner->GetBlueprintDesigner());
	};
	const bool isWallPoleInDesigner =
		IsValid(mPowerPoleWall.Get()) && mActivePoleHologram == mPowerPoleWall && mPowerPoleWall->GetBlueprintDesigner();
	if (isInDesigner(mConnections[0]) != (isWallPoleInDesigner || isInDesigner(mConnections[1])))
	{
		AddConstructDisqualifier(UQPCDDesignerWorldCommingling::StaticClass());
	}
}

// Construction

int32 AQPWireHologram::GetBaseCostMultiplier() const
{
	return AQPBuildable::GetCostMultiplierForLength(GetLength(), mLengthPerCost);
}

void AQPWireHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	// The client sends the preview when both ends are placed, so the second end is the current one.
	mCurrentConnection = 1;
	if (IsValid(mUpgradeTarget.Get()) && mUpgradeTarget->GetClass() != mBuildClass)
	{
		mConnections[0] = mUpgradeTarget->GetConnection(0);
		mConnections[1] = mUpgradeTarget->GetConnection(1);
	}
	else
	{
		mUpgradeTarget = nullptr;
	}
}

void AQPWireHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	if (IsValid(mPartedWire.Get()))
	{
		inBuildable->TakePlaceOf(*mPartedWire, mRecipe);
	}
	// If the second end belongs to the preview of a pole, Construct connects the wire after the pole was built.
	const bool isPoleBuilt = IsValid(mConnections[1].Get()) && !mConnections[1]->GetOwner()->IsA<AQPHologram>();
	if (isPoleBuilt)
	{
		CastChecked<AQPBuildableWire>(inBuildable)->Connect(mConnections[0], mConnections[1]);
	}
}

AActor* AQPWireHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	const int32 numOthers = out_children.Num();
	AQPBuildableWire* const wire = CastChecked<AQPBuildableWire>(Super::Construct(out_children, constructionID));
	for (int32 index = numOthers; index < out_children.Num(); ++index)
	{
		const AQPBuildablePowerPole* const pole = Cast<AQPBuildablePowerPole>(out_children[index]);
		// Altered clients may send several poles.
		if (pole && !wire->GetConnection(1))
		{
			const EPowerConnectionType type = GetConnectionType(mConnections[0]);
			const TArray<UQPPowerConnectionComponent*> connections = pole->GetPowerConnections();
			UQPPowerConnectionComponent* const* const ofSameType = connections.FindByPredicate(
				[type](const UQPPowerConnectionComponent* connection) { return connection->GetPowerConnectionType() == type; });
			mConnections[1] = ofSameType ? *ofSameType : connections[0];
			wire->Connect(mConnections[0], mConnections[1]);
		}
	}
	for (const TObjectPtr<UQPCircuitConnectionComponent>& connection : mConnections)
	{
		if (AQPBuildablePowerPole* const pole = connection ? Cast<AQPBuildablePowerPole>(connection->GetOwner()) : nullptr)
		{
			pole->MarkConnectionsDirty();
		}
	}
	return wire;
}

// Feedback for the player who places the wire

AQPCharacterPlayer* AQPWireHologram::GetLocalBuilder() const
{
	AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(GetConstructionInstigator());
	const APlayerController* const player = GetWorld()->GetFirstPlayerController();
	return player && player->GetPawn() == builder ? builder : nullptr;
}

void AQPWireHologram::StartLookAtBuilding(UQPCircuitConnectionComponent* connection) const
{
	AQPBuildable* const building = Cast<AQPBuildable>(connection->GetOwner());
	if (AQPCharacterPlayer* const builder = GetLocalBuilder(); builder && building)
	{
		building->StartIsLookedAtForConnection(builder, connection);
	}
}

void AQPWireHologram::StartLookAtTooManyConnectionsBuilding(UQPCircuitConnectionComponent* connection) const
{
	AQPBuildablePowerPole* const pole = Cast<AQPBuildablePowerPole>(connection->GetOwner());
	if (pole && GetLocalBuilder())
	{
		pole->ShowConnectionFeedback(connection);
	}
}

void AQPWireHologram::StopLookAtBuilding() const
{
	AQPCharacterPlayer* const builder = Cast<AQPCharacterPlayer>(GetConstructionInstigator());
	for (int32 end = 0; builder && end <= mCurrentConnection; ++end)
	{
		AQPBuildable* const building =
			IsValid(mConnections[end].Get()) ? Cast<AQPBuildable>(mConnections[end]->GetOwner()) : nullptr;
		if (building)
		{
			building->StopIsLookedAtForConnection(builder);
		}
	}
}
