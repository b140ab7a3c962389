// List entries for lockers, where players choose outfits and the skins of their tools.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Equipment/QPEquipment.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "ListEntries.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleListWindow.h"

namespace
{
	/** Returns the customizations of type T that the player has unlocked. */
	template <typename T>
	TArray<TSubclassOf<T>> FindOwned(const USampleListWindow& window)
	{
		AQPPlayerController* const player = window.GetBody()->GetQPPlayerController();
		const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(player);
		TArray<TSubclassOf<T>> owned;
		for (const TSubclassOf<UQPPlayerCustomizationDesc>& look :
			unlocks ? unlocks->GetAllCustomizationsAvailable() : TArray<TSubclassOf<UQPPlayerCustomizationDesc>>())
		{
			const TSubclassOf<T> found = look.Get();
			if (found && unlocks->IsCustomizationUnlockedForPlayer(look, player))
			{
				owned.Add(found);
			}
		}
		return owned;
	}

	/** Adds a choice of customizations. `none` is the name of the entry without a customization. */
	template <typename T>
	void AddLooks(USampleListWindow& window, const FString& text, const FString& caption, const TArray<TSubclassOf<T>>& looks,
		TSubclassOf<T> worn, const TCHAR* none, const TFunction<void(TSubclassOf<T>)>& wear)
	{
		TArray<FString> names;
		for (const TSubclassOf<T>& look : looks)
		{
			names.Add(look ? GetItemName(look) : FString(none));
		}
		window.AddChoice(text, {caption, names, looks.Find(worn), [=](int32 index) { wear(looks[index]); }});
	}

	/** Returns the tools in the player's pockets and hands. */
	TArray<TSubclassOf<UQPItemDescriptor>> FindTools(const AQPCharacterPlayer& body)
	{
		TArray<FInventoryStack> stacks;
		body.GetInventory()->GetInventoryStacks(stacks);
		body.GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetInventoryStacks(stacks);
		TArray<TSubclassOf<UQPItemDescriptor>> tools;
		for (const FInventoryStack& stack : stacks)
		{
			if (UQPEquipmentDescriptor::GetEquipmentClass(stack.Item.GetItemClass()))
			{
				tools.AddUnique(stack.Item.GetItemClass());
			}
		}
		return tools;
	}

	void ListSkins(USampleListWindow& window, AQPPlayerState* player)
	{
		using FSkin = UQPPlayerEquipmentSkinCustomizationDesc;
		const TArray<TSubclassOf<FSkin>> owned = FindOwned<FSkin>(window);
		for (const TSubclassOf<UQPItemDescriptor>& item : FindTools(*window.GetBody()))
		{
			const TSubclassOf<AQPEquipment> tool = UQPEquipmentDescriptor::GetEquipmentClass(item);
			TArray<TSubclassOf<FSkin>> skins = {nullptr};
			skins.Append(owned.FilterByPredicate(
				[tool](const TSubclassOf<FSkin>& skin) { return FSkin::IsSkinSupportedForEquipment(skin, tool); }));
			if (skins.Num() > 1)
			{
				const FString name = GetItemName(item);
				AddLooks<FSkin>(window, TEXT("Look of your ") + name, TEXT("Skin of ") + name, skins,
					player->GetCurrentSkinDescForEquipment(tool), TEXT("Standard"),
					[=](TSubclassOf<FSkin> skin) { player->SetPlayerEquipmentCustomizationData(tool, skin); });
			}
		}
	}

	void ListLocker(USampleListWindow* window)
	{
		AQPPlayerState* const player = window->GetBody()->GetControllingPlayerState();
		if (!player)
		{
			return;
		}
		const auto change = [player](const TFunction<void(FPlayerCustomizationData&)>& changeLook)
		{
			FPlayerCustomizationData look = player->GetPlayerCustomizationData();
			changeLook(look);
			player->SetPlayerCustomizationData(look);
		};
		const FPlayerCustomizationData& look = player->GetPlayerCustomizationData();
		using FHelmet = UQPPlayerHelmetCustomizationDesc;
		AddLooks<FHelmet>(*window, TEXT("Your helmet"), TEXT("Helmet"), FindOwned<FHelmet>(*window), look.HelmetCustomizationDesc,
			TEXT(""),
			[=](TSubclassOf<FHelmet> helmet)
			{ change([helmet](FPlayerCustomizationData& changed) { changed.HelmetCustomizationDesc = helmet; }); });
		const struct
		{
			const TCHAR* Text;
			const TCHAR* Caption;
			FLinearColor FPlayerCustomizationData::*Color;
		} colors[] = {
			{TEXT("Main color of your suit"), TEXT("Dye suit"), &FPlayerCustomizationData::PrimaryColor},
			{TEXT("Second color of your suit"), TEXT("Dye sleeves"), &FPlayerCustomizationData::SecondaryColor},
			{TEXT("Color of its seams"), TEXT("Dye seams"), &FPlayerCustomizationData::DetailColor},
		};
		for (const auto& [text, caption, member] : colors)
		{
			AddColorLine(*window, text, caption, look.*member,
				[=, color = member](const FLinearColor& wanted)
				{ change([=](FPlayerCustomizationData& changed) { changed.*color = wanted; }); });
		}
		using FTrinket = UQPPlayerTrinketCustomizationDesc;
		TArray<TSubclassOf<FTrinket>> trinkets = FindOwned<FTrinket>(*window);
		trinkets.Insert(nullptr, 0);
		AddLooks<FTrinket>(*window, TEXT("A small decoration for your weapons"), TEXT("Trinket"), trinkets,
			look.TrinketCustomizationDesc, TEXT("Nothing"),
			[=](TSubclassOf<FTrinket> trinket)
			{ change([trinket](FPlayerCustomizationData& changed) { changed.TrinketCustomizationDesc = trinket; }); });
		ListSkins(*window, player);
	}

	const FScriptBodyRegistration LockerList(TEXT("Locker.List"), MakeScriptBody(&ListLocker));
}
