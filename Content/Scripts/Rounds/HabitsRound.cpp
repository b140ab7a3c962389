// What the game remembers for a player, wherever the player sits.

#include "Character/QPCharacterPlayer.h"
#include "Items/QPItemCategory.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPShoppingListObject.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	constexpr int32 Hotbar = 2;
	constexpr int32 Slot = 7;

	TSubclassOf<UQPRecipe> GetWish()
	{
		return LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildLowPole"));
	}

	class FHabitsRound : public FSampleRound
	{
	public:
		explicit FHabitsRound(AQPPlayerController* player) : FHabitsRound(player, false) {}

	protected:
		FHabitsRound(AQPPlayerController* player, bool isBack);

	private:
		/** What the game remembers for this player. */
		FString TellOfHabits() const;
	};
	class FHabitsReturnRound : public FHabitsRound
	{
	public:
		explicit FHabitsReturnRound(AQPPlayerController* player) : FHabitsRound(player, true) {}
	};

	const TSampleRoundCommand<FHabitsRound> PlayHabits(
		TEXT("PlayHabitsRound"), TEXT("The same for hotbars, lists and filters: the player sees to them, and leaves."));
	const TSampleRoundCommand<FHabitsReturnRound> PlayHabitsReturn(TEXT("PlayHabitsReturnRound"),
		TEXT("The player comes back to what PlayHabitsRound has left, whatever machine they sit at."));
}

FString FHabitsRound::TellOfHabits() const
{
	const AQPPlayerState& player = *Player->GetPlayerState<AQPPlayerState>();
	const UQPPlayerHotbar* const hotbar = player.GetActiveHotbar();
	const UQPHotbarShortcut* const shortcut = hotbar ? hotbar->GetShortcutAtIndex(Slot) : nullptr;
	TArray<UQPShoppingListObject*> wishes;
	player.GetShoppingListComponent()->GetShoppingListObjects(wishes);
	return FString::Printf(TEXT("keeps %s on hotbar %d; wants %s; folds %s; hides %s; pins %d, notes \"%s\", paints in %s"),
		shortcut ? *shortcut->DescribeShortcut() : TEXT("nothing"), player.GetActiveHotbarIndex(),
		*FString::JoinBy(wishes, TEXT(", "),
			[](const UQPShoppingListObject* wish)
			{ return FString::Printf(TEXT("%d %s"), wish->GetAmount(), *wish->GetShoppingListNameAsString()); }),
		*FString::JoinBy(player.GetCollapsedItemCategories(), TEXT(", "), [](const UClass* type) { return type->GetName(); }),
		*FString::JoinBy(
			player.GetFilteredOutMapTypes(), TEXT(", "), [](ERepresentationType type) { return FString::FromInt(int32(type)); }),
		player.IsCentralStorageItemPinned(Plate()), *player.GetPrivateTodoList(),
		*player.GetCustomColorData().PrimaryColor.ToString());
}

FHabitsRound::FHabitsRound(AQPPlayerController* player, bool isBack) : FSampleRound(player)
{
	if (isBack)
	{
		Steps.Add({TEXT("find everything as it was"),
			[this]
			{
				const UQPPlayerHotbar* const hotbar = Player->GetPlayerState<AQPPlayerState>()->GetActiveHotbar();
				return hotbar && hotbar->GetShortcutAtIndex(Slot);
			},
			[this] { return TellOfHabits(); }});
		return;
	}
	Steps.Add({TEXT("arrange everything"),
		[this]
		{
			AQPPlayerState* const player = Player->GetPlayerState<AQPPlayerState>();
			if (IsFirstTry())
			{
				Player->SetHotbarIndex(Hotbar);
				Player->SetRecipeShortcutOnIndex(GetWish(), Slot, Hotbar);
				NewObject<UQPShoppingListObject_Class>(player->GetShoppingListComponent())->Init(GetWish().Get(), 3);
				player->SetItemCategoryCollapsed(UQPItemDescriptor::GetCategory(Plate()).Get(), true);
				player->SetMapFilter(ERepresentationType::RT_Crate, false);
				player->SetCentralStorageItemPinned(Plate(), true);
				player->SetPlayerCustomizationSlotData({FLinearColor::Green, FLinearColor::Blue});
			}
			const UQPPlayerHotbar* const hotbar = player->GetActiveHotbar();
			return hotbar && hotbar->GetShortcutAtIndex(Slot);
		},
		// Whoever leaves at once keeps the last change, too.
		[this]
		{
			Player->GetPlayerState<AQPPlayerState>()->SetPrivateTodoList(TEXT("More iron"));
			return TellOfHabits();
		}});
}
