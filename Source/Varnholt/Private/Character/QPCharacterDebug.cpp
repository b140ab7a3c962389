#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "DrawDebugHelpers.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPCrashSiteDebris.h"
#include "Environment/QPDropPod.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemDescriptor.h"
#include "Player/QPPlayerController.h"
#include "SceneView.h"

// DisplayBuildableNames is never read, but kept because configuration files may set it.
static TAutoConsoleVariable<int32> DisplayBuildableNames(
	TEXT("buildable.DisplayBuildableNames"), 0, TEXT("Draws debug strings for all buildables within a certain radius"));
static TAutoConsoleVariable<int32> DisplayBuildableRange(
	TEXT("buildable.DisplayBuildableRange"), 3000, TEXT("Sets the range for DisplayBuildableNames, default value is 3000"));

void AQPCharacterPlayer::DebugBuildablesInFrustum() const
{
	const AQPPlayerController* const controller = GetQPPlayerController();
	const ULocalPlayer* const player = controller ? controller->GetLocalPlayer() : nullptr;
	FSceneView view;
	int32 count = 0;
	if (player && player->CalcSceneView(view))
	{
		const double range = DisplayBuildableRange.GetValueOnGameThread();
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(GetWorld()))
		{
			const FBox room = building->GetComponentsBoundingBox();
			if (FVector::DistSquared(building->GetActorLocation(), GetActorLocation()) < FMath::Square(range) &&
				view.ViewFrustum.IntersectSphere(room.GetCenter(), room.GetExtent().Size()))
			{
				++count;
				DrawDebugString(GetWorld(), room.GetCenter(), building->GetName(), nullptr, FColor::White, 0.f);
			}
		}
	}
	constexpr float OneFrame = -1.f;
	GEngine->AddOnScreenDebugMessage(-1, OneFrame, FColor::Blue, FString::FromInt(count));
}

/** Returns the description that is drawn at a drop pod: name, reward and price. */
static FString Describe(const AQPDropPod& pod)
{
	const FQPDropPodUnlockCost cost = pod.GetUnlockCost();
	FString price = TEXT("None");
	if (cost.CostType == EQPDropPodUnlockCostType::Item)
	{
		price = FString::Printf(
			TEXT("%dx %s"), cost.ItemCost.Amount, *UQPItemDescriptor::GetItemName(cost.ItemCost.ItemClass).ToString());
	}
	else if (cost.CostType == EQPDropPodUnlockCostType::Power)
	{
		price = FString::Printf(TEXT("%.2f MW"), cost.PowerConsumption);
	}
	return FString::Printf(TEXT("%s\nUnlock Reward: %s\nUnlock Cost: %s\nDebris Actor: %s"), *pod.GetName(),
		*GetNameSafe(pod.GetUnlockRewardClass()), *price, *GetNameSafe(pod.GetCrashSiteDebrisActor()));
}

void AQPCharacterPlayer::DebugVisualizeDropPods(int32 debugLevel) const
{
	constexpr double NearEnough = 8000.;
	const auto drawBox = [this](const AActor& actor)
	{
		const FBox room = actor.GetComponentsBoundingBox(true);
		DrawDebugBox(GetWorld(), room.GetCenter(), room.GetExtent(), FColor::Green);
	};
	for (const AQPDropPod* const pod : TActorRange<AQPDropPod>(GetWorld()))
	{
		FCollisionQueryParams ignored;
		ignored.AddIgnoredActor(this);
		ignored.AddIgnoredActor(pod);
		FHitResult hit;
		const FVector place = pod->GetActorLocation();
		const bool isFar = FVector::DistSquared(place, GetActorLocation()) > FMath::Square(NearEnough);
		drawBox(*pod);
		if (const AQPCrashSiteDebris* const site = pod->GetCrashSiteDebrisActor())
		{
			drawBox(*site);
		}
		if (debugLevel >= 3 || !isFar ||
			!GetWorld()->LineTraceSingleByChannel(hit, GetActorLocation(), place, ECC_Visibility, ignored))
		{
			DrawDebugString(GetWorld(), place, Describe(*pod), nullptr, FColor::White, 0.f);
		}
		if (debugLevel >= 2)
		{
			DrawDebugLine(GetWorld(), GetActorLocation(), place, FColor::Green);
		}
	}
}
