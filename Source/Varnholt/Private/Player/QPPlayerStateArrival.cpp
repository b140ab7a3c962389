#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerState.h"

// If a player leaves the game with the same items as at the start, and near the start, the character is removed. In doubt, it is kept.

static TArray<FInventoryStack> ListBelongings(const AActor& body)
{
	TArray<FInventoryStack> stacks;
	body.ForEachComponent<UQPInventoryComponent>(
		false, [&stacks](const UQPInventoryComponent* inventory) { inventory->GetInventoryStacks(stacks); });
	return stacks;
}

void AQPPlayerState::RememberArrival()
{
	if (const APawn* const body = GetOwnedPawn())
	{
		mArrivalPlace = body->GetActorLocation();
		mArrivalItems = ListBelongings(*body);
	}
}

bool AQPPlayerState::IsBodyAsItCame() const
{
	constexpr double AFewSteps = 2000;
	const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(GetOwnedPawn());
	if (!mArrivalPlace.IsSet() || !IsValid(body) || !body->IsAliveAndWell() || body->IsDrivingVehicle() || body->IsHeld() ||
		body->GetQPMovementComponent()->IsInHyperPipe() || FVector::Dist(*mArrivalPlace, body->GetActorLocation()) > AFewSteps)
	{
		return false;
	}
	const TArray<FInventoryStack> belongings = ListBelongings(*body);
	for (int32 index = 0; index < FMath::Max(belongings.Num(), mArrivalItems.Num()); ++index)
	{
		if (!belongings.IsValidIndex(index) || !mArrivalItems.IsValidIndex(index) ||
			!belongings[index].IsLike(mArrivalItems[index]))
		{
			return false;
		}
	}
	return true;
}
