// Recipe of a manufacturer, and the slots and connections for its ingredients and products

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "DJSONObject.h"
#include "Framework/QPGameInstance.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Items/QPSplitterRuleDescriptors.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Metrovane.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Storage/QPCrate.h"
#include "VarnholtLog.h"

void AQPBuildableManufacturer::GetAvailableRecipes(TArray<TSubclassOf<UQPRecipe>>& out_recipes) const
{
	if (const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->GetAvailableRecipesForProducer(GetClass(), out_recipes);
	}
}

TSubclassOf<UQPItemDescriptor> AQPBuildableManufacturer::GetRecipeProducerItemDescriptor_Implementation(UObject*) const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	return recipes ? recipes->FindBuildingDescriptorByClass(GetClass()).Get() : nullptr;
}

void AQPBuildableManufacturer::SetRecipe(TSubclassOf<UQPRecipe> recipe)
{
	if (recipe == mCurrentRecipe)
	{
		return;
	}
	if (recipe && !mInputInventory->IsEmpty())
	{
		UE_LOG(LogFactory, Warning, TEXT("SetRecipe( %s ) failed because the input inventory has not been cleared."),
			*GetNameSafe(mCurrentRecipe));
		return;
	}
	if (recipe && AssignInputAccessIndices(recipe) && AssignOutputAccessIndices(recipe))
	{
		mCurrentRecipe = recipe;
		mCurrentRecipeRemnants.Empty();
		mCurrentManufacturingProgress = 0;
		MarkShownValueDirty(TEXT("mCurrentManufacturingProgress"));
		OnRep_CurrentRecipe();
		SetUpInventoryFilters();
	}
	else
	{
		ClearAccessIndices();
		ForgetRecipe();
	}
	UpdateCaches();
	MarkChanged(mCurrentRecipe);
	SendRecipeTelemetry();
}

bool AQPBuildableManufacturer::ChangeRecipeFor(AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> recipe)
{
	if (recipe == mCurrentRecipe)
	{
		return true;
	}
	TArray<TSubclassOf<UQPRecipe>> available;
	GetAvailableRecipes(available);
	if ((recipe && !available.Contains(recipe)) || !MoveOrDropInputInventory(player) || !MoveOrDropOutputInventory(player))
	{
		return false;
	}
	SetRecipe(recipe);
	return mCurrentRecipe == recipe;
}

void AQPBuildableManufacturer::ForgetRecipe()
{
	mCurrentRecipe = nullptr;
	mCurrentRecipeRemnants.Empty();
	mCurrentManufacturingProgress = 0;
	OnRep_CurrentRecipe();
}

void AQPBuildableManufacturer::OnRep_CurrentRecipe()
{
	mCachedRecipe = mCurrentRecipe.GetDefaultObject();
	mCurrentRecipeChanged.Broadcast(mCurrentRecipe);
}

void AQPBuildableManufacturer::SendRecipeTelemetry() const
{
	UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld());
	UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(telemetry) : nullptr;
	if (!event)
	{
		return;
	}
	const FItemAmount* const product =
		mCachedRecipe && !mCachedRecipe->GetProducts().IsEmpty() ? &mCachedRecipe->GetProducts()[0] : nullptr;
	const float duration = mCachedRecipe ? mCachedRecipe->GetManufacturingDuration() : 0;
	const auto getName = [](const UClass* type) { return type ? type->GetName() : FString(TEXT("NULL")); };
	event->AddStringField(TEXT("recipe_id"), getName(mCurrentRecipe));
	event->AddStringField(TEXT("ar_type"), getName(product ? product->ItemClass.Get() : nullptr));
	event->AddStringField(TEXT("structure_id"), GetClass()->GetName());
	event->AddFloatField(TEXT("output_amount"), product && duration > 0 ? float(product->Amount) / duration * 60 : -1.f);
	telemetry->SubmitJSONObject(TEXT("recipe_changed"), event);
}

// Contents of the input and output slots

bool AQPBuildableManufacturer::MoveOrDropInputInventory(AQPCharacterPlayer* player)
{
	if (!player || !player->GetInventory())
	{
		return false;
	}
	MoveOrDropInventory(mInputInventory, player);
	return true;
}

bool AQPBuildableManufacturer::MoveOrDropOutputInventory(AQPCharacterPlayer* player)
{
	if (!player || !player->GetInventory())
	{
		return false;
	}
	MoveOrDropInventory(mOutputInventory, player);
	ClearOutputInventoryItems();
	return true;
}

void AQPBuildableManufacturer::ClearInputInventoryItems()
{
	mInputInventory->Empty();
}

void AQPBuildableManufacturer::ClearOutputInventoryItems()
{
	mOutputInventory->Empty();
	for (UQPPipeConnectionComponent* const connection : mPipeOutputConnections)
	{
		if (IQPFluidIntegrantInterface* const port = Cast<IQPFluidIntegrantInterface>(connection))
		{
			port->GetFluidBox()->Reset();
		}
	}
}

// Slots and connections

void AQPBuildableManufacturer::CreateInventories()
{
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[this](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetInventory(mOutputInventory);
				mFactoryOutputConnections.Add(connection);
			}
		});
	CollectFromBelts();
	ForEachComponent<UQPPipeConnectionComponent>(false,
		[this](UQPPipeConnectionComponent* connection)
		{
			switch (connection->GetPipeConnectionType())
			{
			case EPipeConnectionType::PCT_PRODUCER:
				mPipeOutputConnections.Add(connection);
				break;
			case EPipeConnectionType::PCT_CONSUMER:
				mPipeInputConnections.Add(connection);
				break;
			default:
				UE_LOG(LogFactory, Warning,
					TEXT("%s::CreateInventory, PipeConnectionComponent without PRODUCER or CONSUMER type defined. Is that "
						 "intentional? "),
					*GetName());
			}
		});
	const int32 numInputs = FMath::Max(mFactoryInputConnections.Num() + mPipeInputConnections.Num(), 1);
	const int32 numOutputs = mFactoryOutputConnections.Num() + mPipeOutputConnections.Num() + 1;
	mInputInventory->SetDefaultSize(numInputs);
	mOutputInventory->SetDefaultSize(numOutputs);
	// In case a damaged file has removed slots
	mInputInventory->Grow(numInputs);
	mOutputInventory->Grow(numOutputs);
	ClearAccessIndices();
	if (mCurrentRecipe)
	{
		if (AssignInputAccessIndices(mCurrentRecipe) && AssignOutputAccessIndices(mCurrentRecipe))
		{
			SetUpInventoryFilters();
		}
		else
		{
			ClearAccessIndices();
			ForgetRecipe();
		}
	}
}

void AQPBuildableManufacturer::ClearAccessIndices()
{
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		connection->SetInventoryAccessIndex(INDEX_NONE);
	}
	for (UQPFactoryConnectionComponent* const connection : mFactoryOutputConnections)
	{
		connection->SetInventoryAccessIndex(mOutputInventory->GetSizeLinear() - 1);
	}
	for (const TArray<UQPPipeConnectionComponent*>* const connections : {&mPipeInputConnections, &mPipeOutputConnections})
	{
		for (UQPPipeConnectionComponent* const connection : *connections)
		{
			connection->SetInventoryAccessIndex(INDEX_NONE);
		}
	}
}

bool AQPBuildableManufacturer::AssignSlot(int32 slot, TSubclassOf<UQPItemDescriptor> item, UQPInventoryComponent& inventory,
	TArrayView<UQPFactoryConnectionComponent*>& inout_belts, TArrayView<UQPPipeConnectionComponent*>& inout_pipes) const
{
	const bool isSolid = UQPItemDescriptor::GetForm(item) == EResourceForm::RF_SOLID;
	if (isSolid ? inout_belts.IsEmpty() : inout_pipes.IsEmpty())
	{
		return false;
	}
	if (isSolid)
	{
		inout_belts[0]->SetInventoryAccessIndex(slot);
		inout_belts = inout_belts.RightChop(1);
		inventory.RemoveArbitrarySlotSize(slot);
	}
	else
	{
		inout_pipes[0]->SetInventoryAccessIndex(slot);
		inout_pipes = inout_pipes.RightChop(1);
		inventory.AddArbitrarySlotSize(slot, GetScaledFluidStackSize());
	}
	return true;
}

static bool HasForm(TSubclassOf<UQPItemDescriptor> item)
{
	const EResourceForm form = UQPItemDescriptor::GetForm(item);
	return form == EResourceForm::RF_SOLID || IsFluid(form);
}

bool AQPBuildableManufacturer::AssignInputAccessIndices(TSubclassOf<UQPRecipe> recipe)
{
	const TArray<FItemAmount>& ingredients = recipe.GetDefaultObject()->GetOwnIngredients();
	TArrayView<UQPFactoryConnectionComponent*> belts(mFactoryInputConnections);
	TArrayView<UQPPipeConnectionComponent*> pipes(mPipeInputConnections);
	for (int32 slot = 0; slot < ingredients.Num(); ++slot)
	{
		if (!HasForm(ingredients[slot].ItemClass))
		{
			UE_LOG(LogFactory, Warning,
				TEXT("Assign Input Indexes for ( %s ) failed! Mismatch between assigned ingredient counts. Could be result of "
					 "unsupported resource FORM."),
				*recipe->GetName());
			return false;
		}
		if (!AssignSlot(slot, ingredients[slot].ItemClass, *mInputInventory, belts, pipes))
		{
			UE_LOG(LogFactory, Warning,
				TEXT("Assign Input Indexes for ( %s ) failed becuase there is not enough factory inputs to emplace ingredients."),
				*recipe->GetName());
			return false;
		}
	}
	return true;
}

bool AQPBuildableManufacturer::AssignOutputAccessIndices(TSubclassOf<UQPRecipe> recipe)
{
	const TArray<FItemAmount>& products = recipe.GetDefaultObject()->GetProducts();
	TArrayView<UQPFactoryConnectionComponent*> belts(mFactoryOutputConnections);
	TArrayView<UQPPipeConnectionComponent*> pipes(mPipeOutputConnections);
	for (int32 slot = 0; slot < products.Num(); ++slot)
	{
		if (!HasForm(products[slot].ItemClass))
		{
			UE_LOG(LogFactory, Warning,
				TEXT("AssignOutputAccessIndices( %s ) product contains invalid resource form definition."), *recipe->GetName());
			return false;
		}
		if (!AssignSlot(slot, products[slot].ItemClass, *mOutputInventory, belts, pipes))
		{
			UE_LOG(LogFactory, Warning,
				TEXT("Assign Output Indexes for ( %s ) failed becuase there is not enough %s outputs to emplace products."),
				*recipe->GetName(),
				UQPItemDescriptor::GetForm(products[slot].ItemClass) == EResourceForm::RF_SOLID ? TEXT("factory") : TEXT("pipe"));
			return false;
		}
	}
	for (UQPFactoryConnectionComponent* const belt : belts)
	{
		belt->SetInventoryAccessIndex(mOutputInventory->GetSizeLinear() - 1);
	}
	for (UQPPipeConnectionComponent* const pipe : pipes)
	{
		pipe->SetInventoryAccessIndex(INDEX_NONE);
	}
	return true;
}

void AQPBuildableManufacturer::SetUpInventoryFilters()
{
	const UQPRecipe* const recipe = mCurrentRecipe.GetDefaultObject();
	FilterSlots(*mInputInventory, recipe->GetOwnIngredients(), TEXT("input"));
	FilterSlots(*mOutputInventory, recipe->GetProducts(), TEXT("output"));
}

void AQPBuildableManufacturer::FilterSlots(
	UQPInventoryComponent& inventory, const TArray<FItemAmount>& items, const TCHAR* side) const
{
	TArray<FInventoryStack> misplaced;
	for (int32 slot = 0; slot < inventory.GetSizeLinear(); ++slot)
	{
		const TSubclassOf<UQPItemDescriptor> wanted = items.IsValidIndex(slot) ? items[slot].ItemClass : nullptr;
		// Spare input slots accept nothing, because production would never use items there.
		const bool isSpareInput = !wanted && &inventory == mInputInventory;
		inventory.SetAllowedItemOnIndex(slot, isSpareInput ? UQPNoneDescriptor::StaticClass() : wanted.Get());
		const FInventoryStack stack = inventory.GetStackFromIndex(slot);
		if (!stack.HasItems() || (wanted && stack.Item.ItemClass == wanted))
		{
			continue;
		}
		if (wanted)
		{
			UE_LOG(LogGame, Warning,
				TEXT("[%s] Removing Item '%s' from Manufacturer %s slot %d because Recipe '%s' has input '%s' at that index"),
				*GetName(), *GetPathNameSafe(stack.Item.ItemClass), side, slot, *GetPathNameSafe(mCurrentRecipe),
				*GetPathNameSafe(wanted));
		}
		else
		{
			UE_LOG(LogGame, Warning,
				TEXT("[%s] Removing Item '%s' from Manufacturer %s slot %d because Recipe '%s' does not have an item at that "
					 "index"),
				*GetName(), *GetPathNameSafe(stack.Item.ItemClass), side, slot, *GetPathNameSafe(mCurrentRecipe));
		}
		inventory.RemoveAllFromIndex(slot);
		if (UQPItemDescriptor::GetForm(stack.Item.ItemClass) == EResourceForm::RF_SOLID)
		{
			misplaced.Add(stack);
		}
	}
	if (!misplaced.IsEmpty())
	{
		AQPCrate* crate = nullptr;
		const FVector beside = GetActorLocation() + GetActorForwardVector() * (GetCachedBounds().GetExtent().Size2D() + 100);
		AQPItemPickup_Spawnable::SpawnInventoryCrate(
			GetWorld(), misplaced, beside, {const_cast<AQPBuildableManufacturer*>(this)}, crate, EQPCrateType::CT_None);
	}
}
