// Entries of the radial menus: emotes, hotbar and tools.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "ListEntries.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleRequests.h"
#include "SampleWheel.h"

namespace
{
	/** Returns the unlocked emotes, in the order of the number keys. */
	TArray<TSubclassOf<UQPEmote>> FindEmotes(const UQPInteractWidget& wheel)
	{
		TArray<TSubclassOf<UQPEmote>> emotes;
		if (const AQPUnlockSubsystem* const progress = AQPUnlockSubsystem::Get(wheel.GetWorld()))
		{
			progress->GetUnlockedEmotes(emotes);
		}
		return emotes;
	}

	void TellEmotes(USampleWheel* wheel)
	{
		TArray<FString> names;
		for (const TSubclassOf<UQPEmote>& emote : FindEmotes(*wheel))
		{
			names.Add(UQPEmote::GetEmoteName(emote).ToString());
		}
		wheel->ShowPlaces(names);
	}

	bool ChooseEmote(USampleWheel* wheel, int32 index)
	{
		AQPCharacterPlayer* const body = wheel->GetOwningPlayerPawn<AQPCharacterPlayer>();
		const TArray<TSubclassOf<UQPEmote>> emotes = FindEmotes(*wheel);
		if (!body || !emotes.IsValidIndex(index))
		{
			return false;
		}
		body->PlayEmote(emotes[index]);
		return true;
	}

	/** Lists the shortcuts. Players select them with the number keys. */
	void TellHotbar(USampleWheel* wheel)
	{
		TArray<UQPHotbarShortcut*> shortcuts;
		if (const AQPPlayerController* const player = wheel->GetOwningPlayer<AQPPlayerController>())
		{
			player->GetCurrentShortcutsInSlots(shortcuts);
		}
		TArray<FString> names;
		for (const UQPHotbarShortcut* const shortcut : shortcuts)
		{
			names.Add(GetShortcutName(shortcut));
		}
		wheel->ShowPlaces(names);
	}

	/** Returns the names of the items in the hand slots. An empty slot has an empty name. */
	TArray<FString> FindTools(const UQPInteractWidget& wheel)
	{
		const AQPCharacterPlayer* const body = wheel.GetOwningPlayerPawn<AQPCharacterPlayer>();
		const UQPInventoryComponentEquipment* const hands = body ? body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS) : nullptr;
		TArray<FString> names;
		for (int32 slot = 0; hands && slot < hands->GetSizeLinear(); ++slot)
		{
			const FInventoryStack& stack = hands->GetStackFromIndex(slot);
			names.Add(stack.HasItems() ? GetItemName(stack.Item.GetItemClass()) : FString());
		}
		return names;
	}

	bool ChooseTool(USampleWheel* wheel, int32 index)
	{
		const TArray<FString> tools = FindTools(*wheel);
		USampleRequests* const requests = USampleRequests::Get(wheel->GetOwningPlayerPawn<AQPCharacterPlayer>());
		if (!requests || !tools.IsValidIndex(index))
		{
			return false;
		}
		// Returns true for an empty slot too. Otherwise the same number key would also select a slot of the hotbar.
		if (!tools[index].IsEmpty())
		{
			requests->Server_TakeInHand(index);
		}
		return true;
	}

	const FScriptBodyRegistration Emotes(TEXT("Emotes.Tell"), MakeScriptBody(&TellEmotes));
	const FScriptBodyRegistration Emote(TEXT("Emotes.Choose"), MakeScriptBody(&ChooseEmote));
	const FScriptBodyRegistration Hotbar(TEXT("Hotbar.Tell"), MakeScriptBody(&TellHotbar));
	const FScriptBodyRegistration Tools(
		TEXT("Tools.Tell"), MakeScriptBody([](USampleWheel* wheel) { wheel->ShowPlaces(FindTools(*wheel)); }));
	const FScriptBodyRegistration Tool(TEXT("Tools.Choose"), MakeScriptBody(&ChooseTool));
}
