#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerState.h"
#include "Recipes/QPRecipe.h"
#include "UObject/Property.h"

// If a player leaves the game with the same items as at the start, and near the start, the character is removed. If the player has not
// changed anything else either, the player state is deleted, too. In doubt, both are kept.

static TArray<FInventoryStack> ListBelongings(const AActor& body)
{
	TArray<FInventoryStack> stacks;
	body.ForEachComponent<UQPInventoryComponent>(
		false, [&stacks](const UQPInventoryComponent* inventory) { inventory->GetInventoryStacks(stacks); });
	return stacks;
}

/** Returns true if a saved property differs from its default. Ignores members of `object` whose addresses are in `exceptions`. */
static bool HasChanged(const UObject& object, const TSet<const void*>& exceptions)
{
	for (const FProperty* const property : TFieldIterator<FProperty>(object.GetClass()))
	{
		if (property->HasAnyPropertyFlags(CPF_SaveGame) &&
			!exceptions.Contains(property->ContainerPtrToValuePtr<void>(&object)) &&
			!property->Identical_InContainer(&object, object.GetClass()->GetDefaultObject()))
		{
			return true;
		}
	}
	return false;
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

bool AQPPlayerState::HasNothingOfTheirOwn() const
{
	// Compares the recipes in the hotbars with the default recipes.
	TArray<TSubclassOf<UQPRecipe>> recipes;
	for (const UQPPlayerHotbar* const hotbar : mPlayerHotbars)
	{
		for (const UQPHotbarShortcut* const shortcut : hotbar->GetAllShortcuts())
		{
			if (const UQPRecipeShortcut* const building = Cast<UQPRecipeShortcut>(shortcut))
			{
				recipes.Add(building->GetRecipe());
			}
		}
	}
	// Ignores changes of these members, because they get their values when a player joins, before the player has done anything.
	const TSet<const void*> given = {&mPlayerHotbars, &mOwnedPawn, &mClientIdentityInfo, &mPlayerRules, &mKeepInventoryMode,
		&mHasReceivedInitialItems, &mNumArmSlots, &mNumObservedInventorySlots, &mTakeFromInventoryBeforeCentralStorage,
		&mPlayerCustomizationData, &mCustomColorData, &mNewRecipes, &mPlayedMessages, &mVisitedAreas, &mShoppingListComponent,
		&mOpenedWidgetsPersistent, &mRememberedFirstTimeEquipmentClasses};
	return recipes == mDefaultRecipeShortcuts && !HasChanged(*this, given) && !HasChanged(*mShoppingListComponent, {});
}
