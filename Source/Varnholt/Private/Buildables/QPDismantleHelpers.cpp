#include "Buildables/QPDismantleHelpers.h"

#include "Algo/TopologicalSort.h"
#include "Buildables/QPBuildable.h"
#include "GameFramework/Actor.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPCrate.h"

static TAutoConsoleVariable<bool> DismantleTopologicalSort(TEXT("QP.DismantleTopologicalSort"), true,
	TEXT("1 = topologically sort buildings that have dismantle dependencies; 0 = legacy behavior (no sorting)"));

static void TakeOut(TArray<FInventoryStack>& stacks, TSubclassOf<UQPItemDescriptor> item, int32 count)
{
	for (int32 index = stacks.Num() - 1; index >= 0 && count > 0; --index)
	{
		if (stacks[index].Item.ItemClass == item && !stacks[index].Item.HasState())
		{
			const int32 taken = FMath::Min(count, stacks[index].NumItems);
			count -= taken;
			stacks[index].NumItems -= taken;
			if (stacks[index].NumItems == 0)
			{
				stacks.RemoveAt(index);
			}
		}
	}
}

bool IQPDismantleInterface::IsStillThere(const AActor* actor)
{
	const IQPDismantleInterface* const thing = IsValid(actor) ? Cast<IQPDismantleInterface>(actor) : nullptr;
	return thing ? !thing->GetIsDismantled() : IsValid(actor);
}

bool FDismantleHelpers::IsDismantleable(const AActor* actor)
{
	return IQPDismantleInterface::IsStillThere(actor) && actor->Implements<UQPDismantleInterface>();
}

TArray<AActor*> FDismantleHelpers::GetChildren(const AActor* actor)
{
	TArray<AActor*> children;
	IQPDismantleInterface::Execute_GetChildDismantleActors(actor, children);
	children.RemoveAll([](const AActor* child) { return !IsDismantleable(child); });
	return children;
}

void FDismantleHelpers::AddChildren(TArray<AActor*>& actors)
{
	TSet<AActor*> known(actors);
	for (int32 index = 0; index < actors.Num(); ++index)
	{
		for (AActor* const child : IsDismantleable(actors[index]) ? GetChildren(actors[index]) : TArray<AActor*>())
		{
			bool isKnown;
			known.Add(child, &isKnown);
			if (!isKnown)
			{
				actors.Add(child);
			}
		}
	}
}

void FDismantleHelpers::AppendContents(const AActor* actor, TArray<FInventoryStack>& out_returns)
{
	TArray<FInventoryStack> contents;
	actor->ForEachComponent<UQPInventoryComponent>(
		false, [&contents](const UQPInventoryComponent* inventory) { inventory->GetInventoryStacks(contents); });
	for (const FInventoryStack& stack : contents)
	{
		if (UQPItemDescriptor::GetForm(stack.Item.ItemClass) == EResourceForm::RF_SOLID)
		{
			UQPInventoryLibrary::MergeInventoryItem(out_returns, stack);
		}
	}
}

void FDismantleHelpers::AppendCost(TSubclassOf<UQPRecipe> recipe, int32 multiplier, TArray<FInventoryStack>& out_returns)
{
	for (const FItemAmount& ingredient : recipe ? UQPRecipe::GetIngredients(recipe) : TArray<FItemAmount>())
	{
		if (ingredient.ItemClass && ingredient.Amount * multiplier > 0)
		{
			UQPInventoryLibrary::MergeInventoryItem(
				out_returns, FInventoryStack(ingredient.Amount * multiplier, ingredient.ItemClass));
		}
	}
}

void FDismantleHelpers::AppendRefunds(TArray<AActor*> actors, bool noBuildCost, TArray<FInventoryStack>& out_refunds)
{
	AddChildren(actors);
	TMap<const AQPBuildable*, int32> shared;
	for (const AActor* const actor : actors)
	{
		if (!IsDismantleable(actor))
		{
			continue;
		}
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(actor, refund, noBuildCost);
		for (const FInventoryStack& stack : refund)
		{
			UQPInventoryLibrary::MergeInventoryItem(out_refunds, stack);
		}
		if (actor->IsA<AQPBuildableWire>() || actor->IsA<AQPBuildableRailroadSwitchControl>())
		{
			++shared.FindOrAdd(CastChecked<AQPBuildable>(actor));
		}
		TArray<AQPBuildableWire*> ownWires;
		actor->ForEachComponent<UQPCircuitConnectionComponent>(
			false, [&ownWires](const UQPCircuitConnectionComponent* connection) { connection->GetWires(ownWires); });
		for (const AQPBuildableWire* const wire : ownWires)
		{
			++shared.FindOrAdd(wire);
		}
		if (const AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(actor))
		{
			for (const AQPBuildable* const lever : track->FindLeversThatGoAlong())
			{
				++shared.FindOrAdd(lever);
			}
		}
	}
	// Refunds each wire and switch lever only once, even if it belongs to several of the dismantled buildings.
	for (const auto& [thing, count] : shared)
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(thing, refund, noBuildCost);
		for (const FInventoryStack& stack : count > 1 ? refund : TArray<FInventoryStack>())
		{
			TakeOut(out_refunds, stack.Item.ItemClass, stack.NumItems * (count - 1));
		}
	}
}

void FDismantleHelpers::AppendAmounts(const TArray<FInventoryStack>& stacks, TArray<FItemAmount>& out_amounts)
{
	for (const FInventoryStack& stack : stacks)
	{
		out_amounts.Emplace(stack.Item.ItemClass, stack.NumItems);
	}
}

FVector FDismantleHelpers::GetRefundSpawnLocationAndArea(const AActor* actor, float& out_radius)
{
	FVector origin;
	FVector extent;
	actor->GetActorBounds(true, origin, extent);
	out_radius = float(FMath::Min(extent.X, extent.Y));
	return actor->GetActorLocation();
}

void FDismantleHelpers::DropRefundOnGround(
	AActor* dismantleActor, const FVector& aimHitLocation, const TArray<FInventoryStack>& refundToSpawn)
{
	check(dismantleActor && dismantleActor->Implements<UQPDismantleInterface>());
	float radius = 0;
	const FVector location = IQPDismantleInterface::Execute_GetRefundSpawnLocationAndArea(dismantleActor, aimHitLocation, radius);
	DropRefundOnGroundNoActor(dismantleActor->GetWorld(), location, dismantleActor, refundToSpawn);
}

void FDismantleHelpers::DropRefundOnGroundNoActor(
	UWorld* world, const FVector& location, AActor* actorToIgnore, const TArray<FInventoryStack>& refundToSpawn)
{
	AQPCrate* crate;
	AQPItemPickup_Spawnable::SpawnInventoryCrate(
		world, refundToSpawn, location, {actorToIgnore}, crate, EQPCrateType::CT_DismantleCrate);
}

void FDismantleHelpers::SortByDependencies(TArray<AActor*>& actors)
{
	if (!DismantleTopologicalSort.GetValueOnGameThread())
	{
		return;
	}
	const auto getDependencies = [](const AActor* actor)
	{
		TArray<AActor*> dependencies;
		if (actor->Implements<UQPDismantleInterface>())
		{
			IQPDismantleInterface::Execute_GetDismantleDependencies(actor, dependencies);
		}
		return dependencies;
	};
	Algo::KahnTopologicalSort(actors, getDependencies, ETopologicalSort::AllowCycles);
}
