// Dismantling, from the button press to the refund

#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPStatisticsSubsystem.h"

// Expected refund. The client asks the server, because only the server knows the contents of buildings.

static bool IsLightweightTemporary(const AActor* actor)
{
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	return buildable && buildable->GetIsLightweightTemporary();
}

void UQPBuildGunStateDismantle::UpdatePeekDismantleRefunds()
{
	if (!mIsClearingPendingActors)
	{
		mHasToAsk = true;
		AskForRefunds();
		CompileTotalRefunds();
	}
}

void UQPBuildGunStateDismantle::AskForRefunds()
{
	// Seconds to wait for the server's answer. An answer that equals the last one is not replicated, and never arrives.
	constexpr double Patience = 0.5;
	if (!mHasToAsk || mAnswerDeadline > 0)
	{
		return;
	}
	mHasToAsk = false;
	TArray<AActor*> all = GetChosenActors();
	all.RemoveAll(IsLightweightTemporary);
	if (!all.IsEmpty())
	{
		mAnswerDeadline = HasAuthority() ? 0 : GetWorld()->GetTimeSeconds() + Patience;
		const UQPInventoryComponent* const inventory = GetInventory();
		Server_PeekAtDismantleRefund(all, inventory && inventory->GetNoBuildCost());
	}
}

void UQPBuildGunStateDismantle::StopWaitingForAnswer()
{
	mAnswerDeadline = 0;
	AskForRefunds();
	CompileTotalRefunds();
}

bool UQPBuildGunStateDismantle::Server_PeekAtDismantleRefund_Validate(const TArray<AActor*>&, bool)
{
	return true;
}

TArray<AActor*> UQPBuildGunStateDismantle::RemoveOutOfReach(TArray<AActor*>& inout_actors) const
{
	const auto isTooFar = [this](const AActor* actor) { return !IsLocal() && actor && !GetBuildGun()->CouldReach(*actor); };
	TArray<AActor*> removed = inout_actors.FilterByPredicate(isTooFar);
	inout_actors.RemoveAll([&removed](AActor* actor) { return removed.Contains(actor); });
	return removed;
}

/** Appends the refund for a blueprint's lightweight buildings. Skips those with a temporary actor, because AppendRefunds counts them. */
static void AppendRecords(const AQPBlueprintProxy* blueprint, TArray<FInventoryStack>& out_refunds)
{
	const AQPLightweightBuildableSubsystem* const records =
		blueprint ? AQPLightweightBuildableSubsystem::Get(blueprint->GetWorld()) : nullptr;
	for (const FBuildableClassLightweightIndices& instances :
		records ? blueprint->GetLightweightClassAndIndices() : TArray<FBuildableClassLightweightIndices>())
	{
		const TArrayView<const FRuntimeBuildableInstanceData> all = records->GetRecords(instances.BuildableClass);
		for (const int32 index : instances.Indices)
		{
			if (all.IsValidIndex(index) && !records->FindTemporaryByBuildableClassAndIndex(instances.BuildableClass, index))
			{
				FDismantleHelpers::AppendCost(all[index].BuiltWithRecipe, 1, out_refunds);
			}
		}
	}
}

// FromAfar accepts the call even if some actors are out of reach. RemoveOutOfReach removes them from the list.
QP_SERVER_CALL(UQPBuildGunStateDismantle, Server_PeekAtDismantleRefund).FromAfar().MaxEntries(1000);
void UQPBuildGunStateDismantle::Server_PeekAtDismantleRefund_Implementation(
	const TArray<AActor*>& selectedActors, bool noBuildCostEnabled)
{
	// Ignores requests with more actors than a player can select: the maximum, plus the actor at which the player aims.
	if (!IsActive() || selectedActors.Num() > mMaxNumPendingDismantleActors + 1)
	{
		return;
	}
	TArray<AActor*> actors;
	for (AActor* const actor : selectedActors)
	{
		actors.AddUnique(actor);
	}
	RemoveOutOfReach(actors);
	FDismantleHelpers::AddChildren(actors);
	actors.RemoveAll(IsLightweightTemporary);
	mPeekDismantleRefund = FDismantleRefunds();
	mPeekDismantleRefund.NumPendingActors = actors.Num();
	FDismantleHelpers::AppendRefunds(actors, noBuildCostEnabled, mPeekDismantleRefund.PeekDismantleRefund);
	if (!noBuildCostEnabled)
	{
		for (AActor* const actor : actors)
		{
			AppendRecords(Cast<AQPBlueprintProxy>(actor), mPeekDismantleRefund.PeekDismantleRefund);
		}
	}
}

void UQPBuildGunStateDismantle::OnRep_PeekDismantleRefund()
{
	StopWaitingForAnswer();
}

void UQPBuildGunStateDismantle::CompileTotalRefunds()
{
	// Until the server has sent the refunds, they are computed without the contents of the buildings.
	const bool isAnswered = !mHasToAsk && mAnswerDeadline <= 0;
	TArray<AActor*> known = GetChosenActors();
	const int32 numChosen = known.Num();
	known.RemoveAll([isAnswered](const AActor* actor) { return isAnswered && !IsLightweightTemporary(actor); });
	mTotalDismantleRefund = known.Num() < numChosen ? mPeekDismantleRefund.PeekDismantleRefund : TArray<FInventoryStack>();
	const UQPInventoryComponent* const inventory = GetInventory();
	FDismantleHelpers::AppendRefunds(known, inventory && inventory->GetNoBuildCost(), mTotalDismantleRefund);
	OnPeekRefundsChanged.Broadcast(this);
}

// Dismantling

TArray<AActor*> UQPBuildGunStateDismantle::GetChosenActors() const
{
	TArray<AActor*> chosen(mPendingDismantleActors);
	const bool isFull = mMaxNumPendingDismantleActors > 0 && HasReachedMaxNumPendingDismantleActors();
	if (IsValid(mCurrentlySelectedActor.Get()) && !isFull)
	{
		chosen.AddUnique(mCurrentlySelectedActor);
	}
	return chosen;
}

void UQPBuildGunStateDismantle::PrimaryFire_Implementation()
{
	Super::PrimaryFire_Implementation();
	// Only the player's computer has the list of selected actors. It sends the list to the server below.
	if (!IsLocal())
	{
		return;
	}
	ClearStaleDismantleActors();
	TArray<AActor*> chosen = GetChosenActors();
	if (!chosen.IsEmpty())
	{
		const TArray<FDismantleLightweightBundle> bundles =
			HasAuthority() ? TArray<FDismantleLightweightBundle>() : BundleLightweights(chosen);
		Server_DismantleActors(chosen, bundles);
	}
	ClearPendingSelectedActors();
}

static void AddToBundle(
	TArray<FDismantleLightweightBundle>& bundles, TSubclassOf<AQPBuildable> type, TArrayView<const int32> indices)
{
	FDismantleLightweightBundle* bundle =
		bundles.FindByPredicate([type](const FDismantleLightweightBundle& other) { return other.BuildableClass == type; });
	if (!bundle)
	{
		bundle = &bundles.AddDefaulted_GetRef();
		bundle->BuildableClass = type;
	}
	bundle->RemovalIndices.Append(indices.GetData(), indices.Num());
}

TArray<FDismantleLightweightBundle> UQPBuildGunStateDismantle::BundleLightweights(TArray<AActor*>& actors) const
{
	TArray<FDismantleLightweightBundle> bundles;
	for (AActor* const actor : actors)
	{
		if (const AQPBlueprintProxy* const blueprint = Cast<AQPBlueprintProxy>(actor))
		{
			for (const FBuildableClassLightweightIndices& instances : blueprint->GetLightweightClassAndIndices())
			{
				AddToBundle(bundles, instances.BuildableClass, instances.Indices);
			}
		}
		else if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetIsPendingDismantleRemoval(true);
			if (buildable->GetIsLightweightTemporary())
			{
				AddToBundle(bundles, buildable->GetClass(), {buildable->GetRuntimeDataIndex()});
			}
		}
	}
	actors.RemoveAll(IsLightweightTemporary);
	return bundles;
}

void UQPBuildGunStateDismantle::SecondaryFire_Implementation()
{
	Super::SecondaryFire_Implementation();
	ClearPendingSelectedActors();
}

bool UQPBuildGunStateDismantle::Server_DismantleActors_Validate(
	const TArray<AActor*>&, const TArray<FDismantleLightweightBundle>&)
{
	return true;
}

/** Returns how many things are selected. A placed blueprint counts as one. */
static int32 CountChosen(const TArray<AActor*>& actors, const TArray<FDismantleLightweightBundle>& bundles)
{
	int32 count = 0;
	for (const FDismantleLightweightBundle& bundle : bundles)
	{
		count += bundle.RemovalIndices.Num();
	}
	// Without duplicates, because each of them would allow as many other buildings as the blueprint contains.
	for (const AActor* const actor : TSet<AActor*>(actors))
	{
		const AQPBlueprintProxy* const blueprint = Cast<AQPBlueprintProxy>(actor);
		for (const FBuildableClassLightweightIndices& instances :
			blueprint ? blueprint->GetLightweightClassAndIndices() : TArray<FBuildableClassLightweightIndices>())
		{
			count -= instances.Indices.Num();
		}
	}
	return actors.Num() + FMath::Max(count, 0);
}

// Also runs for dead players and distant actors, because the client needs a reply about actors that were not dismantled.
QP_SERVER_CALL(UQPBuildGunStateDismantle, Server_DismantleActors).EvenDead().FromAfar().MaxEntries(10000);
void UQPBuildGunStateDismantle::Server_DismantleActors_Implementation(
	const TArray<AActor*>& selectedActors, const TArray<FDismantleLightweightBundle>& lightweightBundles)
{
	if (!IsActive() || CountChosen(selectedActors, lightweightBundles) > FMath::Max(mMaxNumPendingDismantleActors, 1))
	{
		Client_NotifyActorsFailedDismantle(selectedActors);
		Client_NotifyLightweightsFailedDismantle(lightweightBundles);
		return;
	}
	TArray<AActor*> actors(selectedActors);
	actors.Remove(nullptr);
	TArray<AActor*> failed = RemoveOutOfReach(actors);
	const TArray<AActor*> chosen = actors;
	FDismantleHelpers::AddChildren(actors);
	FDismantleHelpers::SortByDependencies(actors);
	for (AActor* const actor : actors)
	{
		if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetMarkedForDismantle();
		}
	}
	const UQPInventoryComponent* const inventory = GetInventory();
	const bool noBuildCost = inventory && inventory->GetNoBuildCost();
	TArray<FInventoryStack> refunds;
	TArray<FDismantleLightweightBundle> failedLightweights;
	const FVector lastLocation = DismantleLightweights(lightweightBundles, chosen, noBuildCost, refunds, failedLightweights);
	AActor* last = nullptr;
	for (AActor* const actor : actors)
	{
		if (DismantleActor(actor, noBuildCost, refunds))
		{
			last = actor;
		}
		else
		{
			failed.Add(actor);
		}
	}
	GiveRefunds(refunds, last, lastLocation);
	if (!failed.IsEmpty())
	{
		Client_NotifyActorsFailedDismantle(failed);
	}
	if (!failedLightweights.IsEmpty())
	{
		Client_NotifyLightweightsFailedDismantle(failedLightweights);
	}
}

bool UQPBuildGunStateDismantle::DismantleActor(AActor* actor, bool noBuildCost, TArray<FInventoryStack>& out_refunds) const
{
	if (!FDismantleHelpers::IsDismantleable(actor) || !IQPDismantleInterface::Execute_CanDismantle(actor))
	{
		return false;
	}
	CountDismantled(actor->GetClass());
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(actor, refund, noBuildCost);
	out_refunds.Append(refund);
	IQPDismantleInterface::Execute_Dismantle(actor);
	return true;
}

FVector UQPBuildGunStateDismantle::DismantleLightweights(const TArray<FDismantleLightweightBundle>& bundles,
	const TArray<AActor*>& chosen, bool noBuildCost, TArray<FInventoryStack>& out_refunds,
	TArray<FDismantleLightweightBundle>& out_failed) const
{
	FVector last = FVector::ZeroVector;
	AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld());
	for (const FDismantleLightweightBundle& bundle : instances ? bundles : TArray<FDismantleLightweightBundle>())
	{
		for (const int32 index : bundle.RemovalIndices)
		{
			const FRuntimeBuildableInstanceData* const record =
				instances->GetRuntimeDataForBuildableClassAndIndex(bundle.BuildableClass, index);
			// Another player may have dismantled the building already, and a client may send the same index twice.
			if (!record || !record->IsValid())
			{
				continue;
			}
			const FVector place = record->Transform.GetLocation();
			if (!chosen.Contains(record->BlueprintProxy.Get()) && !GetBuildGun()->CouldReach(FBox(place, place)))
			{
				AddToBundle(out_failed, bundle.BuildableClass, {index});
				continue;
			}
			last = place;
			if (!noBuildCost)
			{
				FDismantleHelpers::AppendCost(record->BuiltWithRecipe, 1, out_refunds);
			}
			CountDismantled(bundle.BuildableClass.Get());
			instances->RemoveByInstanceIndex(bundle.BuildableClass, index);
		}
	}
	return last;
}

void UQPBuildGunStateDismantle::GiveRefunds(
	TArray<FInventoryStack> refunds, AActor* lastDismantled, const FVector& lastLocation) const
{
	UQPInventoryLibrary::AddWhatFits(GetInventory(), refunds);
	if (refunds.IsEmpty())
	{
		return;
	}
	if (lastDismantled)
	{
		FDismantleHelpers::DropRefundOnGround(lastDismantled, GetBuildGun()->GetHitResult().Location, refunds);
	}
	else
	{
		FDismantleHelpers::DropRefundOnGroundNoActor(GetWorld(), lastLocation, nullptr, refunds);
	}
}

void UQPBuildGunStateDismantle::Client_NotifyActorsFailedDismantle_Implementation(const TArray<AActor*>& failedToDismantle)
{
	for (AActor* const actor : failedToDismantle)
	{
		if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor))
		{
			buildable->SetIsPendingDismantleRemoval(false);
		}
	}
}

void UQPBuildGunStateDismantle::Client_NotifyLightweightsFailedDismantle_Implementation(
	const TArray<FDismantleLightweightBundle>& failedToDismantle)
{
	const AQPLightweightBuildableSubsystem* const instances = AQPLightweightBuildableSubsystem::Get(GetWorld());
	for (const FDismantleLightweightBundle& bundle : instances ? failedToDismantle : TArray<FDismantleLightweightBundle>())
	{
		for (const int32 index : bundle.RemovalIndices)
		{
			if (AQPBuildable* const temporary = instances->FindTemporaryByBuildableClassAndIndex(bundle.BuildableClass, index))
			{
				temporary->SetIsPendingDismantleRemoval(false);
			}
		}
	}
}
