#include "Machines/QPBuildableManufacturer.h"

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "VarnholtLog.h"

AQPBuildableManufacturer::AQPBuildableManufacturer(const FObjectInitializer& initializer) : Super(initializer)
{
	for (const auto& [member, name] :
		{TPair<TObjectPtr<UQPInventoryComponent>*, const TCHAR*>(&mInputInventory, TEXT("InputInventory")),
			TPair<TObjectPtr<UQPInventoryComponent>*, const TCHAR*>(&mOutputInventory, TEXT("OutputInventory"))})
	{
		*member = CreateDefaultSubobject<UQPInventoryComponent>(name);
		(*member)->SetIsReplicatedByDefault(true);
	}
	mCanEverMonitorProductivity = true;
	mCanChangePotential = true;
	mCanChangeProductionBoost = true;
	NetDormancy = DORM_Initial;
	mForceNetUpdateOnRegisterPlayer = true;
	mToggleDormancyOnInteraction = true;
}

void AQPBuildableManufacturer::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildableManufacturer, mCurrentRecipe, FDoRepLifetimeParams{.bIsPushBased = true});
}

void AQPBuildableManufacturer::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableManufacturer::StaticClass(), TEXT("mCurrentManufacturingProgress"));
}

void AQPBuildableManufacturer::BeginPlay()
{
	Super::BeginPlay();
	mInputInventory->SetReplicationRelevancyOwner(this);
	mOutputInventory->SetReplicationRelevancyOwner(this);
	if (HasAuthority())
	{
		CreateInventories();
	}
	mCachedRecipe = mCurrentRecipe.GetDefaultObject();
	if (HasAuthority())
	{
		mInputInventory->mNativeSlotChangedDelegate.AddUObject(this, &AQPBuildableManufacturer::OnInputChanged);
		mOutputInventory->mNativeSlotChangedDelegate.AddUObject(this, &AQPBuildableManufacturer::OnOutputChanged);
		UpdateCaches();
	}
	mShouldPullPipeInput = !mPipeInputConnections.IsEmpty();
	mShouldPushPipeOutput = !mPipeOutputConnections.IsEmpty();
}

void AQPBuildableManufacturer::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (mCurrentRecipe && !UQPRecipe::IsProducedIn(mCurrentRecipe, GetClass()))
	{
		UE_LOG(LogGame, Warning,
			TEXT(
				"[%s] Found a Recipe '%s' set in Producer '%s', but it cannot be produced by this building anymore. Clearing the "
				"recipe."),
			*GetName(), *GetPathNameSafe(mCurrentRecipe), *GetClass()->GetPathName());
		ForgetRecipe();
		mInputInventory->Empty();
		mOutputInventory->Empty();
	}
}

// Production cycle, called on the worker threads of the factory tick

float AQPBuildableManufacturer::GetProductionCycleTime() const
{
	return mCachedRecipe ? mCachedRecipe->GetManufacturingDuration() / mManufacturingSpeed / GetCurrentPotential() : 0;
}

float AQPBuildableManufacturer::GetProductionCycleTimeForRecipe(TSubclassOf<UQPRecipe> recipe) const
{
	return recipe ? UQPRecipe::GetManufacturingDuration(recipe) / mManufacturingSpeed : 0;
}

float AQPBuildableManufacturer::CalcProductionCycleTimeForPotential(float potential) const
{
	const int32 percent = FMath::RoundToInt(potential * 100);
	return percent > 0 ? GetDefaultProductionCycleTime() * 100 / float(percent) : 0;
}

bool AQPBuildableManufacturer::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && mCachedRecipe && mHasIngredientsCached && mHasOutputSpaceCached;
}

bool AQPBuildableManufacturer::HasRequiredIngredients() const
{
	if (!mCachedRecipe)
	{
		return false;
	}
	const TArray<FItemAmount>& ingredients = mCachedRecipe->GetOwnIngredients();
	for (int32 slot = 0; slot < ingredients.Num(); ++slot)
	{
		const FInventoryStack& stack = mInputInventory->GetStackFromIndex(slot);
		if (!stack.HasItems() || stack.NumItems < ingredients[slot].Amount)
		{
			return false;
		}
	}
	return true;
}

bool AQPBuildableManufacturer::HasOutputSpace() const
{
	if (!mCachedRecipe)
	{
		return false;
	}
	const TArray<FItemAmount>& products = mCachedRecipe->GetProducts();
	for (int32 slot = 0; slot < products.Num(); ++slot)
	{
		// Each product is only put into its own slot.
		const int32 wanted = FMath::CeilToInt(float(products[slot].Amount) * GetCurrentProductionBoost());
		const FInventoryStack& stack = mOutputInventory->GetStackFromIndex(slot);
		if (mOutputInventory->GetSlotSize(slot, products[slot].ItemClass) - (stack.HasItems() ? stack.NumItems : 0) < wanted)
		{
			return false;
		}
	}
	return true;
}

void AQPBuildableManufacturer::UpdateCaches()
{
	mHasOutputSpaceCached = HasOutputSpace();
	mSlotsWithRoomCached = 0;
	for (int32 slot = 0; slot < mInputInventory->GetSizeLinear(); ++slot)
	{
		OnInputChanged(slot);
	}
}

void AQPBuildableManufacturer::OnInputChanged(int32 slot)
{
	mHasIngredientsCached = HasRequiredIngredients();
	if (slot >= 32 || !mCachedRecipe || !mCachedRecipe->GetOwnIngredients().IsValidIndex(slot))
	{
		return;
	}
	const TSubclassOf<UQPItemDescriptor> item = mCachedRecipe->GetOwnIngredients()[slot].ItemClass;
	const bool hasRoom = UQPItemDescriptor::GetForm(item) == EResourceForm::RF_SOLID &&
						 mInputInventory->GetStackFromIndex(slot).NumItems < mInputInventory->GetSlotSize(slot, item);
	mSlotsWithRoomCached = (mSlotsWithRoomCached & ~(1u << slot)) | uint32(hasRoom) << slot;
}

void AQPBuildableManufacturer::OnOutputChanged(int32)
{
	mHasOutputSpaceCached = HasOutputSpace();
}

void AQPBuildableManufacturer::SetCurrentProductionBoost(float newCurrentProductionBoost)
{
	Super::SetCurrentProductionBoost(newCurrentProductionBoost);
	mHasOutputSpaceCached = HasOutputSpace();
}

void AQPBuildableManufacturer::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	mCurrentManufacturingProgress += dt / GetProductionCycleTime();
	MarkShownValueDirty(TEXT("mCurrentManufacturingProgress"));
	if (mCurrentManufacturingProgress < 1)
	{
		return;
	}
	const TArray<FItemAmount>& products = mCachedRecipe->GetProducts();
	// An automated workbench has a slot for the first product only.
	for (int32 slot = 0; slot < FMath::Min(products.Num(), mOutputInventory->GetSizeLinear()); ++slot)
	{
		const float amount = float(products[slot].Amount) * GetCurrentProductionBoost();
		int32 whole = FMath::TruncToInt(amount);
		if (const float fraction = amount - float(whole); fraction > 0)
		{
			mCurrentRecipeRemnants.SetNumZeroed(products.Num());
			mCurrentRecipeRemnants[slot] += fraction;
			const int32 saved = FMath::TruncToInt(mCurrentRecipeRemnants[slot]);
			mCurrentRecipeRemnants[slot] -= float(saved);
			whole += saved;
		}
		if (whole > 0)
		{
			const int32 numAdded = mOutputInventory->AddStackToIndex(slot, FInventoryStack(whole, products[slot].ItemClass));
			FQPBackgroundThread::EnqueueProductionEntry(products[slot].ItemClass, numAdded);
		}
	}
	Factory_ProductionCycleCompleted(mCurrentManufacturingProgress - 1);
	Factory_ConsumeIngredients();
	mCurrentManufacturingProgress -= 1;
}

void AQPBuildableManufacturer::Factory_ConsumeIngredients()
{
	const TArray<FItemAmount>& ingredients = mCachedRecipe->GetOwnIngredients();
	for (int32 slot = 0; slot < ingredients.Num(); ++slot)
	{
		mInputInventory->RemoveFromIndex(slot, ingredients[slot].Amount);
	}
}

void AQPBuildableManufacturer::Factory_CollectInput_Implementation()
{
	for (int32 slot = 0; slot < 32 && mSlotsWithRoomCached >> slot != 0; ++slot)
	{
		const auto hasRoom = [&](const FInventoryItem&) { return (mSlotsWithRoomCached >> slot & 1) != 0; };
		if (!hasRoom(FInventoryItem::NullInventoryItem))
		{
			continue;
		}
		const TSubclassOf<UQPItemDescriptor> item = mCachedRecipe->GetOwnIngredients()[slot].ItemClass;
		for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
		{
			if (connection->Factory_TakeOffered(
					hasRoom, [&](const FInventoryItem& taken) { mInputInventory->AddStackToIndex(slot, FInventoryStack(taken)); },
					item))
			{
				break;
			}
		}
	}
}

void AQPBuildableManufacturer::Factory_PullPipeInput_Implementation(float dt)
{
	if (!mCachedRecipe)
	{
		return;
	}
	const TArray<FItemAmount>& ingredients = mCachedRecipe->GetOwnIngredients();
	for (int32 slot = 0; slot < ingredients.Num(); ++slot)
	{
		const TSubclassOf<UQPItemDescriptor> fluid = ingredients[slot].ItemClass;
		if (!IsFluid(UQPItemDescriptor::GetForm(fluid)))
		{
			continue;
		}
		for (UQPPipeConnectionComponent* const connection : mPipeInputConnections)
		{
			const FInventoryStack& stack = mInputInventory->GetStackFromIndex(slot);
			const int32 space = mInputInventory->GetSlotSize(slot, fluid) - (stack.HasItems() ? stack.NumItems : 0);
			FInventoryStack pulled;
			if (space > 0 && connection->IsConnected() && connection->Factory_PullPipeInput(dt, pulled, fluid, space))
			{
				mInputInventory->AddStackToIndex(slot, pulled);
				break;
			}
		}
	}
}

void AQPBuildableManufacturer::Factory_PushPipeOutput_Implementation(float dt)
{
	for (UQPPipeConnectionComponent* const connection : mPipeOutputConnections)
	{
		const int32 slot = connection->GetInventoryAccessIndex();
		if (slot == INDEX_NONE || !mOutputInventory->GetStackFromIndex(slot).HasItems())
		{
			continue;
		}
		if (const int32 numPushed = connection->Factory_PushPipeOutput(dt, mOutputInventory->GetStackFromIndex(slot));
			numPushed > 0)
		{
			mOutputInventory->RemoveFromIndex(slot, numPushed);
		}
	}
}
