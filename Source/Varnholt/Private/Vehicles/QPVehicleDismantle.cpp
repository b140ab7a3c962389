#include "Vehicles/QPVehicle.h"

#include "Buildables/QPBuildEffectSettings.h"
#include "Buildables/QPDismantleHelpers.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

constexpr float BuildEffectSpeed = 300.f;
constexpr float DismantleEffectSpeed = 1200.f;

bool AQPVehicle::StartMaterialEffect(
	const TSoftClassPtr<UQPMaterialEffect_Build>& type, float speed, void (AQPVehicle::*onEnded)())
{
	if (UQPMaterialEffectComponent* const running = Exchange(mActiveBuildEffect, nullptr))
	{
		running->Stop();
	}
	UQPMaterialEffect_Build* const effect =
		UQPMaterialEffect_Build::Create(this, type, mBuildEffectInstigator, mBuiltWithRecipe, speed);
	if (!effect)
	{
		return false;
	}
	mActiveBuildEffect = effect;
	effect->mOnEffectEnded.AddUObject(this, onEnded);
	effect->RegisterComponent();
	return true;
}

void AQPVehicle::ExecuteBuildEffect()
{
	mIsPlayingBuildEffect = StartMaterialEffect(
		UQPBuildEffectSettings::Get()->mDefaultBuildEffect, BuildEffectSpeed, &AQPVehicle::OnBuildEffectFinished);
}

void AQPVehicle::OnBuildEffectFinished()
{
	mIsPlayingBuildEffect = false;
	mBuildEffectInstigator = nullptr;
}

bool AQPVehicle::CanDismantle_Implementation() const
{
	return !HasActiveDriver() && !mIsPendingDismantle;
}

void AQPVehicle::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	if (HasActiveDriver())
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDVehicleHasDriver::StaticClass());
	}
}

void AQPVehicle::Dismantle_Implementation()
{
	if (Exchange(mIsPendingDismantle, true))
	{
		return;
	}
	if (IsValid(mDriver.Get()))
	{
		// The driver's player has left the game, because vehicles with an active driver cannot be dismantled.
		DriverLeave();
	}
	const APlayerController* const local = GetGameInstance()->GetFirstLocalPlayerController();
	if (AQPCharacterPlayer* const player = local ? local->GetPawn<AQPCharacterPlayer>() : nullptr)
	{
		Execute_StopIsLookedAtForDismantle(this, player);
	}
	// The player who dismantles the vehicle has already received the contents, so the inventories are emptied.
	ForEachComponent<UQPInventoryComponent>(false,
		[](UQPInventoryComponent* inventory)
		{
			inventory->SetLocked(true);
			inventory->Empty();
		});
	NetMulticast_Dismantle();
}

void AQPVehicle::NetMulticast_Dismantle_Implementation()
{
	mIsPendingDismantle = true;
	TurnOffAndDestroy();
	PlayDismantleEffects();
}

void AQPVehicle::TurnOffAndDestroy()
{
	if (HasAuthority())
	{
		SetLifeSpan(2.f);
		SetReplicates(true);
	}
}

void AQPVehicle::SwitchOff()
{
	SetActorEnableCollision(false);
	DisableComponentsSimulatePhysics();
}

void AQPVehicle::PlayDismantleEffects()
{
	mBuildEffectInstigator = nullptr;
	SwitchOff();
	SetActorHiddenInGame(false);
	if (!StartMaterialEffect(
			UQPBuildEffectSettings::Get()->mDefaultDismantleEffect, DismantleEffectSpeed, &AQPVehicle::OnDismantleEffectFinished))
	{
		OnDismantleEffectFinished();
	}
}

void AQPVehicle::OnDismantleEffectFinished()
{
	SetActorHiddenInGame(true);
	// Destroys the vehicle only after an effect. Otherwise, it stays for its life span, so that clients receive NetMulticast_Dismantle.
	if (Exchange(mActiveBuildEffect, nullptr) && HasAuthority())
	{
		DestroyVehicle();
	}
}

void AQPVehicle::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	if (!mIsPendingDismantle)
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, EOutlineColor::OC_DISMANTLE);
	}
}

void AQPVehicle::StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}

// Cost and refund

TSubclassOf<UQPItemDescriptor> AQPVehicle::GetBuiltWithDescriptor() const
{
	const TArray<FItemAmount> products = mBuiltWithRecipe ? UQPRecipe::GetProducts(mBuiltWithRecipe) : TArray<FItemAmount>();
	return products.IsEmpty() ? nullptr : products[0].ItemClass;
}

bool AQPVehicle::CanBeSampled() const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	return mBuiltWithRecipe && recipes && recipes->IsRecipeAvailable(mBuiltWithRecipe);
}

void AQPVehicle::GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const
{
	GetDismantleInventoryReturns(out_refund);
	// Returned even if building is free, because these items were not paid to the build gun. Example: the case of a cart
	GetDismantleBlueprintReturns(out_refund);
	if (!noBuildCostEnabled)
	{
		GetDismantleRefundReturns(out_refund);
	}
	UQPInventoryLibrary::ConsolidateInventoryItems(out_refund);
}

void AQPVehicle::GetDismantleRefundReturns(TArray<FInventoryStack>& out_returns) const
{
	FDismantleHelpers::AppendCost(mBuiltWithRecipe, 1, out_returns);
}

void AQPVehicle::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	FDismantleHelpers::AppendContents(this, out_returns);
}

FVector AQPVehicle::GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const
{
	return FDismantleHelpers::GetRefundSpawnLocationAndArea(this, out_radius);
}

void AQPVehicle::Stat_Cost(TArray<FItemAmount>& out_amounts) const
{
	TArray<FInventoryStack> cost;
	GetDismantleRefundReturns(cost);
	FDismantleHelpers::AppendAmounts(cost, out_amounts);
}

void AQPVehicle::Stat_StockInventory(TArray<FItemAmount>& out_amounts) const
{
	TArray<FInventoryStack> stock;
	GetDismantleInventoryReturns(stock);
	FDismantleHelpers::AppendAmounts(stock, out_amounts);
}
