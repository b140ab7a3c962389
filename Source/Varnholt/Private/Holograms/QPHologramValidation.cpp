#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Creatures/QPCreature.h"
#include "Equipment/QPDestructibleActor.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologram.h"
#include "Holograms/QPHologramHelpers.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "PhysicsEngine/BodySetup.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPPortableMiner.h"
#include "Resources/QPResourceDeposit.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "Storage/QPCrate.h"
#include "Vehicles/QPVehicle.h"

// Validation: whether the preview can be built at its location, and whether the player can afford it

void AQPHologram::ResetConstructDisqualifiers()
{
	mConstructDisqualifiers.Reset();
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->ResetConstructDisqualifiers();
		}
	}
}

void AQPHologram::GetConstructDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_constructResults) const
{
	for (const TSubclassOf<UQPConstructDisqualifier>& disqualifier : mConstructDisqualifiers)
	{
		out_constructResults.AddUnique(disqualifier);
	}
	for (const AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !child->IsDisabled())
		{
			child->GetConstructDisqualifiers(out_constructResults);
		}
	}
}

bool AQPHologram::CanConstruct() const
{
	const auto refuses = [](const TSubclassOf<UQPConstructDisqualifier>& disqualifier)
	{ return !UQPConstructDisqualifier::GetIsSoftDisqualifier(disqualifier); };
	const auto cannotConstruct = [](const TObjectPtr<AQPHologram>& child)
	{ return IsValid(child.Get()) && !child->IsDisabled() && !child->CanConstruct(); };
	return !mConstructDisqualifiers.ContainsByPredicate(refuses) && !mChildren.ContainsByPredicate(cannotConstruct);
}

void AQPHologram::ValidatePlacementAndCost(UQPInventoryComponent* inventory)
{
	CheckCanAfford(inventory);
	mClearanceOverlapResults.Reset();
	if (IsHidden())
	{
		AddConstructDisqualifier(UQPCDInvalidAimLocation::StaticClass());
	}
	else
	{
		CheckValidPlacement();
		if (IsValid(mBlueprintDesigner.Get()) && !mCanBePlacedInBlueprintDesigner)
		{
			AddConstructDisqualifier(UQPCDNotAllowedInBlueprint::StaticClass());
		}
	}
	ShowClearanceOverlaps();
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !child->IsDisabled())
		{
			child->ValidatePlacementAndCost(inventory);
		}
	}
	SetPlacementMaterialState(GetHologramMaterialState());
}

void AQPHologram::CheckValidPlacement()
{
	CheckClearance(FVector::ZeroVector);
}

// Cost

TArray<FItemAmount> AQPHologram::GetBaseCost() const
{
	return UQPRecipe::GetIngredients(mRecipe);
}

TArray<FItemAmount> AQPHologram::GetCost(bool includeChildren) const
{
	TArray<FItemAmount> cost = GetBaseCost();
	const int32 multiplier = FMath::Max(GetBaseCostMultiplier(), 1);
	for (FItemAmount& item : cost)
	{
		item.Amount *= multiplier;
	}
	for (const AQPHologram* const child : mChildren)
	{
		if (includeChildren && IsValid(child) && !child->IsDisabled())
		{
			cost.Append(child->GetCost(true));
		}
	}
	UQPInventoryLibrary::ConsolidateItemsAmount(cost);
	return cost;
}

void AQPHologram::CheckCanAfford(UQPInventoryComponent* inventory)
{
	check(inventory);
	if (inventory->GetNoBuildCost())
	{
		return;
	}
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(GetWorld());
	const auto isMissing = [inventory, storage](const FItemAmount& item)
	{
		const int32 stored = storage ? storage->GetNumItemsFromCentralStorage(item.ItemClass) : 0;
		return item.Amount > 0 && inventory->GetNumItems(item.ItemClass) + stored < item.Amount;
	};
	if (GetCost(true).ContainsByPredicate(isMissing))
	{
		AddConstructDisqualifier(UQPCDUnaffordable::StaticClass());
	}
}

// Clearance (the space that buildings need free)

void AQPHologram::InitializeClearanceData()
{
	if (mBuildClass && mBuildClass->ImplementsInterface(UQPClearanceInterface::StaticClass()))
	{
		IQPClearanceInterface::Execute_GetClearanceData(mBuildClass.GetDefaultObject(), mClearanceData);
	}
}

void AQPHologram::SetupClearanceDetector()
{
	constexpr double LeastReach = 2000.;
	if (!mClearanceDetector)
	{
		mClearanceDetector = NewObject<UBoxComponent>(this, TEXT("ClearanceDetector"), RF_Transient);
		mClearanceDetector->SetupAttachment(RootComponent);
		mClearanceDetector->SetMobility(EComponentMobility::Movable);
		mClearanceDetector->SetCollisionProfileName(TEXT("ClearanceDetector"));
		mClearanceDetector->RegisterComponent();
	}
	mClearanceDetector->SetBoxExtent(GetReach(LeastReach).GetExtent());
	if (UQPBuildGunStateBuild* const state = GetBuildState())
	{
		state->OnClearanceDetectorAdded(mClearanceDetector);
	}
}

FBox AQPHologram::GetReach(double least) const
{
	constexpr double PerSize = 4.;
	TArray<const FQPClearanceData*> ownClearance;
	GetClearanceData(ownClearance);
	FBox reach(FVector(-least), FVector(least));
	for (const FQPClearanceData* const clearance : ownClearance)
	{
		if (clearance->IsValid())
		{
			const FBox box = clearance->GetTransformedClearanceBox();
			reach += FBox(box.Min * PerSize, box.Max * PerSize);
		}
	}
	return reach;
}

void AQPHologram::GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const
{
	for (const FQPClearanceData& clearance : mClearanceData)
	{
		out_ClearanceData.Add(&clearance);
	}
}

void AQPHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	if (AActor* const upgraded = GetUpgradedActor())
	{
		ignoredActors.AddUnique(upgraded);
	}
}

/** Returns the bounds of a clearance box whose building is placed at `owner`. Ignores scale. */
static FBox GetBounds(const FQPClearanceData& clearance, const FTransform& owner)
{
	FTransform place = clearance.RelativeTransform * owner;
	place.SetScale3D(FVector::OneVector);
	return clearance.ClearanceBox.TransformBy(place);
}

/** Returns the bounds of all clearance boxes of an actor, in the space of the preview. */
static FBox GetBounds(const TArray<FQPClearanceData>& clearances, const AActor& owner, const FTransform& preview)
{
	const FTransform place = owner.GetActorTransform().GetRelativeTransform(preview);
	FBox bounds(ForceInit);
	for (const FQPClearanceData& clearance : clearances)
	{
		bounds += GetBounds(clearance, place);
	}
	return bounds;
}

/** Clearance boxes of a preview in its own space. Nearby boxes form groups, so that the search can skip most boxes. */
class FClearanceGroups
{
public:
	explicit FClearanceGroups(const TArray<const FQPClearanceData*>& clearances)
	{
		mPieces.Reserve(clearances.Num());
		for (const FQPClearanceData* const clearance : clearances)
		{
			mPieces.Add({clearance, GetBounds(*clearance, FTransform::Identity)});
		}
		mPieces.StableSort([](const FPiece& a, const FPiece& b) { return a.Bounds.Min.X < b.Bounds.Min.X; });
		for (int32 index = 0; index < mPieces.Num(); ++index)
		{
			FBox& group = index % GroupSize == 0 ? mGroups.Emplace_GetRef(ForceInit) : mGroups.Last();
			group += mPieces[index].Bounds;
		}
	}

	TArray<const FQPClearanceData*> FindNear(const FBox& bounds) const
	{
		TArray<const FQPClearanceData*> found;
		for (int32 group = 0; group < mGroups.Num(); ++group)
		{
			const int32 end = FMath::Min((group + 1) * GroupSize, mPieces.Num());
			for (int32 index = mGroups[group].Intersect(bounds) ? group * GroupSize : end; index < end; ++index)
			{
				if (mPieces[index].Bounds.Intersect(bounds))
				{
					found.Add(mPieces[index].Clearance);
				}
			}
		}
		return found;
	}

	FBox GetReach(double beside) const
	{
		FBox reach(FVector(-beside), FVector(beside));
		for (const FBox& group : mGroups)
		{
			reach += group.ExpandBy(beside);
		}
		return reach;
	}

private:
	struct FPiece
	{
		const FQPClearanceData* Clearance;
		FBox Bounds;
	};

	static constexpr int32 GroupSize = 32;
	TArray<FPiece> mPieces;
	/** Common bounds of each group of GroupSize successive elements of mPieces */
	TArray<FBox> mGroups;
};

void AQPHologram::MeetBuildingsWithoutActors(const FVector& location, const TArray<const FQPClearanceData*>& ownClearance) const
{
	/** Distance from the location of a lightweight building to the farthest corner of its clearance */
	constexpr double LargestOther = 700.;
	/** Distance at which two buildings without clearance may be identical */
	constexpr double SamePlace = 100.;
	/** Neighbors may touch each other. */
	constexpr double Tolerance = 1.;
	/** Maximum distance of the search, because a modified client may send a preview of any size */
	constexpr double Farthest = 30000.;
	AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (!records)
	{
		return;
	}
	const FTransform place(GetActorQuat(), location);
	const FBox own = (FHologramHelpers::CreateBoxFromCombinedClearanceData(ownClearance, false) + FVector::ZeroVector)
						 .Overlap(FBox(FVector(-Farthest), FVector(Farthest)));
	// Spawns actors only for the lightweight buildings in the way, because hundreds of new actors cause a hitch.
	records->SpawnTemporariesIn(own.TransformBy(place).ExpandBy(LargestOther),
		[&](const AQPBuildable& other, const FTransform& otherPlace)
		{
			const FBox clearance = other.GetCombinedClearanceBox();
			return FVector::DistSquared(otherPlace.GetLocation(), location) <= FMath::Square(SamePlace) ||
				   (clearance.IsValid &&
					   own.Intersect(clearance.ExpandBy(-Tolerance).TransformBy(otherPlace.GetRelativeTransform(place))));
		});
}

bool AQPHologram::Covers(const FVector& place) const
{
	bool isCovered = false;
	ForEachComponent<UStaticMeshComponent>(false,
		[&](UStaticMeshComponent* mesh)
		{
			const bool isShown = mesh->ComponentHasTag(HOLOGRAM_MESH_TAG) && !mesh->IsA<UInstancedStaticMeshComponent>();
			const UBodySetup* const solid = isShown ? mesh->GetBodySetup() : nullptr;
			for (const FKBoxElem& box : solid ? solid->AggGeom.BoxElems : TArray<FKBoxElem>())
			{
				const FTransform middle = FTransform(box.Rotation, box.Center) * mesh->GetComponentTransform();
				const FVector half = FVector(box.X, box.Y, box.Z) / 2;
				isCovered |= FBox(-half, half).IsInside(middle.InverseTransformPosition(place));
			}
		});
	return isCovered;
}

void AQPHologram::CheckClearance(const FVector& locationOffset)
{
	constexpr double Reach = 1000.;
	TArray<const FQPClearanceData*> ownClearance;
	GetClearanceData(ownClearance);
	ownClearance.RemoveAll([](const FQPClearanceData* clearance) { return !clearance->IsValid(); });
	MeetBuildingsWithoutActors(GetActorLocation() + locationOffset, ownClearance);
	const FClearanceGroups groups(ownClearance);
	const FBox box = groups.GetReach(Reach);
	FTransform place = GetActorTransform();
	place.AddToTranslation(locationOffset);
	const FVector center = place.GetLocation() + place.GetRotation().RotateVector(box.GetCenter());
	TArray<AActor*> actors = FindActorsWithClearance(GetWorld(), center, place.GetRotation(), box.GetExtent());
	if (const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->FindDesignersNear(center, box.GetExtent().Size(), actors);
	}
	TArray<AActor*> ignored;
	GetIgnoredClearanceActors(ignored);
	actors.RemoveAll([&ignored](AActor* actor) { return ignored.Contains(actor); });
	FBox oldBounds(ForceInit);
	if (const AQPBuildable* const old = Cast<AQPBuildable>(GetUpgradedActor()))
	{
		TArray<FQPClearanceData> oldClearance;
		IQPClearanceInterface::Execute_GetClearanceData(old, oldClearance);
		oldBounds = GetBounds(oldClearance, *old, place);
	}

	for (AActor* const actor : actors)
	{
		if (IsHologramIdenticalToActor(actor, locationOffset))
		{
			AddConstructDisqualifier(UQPCDIdenticalOverlappingBuildable::StaticClass());
			continue;
		}
		TArray<FQPClearanceData> otherClearance;
		if (actor->Implements<UQPClearanceInterface>())
		{
			IQPClearanceInterface::Execute_GetClearanceData(actor, otherClearance);
		}
		const FBox otherBounds = GetBounds(otherClearance, *actor, place);
		// Actors other than buildings (plants, for example) that were inside the replaced building do not block the new one.
		const bool isSwallowed = !actor->IsA<AQPBuildable>() && oldBounds.IsValid && oldBounds.IsInside(otherBounds.GetCenter());
		const TArray<const FQPClearanceData*> nearClearance =
			otherBounds.IsValid && !isSwallowed ? groups.FindNear(otherBounds) : TArray<const FQPClearanceData*>();
		if (!nearClearance.IsEmpty())
		{
			const EClearanceOverlapResult result = CheckClearanceAgainst(actor, nearClearance, otherClearance, place);
			if (result != EClearanceOverlapResult::COR_None)
			{
				EClearanceOverlapResult& worst = mClearanceOverlapResults.FindOrAdd(actor);
				worst = FMath::Max(worst, result);
			}
		}
		// Players could not reach a crate or portable miner inside the mesh. The mesh may be larger than the clearance.
		const bool mustStayFree = actor->IsA<AQPCrate>() || actor->IsA<AQPPortableMiner>();
		if (mustStayFree && !isSwallowed && Covers(place.TransformPosition(otherBounds.GetCenter()) - locationOffset))
		{
			AddConstructDisqualifier(UQPCDEncroachingClearance::StaticClass());
			mClearanceOverlapResults.Add(actor, EClearanceOverlapResult::COR_Block);
		}
	}
}

EClearanceOverlapResult AQPHologram::CheckClearanceAgainst(const AActor* actor,
	const TArray<const FQPClearanceData*>& ownClearance, const TArray<FQPClearanceData>& otherClearance, const FTransform& place)
{
	EClearanceOverlapResult worst = EClearanceOverlapResult::COR_None;
	for (const FQPClearanceData& other : otherClearance)
	{
		for (const FQPClearanceData* const own : ownClearance)
		{
			EClearanceOverlapResult result = TestClearanceOverlap(*own, other, actor, place);
			if (result == EClearanceOverlapResult::COR_None)
			{
				continue;
			}
			if (const TSubclassOf<UQPConstructDisqualifier> disqualifier =
					GetConstructDisqualifierFromClearanceOverlap(result, actor))
			{
				AddConstructDisqualifier(disqualifier);
				if (!UQPConstructDisqualifier::GetIsSoftDisqualifier(disqualifier))
				{
					result = EClearanceOverlapResult::COR_Block;
				}
			}
			worst = FMath::Max(worst, result);
			if (worst == EClearanceOverlapResult::COR_Block)
			{
				return worst;
			}
		}
	}
	return worst;
}

namespace
{
	/** Box with any rotation. Ignores scale. */
	struct FOrientedBox
	{
		FOrientedBox(const FQPClearanceData& clearance, const FTransform& owner)
		{
			const FTransform place = clearance.RelativeTransform * owner;
			Rotation = place.GetRotation();
			Center = Rotation.RotateVector(clearance.ClearanceBox.GetCenter()) + place.GetLocation();
			Extent = clearance.ClearanceBox.GetExtent();
		}

		/** Returns how far the box extends from its center along a direction. */
		double GetReach(const FVector& direction) const
		{
			const FVector local = Rotation.UnrotateVector(direction);
			return FMath::Abs(local.X) * Extent.X + FMath::Abs(local.Y) * Extent.Y + FMath::Abs(local.Z) * Extent.Z;
		}

		FQuat Rotation;
		FVector Center;
		FVector Extent;
	};

	/** Returns true if the boxes overlap by more than the tolerance. Tests only face normals, so diagonally close boxes may count, too. */
	bool Overlap(const FOrientedBox& a, const FOrientedBox& b)
	{
		constexpr double Tolerance = 1.;
		for (const FQuat& rotation : {a.Rotation, b.Rotation})
		{
			for (const FVector& axis : {rotation.GetAxisX(), rotation.GetAxisY(), rotation.GetAxisZ()})
			{
				if (FMath::Abs((b.Center - a.Center) | axis) >= a.GetReach(axis) + b.GetReach(axis) - Tolerance)
				{
					return false;
				}
			}
		}
		return true;
	}

	/** Returns true if the building needs free space inside the box. */
	bool NeedsSpaceIn(const FOrientedBox& box, const AQPBuildable& building)
	{
		TArray<FQPClearanceData> clearances;
		IQPClearanceInterface::Execute_GetClearanceData(&building, clearances);
		return clearances.ContainsByPredicate([&](const FQPClearanceData& clearance)
			{ return clearance.IsValid() && Overlap(FOrientedBox(clearance, building.GetActorTransform()), box); });
	}
}

EClearanceOverlapResult AQPHologram::TestClearanceOverlap(
	const FQPClearanceData& ownData, const FQPClearanceData& otherData, const AActor* otherActor, const FTransform& place) const
{
	const bool isOwnSoft = ownData.Type == EClearanceType::CT_Soft;
	const bool isOtherSoft = otherData.Type == EClearanceType::CT_Soft;
	if (!ownData.IsValid() || !otherData.IsValid() || !otherActor ||
		(isOwnSoft && isOtherSoft && ownData.SoftClearanceResponse == ESoftClearanceOverlapResponse::SCOR_IgnoreBothSoft))
	{
		return EClearanceOverlapResult::COR_None;
	}
	const AQPBuildableBlueprintDesigner* const designer =
		mAllowEdgePlacementInDesignerEvenOnIntersect ? Cast<AQPBuildableBlueprintDesigner>(otherActor) : nullptr;
	const FTransform& otherPlace = otherActor->GetActorTransform();
	const FOrientedBox otherBox(otherData, otherPlace);
	if ((designer && CanIntersectWithDesigner(designer)) || !Overlap(FOrientedBox(ownData, place), otherBox))
	{
		return EClearanceOverlapResult::COR_None;
	}
	const AActor* const built = mBuildClass.GetDefaultObject();
	if (DoesCarryFloor(built, place, otherActor, otherPlace) || DoesCarryFloor(otherActor, otherPlace, built, place))
	{
		return EClearanceOverlapResult::COR_None;
	}
	const bool blocksAll =
		ownData.Type == EClearanceType::CT_BlockEverything || otherData.Type == EClearanceType::CT_BlockEverything;
	if (blocksAll || (!isOwnSoft && !isOtherSoft))
	{
		return EClearanceOverlapResult::COR_Block;
	}
	// Does not warn if the replaced building overlaps the box, too. A belt, for example, always overlaps the buildings at its ends.
	const AQPBuildable* const old = Cast<AQPBuildable>(GetUpgradedActor());
	return old && NeedsSpaceIn(otherBox, *old) ? EClearanceOverlapResult::COR_None : EClearanceOverlapResult::COR_Soft;
}

bool AQPHologram::CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const
{
	return designer->IsTransformOnPerimeterOfDesigner(GetActorTransform());
}

TSubclassOf<UQPConstructDisqualifier> AQPHologram::GetConstructDisqualifierFromClearanceOverlap(
	EClearanceOverlapResult overlapResult, const AActor* actor) const
{
	const bool isSoft = overlapResult == EClearanceOverlapResult::COR_Soft;
	if (!isSoft && actor->IsA<AQPBuildableBlueprintDesigner>())
	{
		return UQPCDIntersectingBlueprintDesigner::StaticClass();
	}
	if (actor->IsA<AQPCharacterPlayer>())
	{
		return UQPCDEncroachingPlayer::StaticClass();
	}
	if (actor->IsA<AQPCreature>())
	{
		return UQPCDEncroachingCreature::StaticClass();
	}
	if (actor->IsA<AQPVehicle>())
	{
		return UQPCDEncroachingVehicle::StaticClass();
	}
	if (actor->IsA<AQPResourceDeposit>() || actor->IsA<AQPDestructibleActor>())
	{
		return UQPCDInvalidPlacement::StaticClass();
	}
	return isSoft ? UQPCDEncroachingSoftClearance::StaticClass() : UQPCDEncroachingClearance::StaticClass();
}

// Outlines of overlapping actors

void AQPHologram::OnClearanceOverlapResultChanged(AActor* actor, EClearanceOverlapResult overlapResult)
{
	if (UQPOutlineComponent* const outline = GetBuilderOutline())
	{
		if (overlapResult == EClearanceOverlapResult::COR_None)
		{
			outline->HideOutline(actor);
		}
		else
		{
			outline->ShowOutline(actor, overlapResult == EClearanceOverlapResult::COR_Soft
											? EOutlineColor::OC_SOFTCLEARANCEOVERLAP
											: EOutlineColor::OC_RED);
		}
	}
}

void AQPHologram::ShowClearanceOverlaps()
{
	for (const auto& [actor, result] : mShownClearanceOverlapResults)
	{
		if (actor.IsValid() && !mClearanceOverlapResults.Contains(actor))
		{
			OnClearanceOverlapResultChanged(actor.Get(), EClearanceOverlapResult::COR_None);
		}
	}
	for (const auto& [actor, result] : mClearanceOverlapResults)
	{
		const EClearanceOverlapResult* const shown = mShownClearanceOverlapResults.Find(actor);
		if (!shown || *shown != result)
		{
			OnClearanceOverlapResultChanged(actor.Get(), result);
		}
	}
	Swap(mShownClearanceOverlapResults, mClearanceOverlapResults);
}

void AQPHologram::GetThingsInTheWay(TArray<const AActor*>& out_things, EClearanceOverlapResult overlapResult) const
{
	for (const auto& [actor, result] : mShownClearanceOverlapResults)
	{
		if (actor.IsValid() && result == overlapResult)
		{
			out_things.AddUnique(actor.Get());
		}
	}
	for (const AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !child->IsDisabled())
		{
			child->GetThingsInTheWay(out_things, overlapResult);
		}
	}
}

void AQPHologram::HideClearanceOverlaps()
{
	mClearanceOverlapResults.Reset();
	ShowClearanceOverlaps();
}
