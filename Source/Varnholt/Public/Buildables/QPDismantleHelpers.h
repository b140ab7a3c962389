#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPDismantleHelpers.generated.h"

class UQPRecipe;

/** Expected refund for several actors that are selected for dismantling */
USTRUCT()
struct FDismantleRefunds
{
	GENERATED_BODY()

	/** Number of actors that the refund includes */
	UPROPERTY()
	uint32 NumPendingActors = 0;
	UPROPERTY()
	TArray<FInventoryStack> PeekDismantleRefund;
};

struct VARNHOLT_API FDismantleHelpers
{
	static bool IsDismantleable(const AActor* actor);
	/** Returns the actors that are dismantled together with `actor`. */
	static TArray<AActor*> GetChildren(const AActor* actor);
	/** Adds the actors that are dismantled together with those in `actors`, and in turn their children. */
	static void AddChildren(TArray<AActor*>& actors);

	// Functions that append refunds

	/** Contents of all inventories of the actor. Fluids are lost. */
	static void AppendContents(const AActor* actor, TArray<FInventoryStack>& out_returns);
	/** Ingredients of the recipe. Each amount is multiplied by `multiplier`. */
	static void AppendCost(TSubclassOf<UQPRecipe> recipe, int32 multiplier, TArray<FInventoryStack>& out_returns);
	/** Refunds for the actors and their children. A wire counts once, even if several of the actors are connected to it. */
	static void AppendRefunds(TArray<AActor*> actors, bool noBuildCost, TArray<FInventoryStack>& out_refunds);
	/** Converts stacks to item amounts, for statistics. */
	static void AppendAmounts(const TArray<FInventoryStack>& stacks, TArray<FItemAmount>& out_amounts);

	/** Returns the default place for the refund crate of an actor. `out_radius` is half the width of the actor, in cm. */
	static FVector GetRefundSpawnLocationAndArea(const AActor* actor, float& out_radius);

	// Server only

	/** Drops a crate with the refund at an actor that is dismantled. */
	static void DropRefundOnGround(
		AActor* dismantleActor, const FVector& aimHitLocation, const TArray<FInventoryStack>& refundToSpawn);
	/** Drops a crate with the refund. It does not land on actorToIgnore, which may be null. */
	static void DropRefundOnGroundNoActor(
		UWorld* world, const FVector& location, AActor* actorToIgnore, const TArray<FInventoryStack>& refundToSpawn);
	/** Sorts the actors into the order in which they have to be dismantled. Ignores some dependencies if they form a circle. */
	static void SortByDependencies(TArray<AActor*>& actors);
};
