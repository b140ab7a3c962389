#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPDismantleHelpers.generated.h"

class UQPRecipe;

/** What taking down several things at once would give back. */
USTRUCT()
struct FDismantleRefunds
{
	GENERATED_BODY()

	/** How many things it is for. */
	UPROPERTY()
	uint32 NumPendingActors = 0;
	UPROPERTY()
	TArray<FInventoryStack> PeekDismantleRefund;
};

/** For whoever takes things down. */
struct VARNHOLT_API FDismantleHelpers
{
	static bool IsDismantleable(const AActor* actor);
	/** What goes with it. */
	static TArray<AActor*> GetChildren(const AActor* actor);
	/** Adds all that goes with them, and what goes with that. */
	static void AddChildren(TArray<AActor*>& actors);

	// What somebody gets back. All append.

	/** Whatever lies in the actor's inventories. Fluids are lost. */
	static void AppendContents(const AActor* actor, TArray<FInventoryStack>& out_returns);
	/** What it was built for, so many times. */
	static void AppendCost(TSubclassOf<UQPRecipe> recipe, int32 multiplier, TArray<FInventoryStack>& out_returns);
	/** What they and all that goes with them give back. A wire counts once, however many of them it hangs on. */
	static void AppendRefunds(TArray<AActor*> actors, bool noBuildCost, TArray<FInventoryStack>& out_refunds);
	/** The same as numbers, for statistics. */
	static void AppendAmounts(const TArray<FInventoryStack>& stacks, TArray<FItemAmount>& out_amounts);

	/** Where something leaves a crate that has no better place for it, and how far around. */
	static FVector GetRefundSpawnLocationAndArea(const AActor* actor, float& out_radius);

	// Server.

	/** Leaves a crate where something stands that can be taken down. */
	static void DropRefundOnGround(
		AActor* dismantleActor, const FVector& aimHitLocation, const TArray<FInventoryStack>& refundToSpawn);
	/** The same for what has no actor of its own. Whatever is drawn for it is no ground to put the crate on. */
	static void DropRefundOnGroundNoActor(
		UWorld* world, const FVector& location, AActor* actorToIgnore, const TArray<FInventoryStack>& refundToSpawn);
	/** Puts each behind all that has to go first. Where they wait for each other in a circle, one of them begins. */
	static void SortByDependencies(TArray<AActor*>& actors);
};
