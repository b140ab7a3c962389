// List entries for the player's inventory: pockets, equipment, and the storage that all players share.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Inventory/QPInventoryComponentTrash.h"
#include "ListEntries.h"
#include "Player/QPPlayerState.h"
#include "SampleListWindow.h"
#include "Storage/QPCentralStorageSubsystem.h"

namespace
{
	/** Lists all stacks of one item as a single entry. */
	void ListKind(USampleListWindow* window, TSubclassOf<UQPItemDescriptor> item)
	{
		const AQPCharacterPlayer* const body = window->GetBody();
		UQPInventoryComponent* const pockets = body->GetInventory();
		const FString name = GetItemName(item);
		TArray<USampleListWindow::FButton> buttons;
		if (const UQPInventoryComponentEquipment* const place = USampleRequests::FindPlaceToWear(*body, item))
		{
			const bool isHeld = place->GetEquipmentSlotEnum() == EEquipmentSlot::ES_ARMS;
			buttons.Add({(isHeld ? TEXT("Hold ") : TEXT("Put on ")) + name, [=] { window->Ask()->Server_PutOn(item); }});
		}
		const TArray<int32> stacks = USampleRequests::FindStacks(*pockets, item);
		// Items with a state of their own, such as a loaded weapon, cannot be put into the shared storage.
		const bool isShareable =
			stacks.ContainsByPredicate([pockets](int32 index) { return !pockets->GetStackFromIndex(index).Item.HasState(); });
		UQPInventoryComponent* const upload = body->GetUploadInventory();
		if (isShareable && upload && upload->GetSizeLinear() > 0)
		{
			buttons.Add({TEXT("Share ") + name,
				[=]
				{
					if (CheckRoom(*window, upload, item))
					{
						window->Ask()->Server_TakeAll(pockets, upload, item);
					}
				},
				USampleListWindow::EFocus::Stays, TEXT("Share")});
		}
		const int32* const splittable =
			stacks.FindByPredicate([pockets](int32 index) { return pockets->CanSplitStackAtIdx(index); });
		if (splittable)
		{
			const int32 index = *splittable;
			const int32 half = pockets->GetStackFromIndex(index).NumItems / 2;
			buttons.Add({TEXT("Split ") + name, [=] { window->Ask()->Server_SplitStack(pockets, index, half); }});
		}
		buttons.Add({TEXT("Drop ") + name, [=] { window->Ask()->Server_Drop(item); }});
		if (const UQPInventoryComponentTrash* const trash = body->GetTrashSlot(); trash && trash->IsValidItem(item))
		{
			buttons.Add({TEXT("Throw away ") + name, [=] { window->Ask()->Server_ThrowAway(item); }});
		}
		const FString amount = TellAmount(item, pockets->GetNumItems(item));
		window->Add(stacks.Num() > 1 ? FString::Printf(TEXT("%s in %d stacks. \"Drop\" takes the one with %d"), *amount,
										   stacks.Num(), pockets->GetStackFromIndex(stacks[0]).NumItems)
									 : amount,
			buttons);
	}

	/** Lets the player choose what the tool consumes, if it supports several items. */
	void ListConsumables(USampleListWindow* window, const FString& name, AQPEquipment* tool)
	{
		TArray<TSubclassOf<UQPItemDescriptor>> kinds;
		tool->GetSupportedConsumableTypes(kinds);
		if (kinds.Num() < 2)
		{
			return;
		}
		USampleListWindow::FChoice choice;
		choice.Caption = name + TEXT(" burns");
		for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
		{
			choice.Options.Add(GetItemName(kind));
		}
		choice.Chosen = kinds.Find(tool->GetSelectedConsumableType());
		choice.Choose = [=](int32 index) { tool->SetSelectedConsumableType(kinds[index]); };
		window->AddChoice(TEXT("Choose which fuel it uses first"), MoveTemp(choice));
	}

	void ListWorn(USampleListWindow* window)
	{
		const AQPCharacterPlayer* const body = window->GetBody();
		for (const EEquipmentSlot place : {EEquipmentSlot::ES_ARMS, EEquipmentSlot::ES_BACK, EEquipmentSlot::ES_LEGS,
				 EEquipmentSlot::ES_HEAD, EEquipmentSlot::ES_BODY})
		{
			UQPInventoryComponentEquipment* const slots = body->GetEquipmentSlot(place);
			if (!slots)
			{
				continue;
			}
			ListItems(
				*window, slots, body->GetInventory(), place == EEquipmentSlot::ES_ARMS ? TEXT("Put away") : TEXT("Take off"));
			if (AQPEquipment* const tool = slots->GetEquipmentInSlot(); tool && slots->IsValidIndex(slots->GetActiveIndex()))
			{
				ListConsumables(window, GetItemName(slots->GetStackFromIndex(slots->GetActiveIndex()).Item.GetItemClass()), tool);
			}
		}
	}

	/** Tells which items are being uploaded, and which are still waiting. Items are uploaded one kind after the other. */
	void TellWhatWaits(USampleListWindow* window, const UQPInventoryComponent& upload, const AQPCentralStorageSubsystem& storage)
	{
		FString first;
		// Names of the waiting items. Each item is listed only once, even if it has several stacks.
		TArray<FString> waiting;
		for (int32 slot = 0; slot < upload.GetSizeLinear(); ++slot)
		{
			const TSubclassOf<UQPItemDescriptor> item = upload.GetStackFromIndex(slot).Item.GetItemClass();
			if (!item)
			{
				continue;
			}
			const FString name = GetItemName(item);
			if (!storage.CanUploadItemsToCentralStorage(item))
			{
				waiting.AddUnique(name + TEXT(" waits, because the shared storage has no room for more of it"));
			}
			else if (first.IsEmpty())
			{
				first = name;
			}
			else if (name != first)
			{
				waiting.AddUnique(FString::Printf(TEXT("%s waits until all %s has been sent"), *name, *first));
			}
		}
		if (!first.IsEmpty())
		{
			window->Add(first + TEXT(" is being sent to the shared storage, one by one. All players can use what is there"));
		}
		for (const FString& line : waiting)
		{
			window->Add(line);
		}
	}

	void ListStorage(USampleListWindow* window)
	{
		const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(window->GetWorld());
		if (UQPInventoryComponent* const upload = window->GetBody()->GetUploadInventory())
		{
			ListItems(*window, upload, window->GetBody()->GetInventory(), TEXT("Keep"));
			if (storage)
			{
				TellWhatWaits(window, *upload, *storage);
			}
		}
		TArray<FItemAmount> items;
		if (storage)
		{
			storage->GetAllItemsFromCentralStorage(items);
		}
		if (AQPPlayerState* const player = window->GetOwningPlayer()->GetPlayerState<AQPPlayerState>();
			player && !items.IsEmpty())
		{
			const bool isPocketsFirst = player->GetTakeFromInventoryBeforeCentralStorage();
			const TCHAR* const other = isPocketsFirst ? TEXT("Pay from shared storage first") : TEXT("Pay from inventory first");
			window->Add(isPocketsFirst ? TEXT("You pay with items from your inventory first")
									   : TEXT("You pay with items from the shared storage first"),
				{{other, [=] { player->SetTakeFromInventoryBeforeCentralStorage(!isPocketsFirst); }},
					{TEXT("Sort shared storage"), [=] { window->Ask()->Server_SortShared(); }}});
			items.StableSort([player](const FItemAmount& a, const FItemAmount& b)
				{ return player->IsCentralStorageItemPinned(a.ItemClass) && !player->IsCentralStorageItemPinned(b.ItemClass); });
		}
		for (const FItemAmount& item : items)
		{
			if (item.Amount > 0 && item.ItemClass)
			{
				const bool isFull = !storage->CanUploadItemsToCentralStorage(item.ItemClass);
				window->Add(TEXT("Shared storage: ") + TellItems({item}) + (isFull ? TEXT(" (full)") : TEXT("")),
					{{TEXT("Fetch ") + GetItemName(item.ItemClass),
						[window, kind = item.ItemClass]
						{
							if (CheckRoom(*window, window->GetBody()->GetInventory(), kind))
							{
								window->Ask()->Server_Fetch(kind);
							}
						},
						USampleListWindow::EFocus::Stays, TEXT("Fetch")}});
			}
		}
	}

	void ListInventory(USampleListWindow* window)
	{
		UQPInventoryComponent* const pockets = window->GetBody()->GetInventory();
		TArray<FInventoryStack> stacks;
		pockets->GetInventoryStacks(stacks);
		TArray<TSubclassOf<UQPItemDescriptor>> kinds;
		for (const FInventoryStack& stack : stacks)
		{
			if (stack.HasItems())
			{
				kinds.AddUnique(stack.Item.GetItemClass());
			}
		}
		window->Add(FString::Printf(TEXT("%d of %d inventory slots are used"), stacks.Num(), pockets->GetSizeLinear()),
			{{TEXT("Sort"), [=] { window->Ask()->Server_Sort(pockets); }}});
		const AGameStateBase* const game = window->GetWorld()->GetGameState();
		if (game && game->PlayerArray.Num() > 1)
		{
			window->Add(TEXT("To give something to another player, drop it. Everybody can pick it up"));
		}
		for (const TSubclassOf<UQPItemDescriptor>& kind : kinds)
		{
			ListKind(window, kind);
		}
		ListWorn(window);
		ListStorage(window);
	}

	const FScriptBodyRegistration Pockets(TEXT("Pockets.List"), MakeScriptBody(&ListInventory));
}
