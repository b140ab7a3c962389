#include "Recipes/QPWorkBench.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Interface/QPManufacturingButton.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "VarnholtLog.h"

bool GCheatTurboProductionMode = false;

UQPWorkBench::UQPWorkBench()
{
	SetIsReplicatedByDefault(true);
}

void UQPWorkBench::SetRecipe(TSubclassOf<UQPRecipe> recipe)
{
	if (!recipe)
	{
		mCurrentRecipe = nullptr;
		return;
	}
	const UQPRecipe* const defaultRecipe = recipe.GetDefaultObject();
	check(defaultRecipe);
	if (defaultRecipe->GetProducts().Num() != 1)
	{
		UE_LOG(LogGame, Warning,
			TEXT("%s::SetRecipe( %s ): Number of products for a recipe must be one, multiple products are not supported."),
			*GetName(), *recipe->GetName());
		return;
	}
	mCurrentRecipe = recipe;
	mCurrentManufacturingProgress = 0.f;
	mRecipeRate = 1.f / defaultRecipe->GetManualManufacturingDuration();
	mRecipeDuration = defaultRecipe->GetManualManufacturingDuration() / mManufacturingSpeed;
}

bool UQPWorkBench::CanProduce(TSubclassOf<UQPRecipe> recipe, UQPInventoryComponent* inventory) const
{
	if (!recipe || !inventory)
	{
		return false;
	}
	const UQPRecipe* const defaultRecipe = recipe.GetDefaultObject();
	check(defaultRecipe);
	const TArray<FItemAmount>& products = defaultRecipe->GetProducts();
	if (!products.IsEmpty() && !inventory->HasEnoughSpaceForStack(FInventoryStack(products[0].Amount, products[0].ItemClass)))
	{
		return false;
	}
	const AQPCentralStorageSubsystem* const centralStorage = AQPCentralStorageSubsystem::Get(GetWorld());
	for (const FItemAmount& ingredient : defaultRecipe->GetOwnIngredients())
	{
		const int32 stored = centralStorage ? centralStorage->GetNumItemsFromCentralStorage(ingredient.ItemClass) : 0;
		if (stored + inventory->GetNumItems(ingredient.ItemClass) < ingredient.Amount)
		{
			return false;
		}
	}
	return true;
}

void UQPWorkBench::Produce(float deltaTime)
{
	if (CanProduce(mCurrentRecipe, GetInventory()))
	{
		TickProducing(deltaTime);
	}
}

void UQPWorkBench::SetupManufacturingButton(UQPManufacturingButton* button)
{
	mManufacturingButton = button;
	if (button)
	{
		button->SetHoldTime(mHoldProduceTime);
	}
}

void UQPWorkBench::TickProducing(float deltaTime)
{
	const AQPGameState* const gameState = GCheatTurboProductionMode ? AQPGameState::Find(GetWorld()) : nullptr;
	const float speed = gameState ? gameState->GetTurboModeMultiplier() : 1.f;
	mCurrentManufacturingProgress += deltaTime / mRecipeDuration * mCurrentFatigue * speed;
	if (mCurrentManufacturingProgress < 1.f || !GetInventory())
	{
		return;
	}
	CraftComplete();
	UpdateFatigueMultiplier(false);
	mCurrentManufacturingProgress = 0.f;
	if (AQPPlayerState* const player = GetUserState())
	{
		player->Client_OnRecipeConstructed(mCurrentRecipe, 1);
	}
}

void UQPWorkBench::UpdateFatigueMultiplier(bool countExtraFatigue)
{
	mCurrentFatigue = FMath::Pow(mFatigueMultiplier, float(mFatigueLevel) + (countExtraFatigue ? mExtraFatigue : 0.f));
}

void UQPWorkBench::RemoveIngredientsAndAwardRewards(UQPInventoryComponent* inventory, TSubclassOf<UQPRecipe> recipe)
{
	check(inventory);
	check(HasAuthority());
	if (!CanProduce(recipe, inventory))
	{
		return;
	}
	const UQPRecipe* const defaultRecipe = recipe.GetDefaultObject();
	const AQPPlayerState* const player = GetUserState();
	const bool takeFromInventoryFirst = player && player->GetTakeFromInventoryBeforeCentralStorage();
	for (const FItemAmount& ingredient : defaultRecipe->GetOwnIngredients())
	{
		UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(inventory, AQPCentralStorageSubsystem::Get(GetWorld()),
			takeFromInventoryFirst, ingredient.ItemClass, ingredient.Amount);
	}
	if (!defaultRecipe->GetProducts().IsEmpty())
	{
		const FItemAmount& product = defaultRecipe->GetProducts()[0];
		if (AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld()))
		{
			statistics->Stat_ItemsManuallyCrafted(product.ItemClass, GetUserState(), product.Amount);
		}
		inventory->AddStack(FInventoryStack(product.Amount, product.ItemClass));
	}
}

void UQPWorkBench::SetWorkBenchUser(AQPCharacterPlayer* player)
{
	mPlayerWorkingAtBench = player;
	mCurrentManufacturingProgress = 0.f;
	GetOwner()->ForceNetUpdate();
}

UQPInventoryComponent* UQPWorkBench::GetPlayerInventory() const
{
	return IsValid(mPlayerWorkingAtBench) ? mPlayerWorkingAtBench->GetInventory() : nullptr;
}

AQPPlayerState* UQPWorkBench::GetUserState() const
{
	return IsValid(mPlayerWorkingAtBench) ? mPlayerWorkingAtBench->GetControllingPlayerState() : nullptr;
}

bool UQPWorkBench::HasAuthority() const
{
	if (!GetOuter())
	{
		UE_LOG(LogGame, Warning, TEXT("%s::HasAuthority, no outer found!"), *GetName());
		return true;
	}
	return CastChecked<AActor>(GetOuter())->HasAuthority();
}

TSubclassOf<UQPItemDescriptor> UQPWorkBench::GetRecipeProducerItemDescriptor_Implementation(UObject*) const
{
	return mRecipeProducerItemDescriptor.Get();
}

void UQPWorkBench::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPWorkBench, mPlayerWorkingAtBench);
}
