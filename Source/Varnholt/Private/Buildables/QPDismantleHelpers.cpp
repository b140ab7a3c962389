#include "Buildables/QPDismantleHelpers.h"

#include "Algo/TopologicalSort.h"
#include "Buildables/QPDismantleInterface.h"
#include "GameFramework/Actor.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPCrate.h"
#include "Items/QPItemPickup_Spawnable.h"

static TAutoConsoleVariable<bool> DismantleTopologicalSort(TEXT("QP.DismantleTopologicalSort"), true,
	TEXT("1 = topologically sort buildings that have dismantle dependencies; 0 = legacy behavior (no sorting)"));

bool FDismantleHelpers::IsDismantleable(const AActor* actor)
{
	return IsValid(actor) && actor->Implements<UQPDismantleInterface>();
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
		if (ingredient.ItemClass && ingredient.Amount > 0)
		{
			UQPInventoryLibrary::MergeInventoryItem(
				out_returns, FInventoryStack(ingredient.Amount * multiplier, ingredient.ItemClass));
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
