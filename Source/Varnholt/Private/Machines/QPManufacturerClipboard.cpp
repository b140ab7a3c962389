#include "Machines/QPManufacturerClipboard.h"

#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPPowerShardDescriptor.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "UObject/Package.h"
#include "VarnholtLog.h"

static TMap<EPowerShardType, FPowerShardRequest> MakeRequests(float potential, float productionBoost,
	TSubclassOf<UQPPowerShardDescriptor> overclockingShard, TSubclassOf<UQPPowerShardDescriptor> productionBoostShard)
{
	return {{EPowerShardType::PST_Overclock, {overclockingShard, potential}},
		{EPowerShardType::PST_ProductionBoost, {productionBoostShard, productionBoost}}};
}

TSubclassOf<UQPFactoryClipboardSettings> AQPBuildableManufacturer::GetClipboardSettingsClass_Implementation()
{
	return UQPManufacturerClipboardSettings::StaticClass();
}

UQPFactoryClipboardSettings* AQPBuildableManufacturer::CopySettings_Implementation()
{
	if (!HasAuthority())
	{
		if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPManufacturerClipboardRCO>(GetWorld()))
		{
			calls->Server_CopySettings(this);
		}
		return nullptr;
	}
	UQPManufacturerClipboardSettings* const settings = NewObject<UQPManufacturerClipboardSettings>(GetTransientPackage());
	settings->mRecipe = mCurrentRecipe;
	settings->mTargetPotential = GetPendingPotential();
	settings->mTargetProductionBoost = GetPendingProductionBoost();
	const auto findShard = [this](EPowerShardType type)
	{
		TArray<int32> slots;
		GetSlotsForPowerShardType(type, slots);
		FInventoryStack stack;
		const bool hasAny = mInventoryPotential && !slots.IsEmpty() && mInventoryPotential->GetStackFromIndex(slots[0], stack) &&
							stack.HasItems();
		return TSubclassOf<UQPPowerShardDescriptor>(hasAny ? stack.Item.ItemClass.Get() : nullptr);
	};
	settings->mOverclockingShardDescriptor = findShard(EPowerShardType::PST_Overclock);
	settings->mProductionBoostShardDescriptor = findShard(EPowerShardType::PST_ProductionBoost);
	UE_LOG(LogFactory, Verbose, TEXT("AQPBuildableManufacturer::CopySettings Target potential %f"), settings->mTargetPotential);
	return settings;
}

bool AQPBuildableManufacturer::PasteSettings_Implementation(UQPFactoryClipboardSettings* clipboard)
{
	UQPManufacturerClipboardSettings* const settings = Cast<UQPManufacturerClipboardSettings>(clipboard);
	auto* const calls = UQPRemoteCallObject::FindLocal<UQPManufacturerClipboardRCO>(GetWorld());
	AQPCharacterPlayer* const player = calls ? calls->GetOwnerPlayerCharacter() : nullptr;
	if (!settings || !player)
	{
		return false;
	}
	TMap<EPowerShardType, float> reachable;
	TryFillPotentialInventory(player,
		MakeRequests(settings->mTargetPotential, settings->mTargetProductionBoost, settings->mOverclockingShardDescriptor,
			settings->mProductionBoostShardDescriptor),
		reachable, true);
	settings->mReachablePotential = reachable.FindRef(EPowerShardType::PST_Overclock);
	settings->mReachableProductionBoost = reachable.FindRef(EPowerShardType::PST_ProductionBoost);
	calls->Server_PasteSettings(this, player, settings->mRecipe, settings->mTargetPotential, settings->mTargetProductionBoost,
		settings->mOverclockingShardDescriptor, settings->mProductionBoostShardDescriptor);
	return true;
}

void UQPManufacturerClipboardRCO::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPManufacturerClipboardRCO, mForceNetField_UQPManufacturerClipboardRCO, COND_InitialOnly);
}

QP_SERVER_CALL(UQPManufacturerClipboardRCO, Server_CopySettings).WithBuildGun();
void UQPManufacturerClipboardRCO::Server_CopySettings_Implementation(AQPBuildableManufacturer* manufacturer)
{
	const UQPManufacturerClipboardSettings* const settings =
		IsValid(manufacturer)
			? Cast<UQPManufacturerClipboardSettings>(IQPFactoryClipboardInterface::Execute_CopySettings(manufacturer))
			: nullptr;
	if (settings)
	{
		Client_KeepSettings(manufacturer, settings->mRecipe, settings->mTargetPotential, settings->mTargetProductionBoost,
			settings->mOverclockingShardDescriptor, settings->mProductionBoostShardDescriptor);
	}
}

void UQPManufacturerClipboardRCO::Client_KeepSettings_Implementation(AQPBuildableManufacturer* manufacturer,
	TSubclassOf<UQPRecipe> recipe, float targetPotential, float targetProductionBoost,
	TSubclassOf<UQPPowerShardDescriptor> overclockingShard, TSubclassOf<UQPPowerShardDescriptor> productionBoostShard)
{
	AQPPlayerState* const player = GetOwnerPlayerController()->GetPlayerState<AQPPlayerState>();
	if (!player || !IsValid(manufacturer))
	{
		return;
	}
	UQPManufacturerClipboardSettings* const settings = NewObject<UQPManufacturerClipboardSettings>(GetTransientPackage());
	settings->mRecipe = recipe;
	settings->mTargetPotential = targetPotential;
	settings->mTargetProductionBoost = targetProductionBoost;
	settings->mOverclockingShardDescriptor = overclockingShard;
	settings->mProductionBoostShardDescriptor = productionBoostShard;
	player->KeepCopiedSettings(manufacturer, settings);
}

QP_SERVER_CALL(UQPManufacturerClipboardRCO, Server_PasteSettings).WithBuildGun();
void UQPManufacturerClipboardRCO::Server_PasteSettings_Implementation(AQPBuildableManufacturer* manufacturer,
	AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> recipe, float targetPotential, float targetProductionBoost,
	TSubclassOf<UQPPowerShardDescriptor> overclockingShard, TSubclassOf<UQPPowerShardDescriptor> productionBoostShard)
{
	if (player != GetOwnerPlayerCharacter() || !IsValid(manufacturer))
	{
		return;
	}
	manufacturer->ChangeRecipeFor(player, recipe);
	TMap<EPowerShardType, float> reached;
	if (manufacturer->TryFillPotentialInventory(player,
			MakeRequests(targetPotential, targetProductionBoost, overclockingShard, productionBoostShard), reached, false))
	{
		manufacturer->SetPendingProductionBoost(reached.FindChecked(EPowerShardType::PST_ProductionBoost));
		manufacturer->SetPendingPotential(reached.FindChecked(EPowerShardType::PST_Overclock));
	}
}
