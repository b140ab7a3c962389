// Rounds of a simulated player (SampleRound.h) for settings that the game saves for each player and restores on any computer.

#include "Character/QPCharacterPlayer.h"
#include "Holograms/QPHologram.h"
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
		return LoadSample<UQPRecipe>(TEXT("Building/Recipe_CraftingBench"));
	}
	FString GetWishName()
	{
		return UQPRecipe::GetRecipeName(GetWish()).ToString();
	}

	class FHabitsRound : public FSampleRound
	{
	public:
		explicit FHabitsRound(AQPPlayerController* player) : FHabitsRound(player, false) {}

	protected:
		FHabitsRound(AQPPlayerController* player, bool isBack);

	private:
		/** Returns the saved settings of this player as text. */
		FString TellOfHabits() const;
	};
	class FHabitsReturnRound : public FHabitsRound
	{
	public:
		explicit FHabitsReturnRound(AQPPlayerController* player) : FHabitsRound(player, true) {}
	};

	const TSampleRoundCommand<FHabitsRound> PlayHabits(
		TEXT("PlayHabitsRound"), TEXT("Lets your character set up hotbars, lists and filters, and leave the game."));
	const TSampleRoundCommand<FHabitsReturnRound> PlayHabitsReturn(
		TEXT("PlayHabitsReturnRound"), TEXT("Checks whether the hotbars, lists and filters of PlayHabitsRound are still there."));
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
		Steps.Add({TEXT("finds everything as it was"),
			[this]
			{
				const UQPPlayerHotbar* const hotbar = Player->GetPlayerState<AQPPlayerState>()->GetActiveHotbar();
				return hotbar && hotbar->GetShortcutAtIndex(Slot);
			},
			[this] { return TellOfHabits(); }});
		return;
	}
	const auto getState = [this] { return Player->GetPlayerState<AQPPlayerState>(); };
	PlanTakingHotbar(Hotbar);
	Steps.Add({TEXT("puts something on it"), [this, getState]
		{
			// First selects the recipe in the build gun. Then Y and a number key put it into that hotbar slot.
			const UQPPlayerHotbar* const hotbar = getState()->GetActiveHotbar();
			const bool isThere = hotbar && hotbar->GetShortcutAtIndex(Slot);
			const AQPHologram* const preview = GetPreview();
			if (!isThere && !(preview && preview->GetRecipe() == GetWish()))
			{
				TakeIntoGun(GetWishName());
				return false;
			}
			Hold(EKeys::Y, !isThere);
			if (!isThere)
			{
				Tap(EKeys::Eight);
			}
			return isThere && PutGunAway();
		}});
	const auto plan = [this](const TCHAR* name, const FKey& key, TFunction<bool()> isDone, TFunction<void()> press)
	{
		Steps.Add({name, [this, key, isDone, press]
			{
				if (!isDone() && OpenOwn(key))
				{
					press();
				}
				return isDone();
			}});
	};
	plan(
		TEXT("wishes for three of it"), EKeys::O,
		[getState]
		{
			TArray<UQPShoppingListObject*> wishes;
			getState()->GetShoppingListComponent()->GetShoppingListObjects(wishes);
			return !wishes.IsEmpty() && wishes[0]->GetAmount() == 3;
		},
		[this] { Choose(TEXT("Wish for"), GetWishName()); });
	plan(
		TEXT("pins plates"), EKeys::O, [getState] { return getState()->IsCentralStorageItemPinned(Plate()); },
		[this]
		{
			if (!Click(TEXT("Pin Iron Plate")))
			{
				Choose(TEXT("Look up"), TEXT("Iron Plate"));
			}
		});
	plan(
		TEXT("looks up no parts any more"), EKeys::O, [getState] { return !getState()->GetCollapsedItemCategories().IsEmpty(); },
		[this] { Choose(TEXT("Leave out"), UQPCategory::GetCategoryName(UQPItemDescriptor::GetCategory(Plate())).ToString()); });
	plan(
		TEXT("mixes a color"), EKeys::O,
		[getState] { return getState()->GetCustomColorData().PrimaryColor.Equals(FLinearColor::Green); },
		[this] { WriteBeside(TEXT("Mix first color"), TEXT("00FF00")); });
	Steps.Add({TEXT("closes the book"), [this] { return CloseWindow(); }});
	plan(
		TEXT("sees no crates on the map"), EKeys::M, [getState] { return !getState()->GetFilteredOutMapTypes().IsEmpty(); },
		[this] { Choose(TEXT("Hide"), TEXT("Belongings")); });
	Steps.Add({TEXT("closes the map"), [this] { return CloseWindow(); }});
	// Comes last, to test that a change right before leaving is saved too.
	Steps.Add({TEXT("writes a note"),
		[this, getState]
		{
			if (OpenOwn(EKeys::O))
			{
				WriteBeside(TEXT("Note for me"), TEXT("More iron"));
			}
			return getState()->GetPrivateTodoList() == TEXT("More iron");
		},
		[this] { return TellOfHabits(); }});
}
