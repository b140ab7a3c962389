// Shop of the resource sink, and rewards that players get for free

#include "Character/QPCharacterPlayer.h"
#include "DJSONObject.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Logging/MessageLog.h"
#include "Metrovane.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPResourceSinkSettings.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"

TSubclassOf<UQPItemDescriptor> UQPResourceSinkSettings::GetCouponClass()
{
	return Get()->mCouponClass.LoadSynchronous();
}

static bool IsCoupon(const FItemAmount& cost, TSubclassOf<UQPItemDescriptor> coupon)
{
	return cost.ItemClass && coupon && cost.ItemClass->IsChildOf(coupon);
}

int32 AQPResourceSinkSubsystem::GetCostOfSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematics) const
{
	int32 total = 0;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const FItemAmount& cost : UQPSchematic::GetCost(schematic))
		{
			if (IsCoupon(cost, mCouponClass))
			{
				total += cost.Amount;
				continue;
			}
			const FText item = cost.ItemClass ? UQPItemDescriptor::GetItemDescription(cost.ItemClass) : FText();
			FMessageLog(TEXT("Resource sink subsystem"))
				.Warning(FText::FromString(FString::Printf(TEXT("Unsupported cost found (%s) for schematic %s"), *item.ToString(),
					*UQPSchematic::GetSchematicDisplayName(schematic).ToString())));
		}
	}
	return total;
}

bool AQPResourceSinkSubsystem::CanAffordResourceSinkSchematics(
	UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics) const
{
	return playerInventory && GetCostOfSchematics(schematics) <= playerInventory->GetNumItems(mCouponClass);
}

bool AQPResourceSinkSubsystem::CanPurchase(const AQPCharacterPlayer* buyer, TSubclassOf<UQPSchematic> schematic) const
{
	const AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	const AQPPlayerController* const player = buyer ? buyer->GetQPPlayerController() : nullptr;
	// The shop accepts only coupons, so schematics with other costs cannot be purchased.
	return manager && schematic && manager->CanGive(schematic, buyer) &&
		   (UQPSchematic::IsRepeatPurchasesAllowed(schematic) || !manager->IsSchematicPurchased(schematic, player)) &&
		   !UQPSchematic::GetCost(schematic).ContainsByPredicate(
			   [this](const FItemAmount& cost) { return !IsCoupon(cost, mCouponClass); });
}

bool AQPResourceSinkSubsystem::PurchaseResourceSinkSchematics(
	UQPInventoryComponent* playerInventory, const TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	if (!HasAuthority())
	{
		return false;
	}
	AQPCharacterPlayer* const buyer = playerInventory ? playerInventory->GetTypedOuter<AQPCharacterPlayer>() : nullptr;
	TSet<TSubclassOf<UQPSchematic>> once;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		const bool isAgain = once.Contains(schematic) && !UQPSchematic::IsRepeatPurchasesAllowed(schematic);
		if (isAgain || !CanPurchase(buyer, schematic))
		{
			return false;
		}
		once.Add(schematic);
	}
	if (!CanAffordResourceSinkSchematics(playerInventory, schematics))
	{
		return false;
	}
	playerInventory->Remove(mCouponClass, GetCostOfSchematics(schematics));
	AQPSchematicManager::Get(GetWorld())->GiveAccessToSchematics(schematics, buyer);
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		TellOfPurchase(buyer, schematic);
	}
	return true;
}

void AQPResourceSinkSubsystem::TellOfPurchase(const AQPCharacterPlayer* buyer, TSubclassOf<UQPSchematic> schematic) const
{
	if (APlayerController* const player = buyer ? buyer->GetQPPlayerController() : nullptr)
	{
		USignalrySubsystem::Tell(GetGameInstance(), UQPSchematic::GetSchematicUnlockTag(schematic), {player});
		if (UQPSchematic::GetUnlocks(schematic).ContainsByPredicate(
				[](const UQPUnlock* unlock) { return Cast<UQPUnlockTape>(unlock) != nullptr; }))
		{
			USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::PickedUpBoomboxTape, {player});
		}
	}

	const bool isOfShop = UQPSchematic::GetType(schematic) == ESchematicType::EST_ResourceSink;
	UMetrovane* const telemetry = isOfShop ? UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()) : nullptr;
	if (UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr)
	{
		const AQPGameState* const state = AQPGameState::Find(GetWorld());
		event->AddStringField(TEXT("store_type"), TEXT("sinkshop"));
		event->AddStringField(TEXT("item_purchased"), schematic->GetName());
		event->AddStringField(TEXT("currency"), TEXT("coupons"));
		event->AddIntegerField(TEXT("amount"), GetCostOfSchematics({schematic}));
		event->AddIntegerField(TEXT("in_game_time"), state ? state->GetTotalPlayDuration() : -1);
		telemetry->SubmitJSONObject(TEXT("in_game_purchase"), event);
		event->MarkAsGarbage();
	}
}

// Rewards that players get without paying

void AQPResourceSinkSubsystem::TriggerCyberCoupon()
{
	AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	const TSubclassOf<UQPSchematic> reward = UQPResourceSinkSettings::Get()->mCyberCouponSchematic;
	if (!mIsCouponEverSunk && manager && reward)
	{
		manager->GiveAccessToSchematic(reward, nullptr);
		mIsCouponEverSunk = true;
	}
}

void AQPResourceSinkSubsystem::TriggerCustomReward(TSubclassOf<UQPItemDescriptor> item)
{
	AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	const TSubclassOf<UQPSchematic>* const reward = UQPResourceSinkSettings::Get()->mCustomRewards.Find(item);
	if (manager && reward && mNotYetSunkenItemsWithCustomReward.Contains(item))
	{
		manager->GiveAccessToSchematic(*reward, nullptr);
		mSunkenItemsWithCustomReward.Add(item);
		mNotYetSunkenItemsWithCustomReward.Remove(item);
	}
}
