#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPDismantleHelpers.generated.h"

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
