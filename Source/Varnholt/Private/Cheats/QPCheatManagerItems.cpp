// Cheats for the items and the look of players

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Storage/QPCrate.h"

// Items

/** Enlarges the inventory if necessary. Returns false if it does not accept the item. */
static bool GiveStack(UQPInventoryComponent& inventory, const FInventoryStack& stack)
{
	if (!stack.HasItems() || !inventory.IsItemAllowed(stack.Item.GetItemClass()))
	{
		return false;
	}
	for (int32 missing = UQPInventoryLibrary::GetMinNumSlotsForItems({stack});
		 missing > 0 && !inventory.HasEnoughSpaceForStack(stack); --missing)
	{
		inventory.Resize(inventory.GetSizeLinear() + 1);
	}
	return inventory.AddStack(stack) > 0;
}

void UQPCheatManager::GiveItemStacks(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks)
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		Server_GiveItemStacks(body, resource, numberOfStacks);
	}
}

void UQPCheatManager::Server_GiveItemStacks_Implementation(
	AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfStacks)
{
	constexpr int32 MostSlots = 1000;
	UQPInventoryComponent* const inventory = character ? character->GetInventory() : nullptr;
	if (!inventory || !resource)
	{
		return;
	}
	const FInventoryStack stack(UQPItemDescriptor::GetStackSize(resource), resource);
	for (int32 count = 0; count < numberOfStacks && inventory->GetSizeLinear() < MostSlots; ++count)
	{
		if (!GiveStack(*inventory, stack))
		{
			break;
		}
	}
}

void UQPCheatManager::GiveItemsSingle(TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems)
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		Server_GiveItemsSingle(body, resource, numberOfItems);
	}
}

/** Adds the items if there is room for all of them. Otherwise adds none. */
static void GiveIfItFits(UQPInventoryComponent* inventory, TSubclassOf<UQPItemDescriptor> item, int32 count)
{
	if (!inventory || !item || count <= 0)
	{
		return;
	}
	const FInventoryStack stack(count, item);
	if (inventory->HasEnoughSpaceForStack(stack))
	{
		inventory->AddStack(stack);
	}
}

void UQPCheatManager::Server_GiveItemsSingle_Implementation(
	AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource, int32 numberOfItems)
{
	GiveIfItFits(character ? character->GetInventory() : nullptr, resource, numberOfItems);
}

void UQPCheatManager::GiveUploadItemStack(TSubclassOf<UQPItemDescriptor> resource)
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		Server_GiveUploadItemStack(body, resource);
	}
}

void UQPCheatManager::Server_GiveUploadItemStack_Implementation(
	AQPCharacterPlayer* character, TSubclassOf<UQPItemDescriptor> resource)
{
	GiveIfItFits(character ? character->GetUploadInventory() : nullptr, resource, UQPItemDescriptor::GetStackSize(resource));
}

void UQPCheatManager::Server_ClearInventory_Implementation()
{
	if (const AQPCharacterPlayer* const body = GetBody())
	{
		body->GetInventory()->Empty();
	}
}

void UQPCheatManager::Server_CollectAllCrates_Implementation()
{
	const AQPCharacterPlayer* const body = GetBody();
	if (!body)
	{
		return;
	}
	TArray<FInventoryStack> stacks;
	for (const AQPCrate* const crate : TActorRange<AQPCrate>(GetWorld()))
	{
		crate->GetInventory()->GetInventoryStacks(stacks);
		crate->GetInventory()->Empty();
	}
	UQPInventoryLibrary::ConsolidateInventoryItems(stacks);
	for (const FInventoryStack& stack : stacks)
	{
		GiveStack(*body->GetInventory(), stack);
	}
}

// Outfit of the player

static void ChangeLooks(const APlayerController* player, TFunctionRef<void(FPlayerCustomizationData&)> change)
{
	if (AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>())
	{
		FPlayerCustomizationData looks = state->GetPlayerCustomizationData();
		change(looks);
		state->SetPlayerCustomizationData(looks);
	}
}

void UQPCheatManager::SetPlayerCustomizationHelmetDesc(TSubclassOf<UQPPlayerHelmetCustomizationDesc> NewHelmetDesc)
{
	ChangeLooks(
		GetOuterAPlayerController(), [&](FPlayerCustomizationData& looks) { looks.HelmetCustomizationDesc = NewHelmetDesc; });
}

void UQPCheatManager::SetPlayerPrimaryCustomizationColor(const FString& NewColorHex)
{
	ChangeLooks(GetOuterAPlayerController(),
		[&](FPlayerCustomizationData& looks) { looks.PrimaryColor = FLinearColor(FColor::FromHex(NewColorHex)); });
}

void UQPCheatManager::SetPlayerSecondaryCustomizationColor(const FString& NewColorHex)
{
	ChangeLooks(GetOuterAPlayerController(),
		[&](FPlayerCustomizationData& looks) { looks.SecondaryColor = FLinearColor(FColor::FromHex(NewColorHex)); });
}

void UQPCheatManager::SetPlayerDetailCustomizationColor(const FString& NewColorHex)
{
	ChangeLooks(GetOuterAPlayerController(),
		[&](FPlayerCustomizationData& looks) { looks.DetailColor = FLinearColor(FColor::FromHex(NewColorHex)); });
}

// Messages

void UQPCheatManager::NoMessages(bool enabled)
{
	GSuppressAllQPAudioMessages = enabled;
}

bool UQPCheatManager::NoMessages_Get() const
{
	return GSuppressAllQPAudioMessages;
}

void UQPCheatManager::ClearMessageCooldown()
{
	const AQPHUD* const hud = GetHUD();
	if (UQPGameUI* const screen = hud ? hud->GetGameUI() : nullptr)
	{
		screen->ClearMessageCooldown();
	}
}
