#include "Recipes/QPRecipeManager.h"

#include "Buildables/QPBuildable.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Framework/QPGameState.h"
#include "Items/QPBuildingDescriptor.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeRCO.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPRecipeManager* AQPRecipeManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetRecipeManager() : nullptr;
}

AQPRecipeManager* AQPRecipeManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetRecipeManager() : nullptr;
}

void AQPRecipeManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRecipeManager, mNumAvailableRecipes);
	DOREPLIFETIME(AQPRecipeManager, mNumAllRecipes);
	DOREPLIFETIME(AQPRecipeManager, mAvailableCustomizationRecipes);
}

void AQPRecipeManager::BeginPlay()
{
	Super::BeginPlay();
	OnSubsystemsValid();
}

void AQPRecipeManager::OnSubsystemsValid()
{
	const AQPGameState* const state = GetWorld()->GetGameState<AQPGameState>();
	if (!state || !state->AreClientSubsystemsValid())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPRecipeManager::OnSubsystemsValid);
	}
	else if (HasAuthority())
	{
		PopulateAllRecipesList();
	}
}

void AQPRecipeManager::PopulateAllRecipesList()
{
	TArray<TSubclassOf<UQPSchematic>> schematics;
	AQPSchematicManager::Get(GetWorld())->GetAllSchematics(schematics);
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		if (!IsValid(schematic.Get()))
		{
			continue;
		}
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock);
			for (const TSubclassOf<UQPRecipe>& recipe :
				recipes ? recipes->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
			{
				if (IsValid(recipe.Get()))
				{
					mAllRecipes.AddUnique(recipe);
				}
			}
		}
	}
	mNumAllRecipes = mAllRecipes.Num();
	ForceNetUpdate();
}

bool AQPRecipeManager::ShouldAddRecipeByEvent(TSubclassOf<UQPRecipe> recipe) const
{
	const TArray<EEvents> relevantEvents = UQPRecipe::GetRelevantEvents(recipe);
	if (relevantEvents.Num() == 0)
	{
		return true;
	}
	const AQPEventSubsystem* const events = AQPEventSubsystem::Get(GetWorld());
	const TArray<EEvents> currentEvents = events ? events->GetCurrentEvents() : TArray<EEvents>();
	return relevantEvents.ContainsByPredicate([&](EEvents event) { return currentEvents.Contains(event); });
}

bool AQPRecipeManager::CanAddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe) const
{
	return UQPRecipe::HasAnyProducers(recipe) && ShouldAddRecipeByEvent(recipe);
}

void AQPRecipeManager::AddAvailableRecipe(TSubclassOf<UQPRecipe> recipe)
{
	check(recipe != nullptr);
	if (!CanAddToAvailableRecipes(recipe))
	{
		return;
	}
	if (mAvailableRecipes.IsEmpty())
	{
		// ResetAllRecipes clears this list but not all lookups, so they are created again.
		PopulateAvailableLookups();
	}
	AddToAvailableRecipes(recipe);
	AddAvailableBuildings(recipe);
	if (const TSubclassOf<UQPCustomizationRecipe> customization = recipe.Get())
	{
		mAvailableCustomizationRecipes.AddUnique(customization);
	}
	else if (const TSubclassOf<UQPCustomizationRecipe> material = UQPRecipe::GetMaterialCustomizationRecipe(recipe))
	{
		AddToAvailableRecipes(material.Get());
		mAvailableCustomizationRecipes.AddUnique(material);
	}
	mOnRecipeAvailable.Broadcast(recipe);
	mNumAvailableRecipes = mAvailableRecipes.Num();
	ForceNetUpdate();
}

void AQPRecipeManager::ResetAllRecipes()
{
	mAvailableRecipes.Empty();
	mAvailableRecipesLookup.Empty();
	mAvailableCustomizationRecipes.Empty();
}

bool AQPRecipeManager::AddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe)
{
	bool isKnown = false;
	mAvailableRecipesLookup.Add(recipe, &isKnown);
	if (!isKnown)
	{
		mAvailableRecipes.Add(recipe);
	}
	return !isKnown;
}

void AQPRecipeManager::PopulateAvailableLookups()
{
	mAvailableRecipesLookup = TSet<TSubclassOf<UQPRecipe>>(mAvailableRecipes);
	mBuildingToDescriptorLookup.Empty();
	mAvailableBuildings.Empty();
	for (const TSubclassOf<UQPRecipe>& available : mAvailableRecipes)
	{
		AddAvailableBuildings(available);
	}
}

void AQPRecipeManager::AddAvailableBuildings(TSubclassOf<UQPRecipe> recipe)
{
	const UQPRecipe* const defaultRecipe = recipe.GetDefaultObject();
	for (const FItemAmount& product : defaultRecipe ? defaultRecipe->GetProducts() : TArray<FItemAmount>())
	{
		const TSubclassOf<UQPBuildingDescriptor> building = product.ItemClass.Get();
		const TSubclassOf<AQPBuildable> buildable = building ? UQPBuildingDescriptor::GetBuildableClass(building) : nullptr;
		if (buildable)
		{
			if (!mBuildingToDescriptorLookup.Contains(buildable))
			{
				mAvailableBuildings.Add(buildable);
			}
			mBuildingToDescriptorLookup.Add(buildable, building);
		}
	}
}

void AQPRecipeManager::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	WarnOfLoadedNulls(mAvailableRecipes.RemoveAllSwap([](const auto& recipe) { return !recipe; }), TEXT("mAvailableRecipes"));
	for (int32 i = mAvailableRecipes.Num() - 1; i >= 0; --i)
	{
		if (!CanAddToAvailableRecipes(mAvailableRecipes[i]))
		{
			UE_LOG(LogSchematics, Warning,
				TEXT("AQPRecipeManager::PostLoadGame, Recipe '%s' can not be added to available recipes anymore."),
				*mAvailableRecipes[i]->GetName());
			mAvailableRecipes.RemoveAtSwap(i);
		}
	}
	PopulateAvailableLookups();
	mNumAvailableRecipes = mAvailableRecipes.Num();
}

bool AQPRecipeManager::IsRecipeAvailable(TSubclassOf<UQPRecipe> recipe) const
{
	return mAvailableRecipesLookup.Contains(recipe);
}

bool AQPRecipeManager::IsCustomizationRecipeAvailable(TSubclassOf<UQPCustomizationRecipe> recipe) const
{
	return mAvailableCustomizationRecipes.Contains(recipe);
}

bool AQPRecipeManager::IsBuildingAvailable(TSubclassOf<AQPBuildable> buildable) const
{
	return mAvailableBuildings.Contains(buildable);
}

TSubclassOf<UQPBuildingDescriptor> AQPRecipeManager::FindBuildingDescriptorByClass(TSubclassOf<AQPBuildable> buildable) const
{
	return mBuildingToDescriptorLookup.FindRef(buildable);
}

void AQPRecipeManager::GetAvailableRecipesForProducer(
	TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const
{
	if (!producer)
	{
		UE_LOG(LogGame, Warning, TEXT("GetAvailableRecipesFor failed cause producer was null."));
		return;
	}
	for (const TSubclassOf<UQPRecipe>& recipe : mAvailableRecipes)
	{
		if (!recipe)
		{
			UE_LOG(LogGame, Warning, TEXT("GetAvailableRecipesFor found a nullpeter in mAvailableRecipes."));
			continue;
		}
		for (const TSubclassOf<UObject>& known : UQPRecipe::GetProducedIn(recipe))
		{
			if (producer->IsChildOf(known))
			{
				out_recipes.Add(recipe);
			}
		}
	}
}

void AQPRecipeManager::GetAffordableRecipesForProducer(
	AQPCharacterPlayer* player, TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const
{
	GetAvailableRecipesForProducer(producer, out_recipes);
	out_recipes.RemoveAll(
		[player](const TSubclassOf<UQPRecipe>& recipe) { return !UQPRecipe::IsRecipeAffordable(player, recipe); });
}

TArray<TSubclassOf<UQPRecipe>> AQPRecipeManager::FindRecipesByIngredient(
	TSubclassOf<UQPItemDescriptor> ingredient, bool onlyAvailableRecipes, bool availableFirst) const
{
	return FindRecipes(&UQPRecipe::GetIngredients, ingredient, onlyAvailableRecipes, availableFirst);
}

TArray<TSubclassOf<UQPRecipe>> AQPRecipeManager::FindRecipesByProduct(
	TSubclassOf<UQPItemDescriptor> product, bool onlyAvailableRecipes, bool availableFirst) const
{
	return FindRecipes(&UQPRecipe::GetProducts, product, onlyAvailableRecipes, availableFirst);
}

TArray<TSubclassOf<UQPRecipe>> AQPRecipeManager::FindRecipes(TArray<FItemAmount> (*getItems)(TSubclassOf<UQPRecipe>),
	TSubclassOf<UQPItemDescriptor> item, bool onlyAvailableRecipes, bool availableFirst) const
{
	TArray<TSubclassOf<UQPRecipe>> found;
	const auto search = [&](const TArray<TSubclassOf<UQPRecipe>>& recipes)
	{
		for (const TSubclassOf<UQPRecipe>& recipe : recipes)
		{
			if (getItems(recipe).ContainsByPredicate([&](const FItemAmount& amount) { return amount.ItemClass == item; }))
			{
				found.AddUnique(recipe);
			}
		}
	};
	if (availableFirst || onlyAvailableRecipes)
	{
		search(mAvailableRecipes);
	}
	if (!onlyAvailableRecipes)
	{
		search(mAllRecipes);
	}
	return found;
}

// Client side. A client that lacks entries requests them in parts, until the list is complete or an answer contains nothing new.

void AQPRecipeManager::NotifyGameStateReadyOnClient()
{
	OnRep_NumAvailableRecipes();
	OnRep_NumTotalRecipes();
}

UQPRecipeRCO* AQPRecipeManager::FindRemoteCallObject() const
{
	return Get(GetWorld()) ? UQPRemoteCallObject::FindLocal<UQPRecipeRCO>(GetWorld()) : nullptr;
}

void AQPRecipeManager::OnRep_NumAvailableRecipes()
{
	if (HasAuthority() || mIsAwaitingAvailableRecipes || mAvailableRecipes.Num() >= mNumAvailableRecipes)
	{
		return;
	}
	if (UQPRecipeRCO* const calls = FindRemoteCallObject())
	{
		mIsAwaitingAvailableRecipes = true;
		calls->Server_RequestAvailableRecipeUpdate(mAvailableRecipes.Num());
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPRecipeManager::OnRep_NumAvailableRecipes);
	}
}

void AQPRecipeManager::ReceiveAvailableRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	const int32 numKnown = mAvailableRecipes.Num();
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		if (AddToAvailableRecipes(recipe))
		{
			mOnRecipeAvailable.Broadcast(recipe);
		}
	}
	mIsAwaitingAvailableRecipes = false;
	if (mAvailableRecipes.Num() > numKnown)
	{
		OnRep_NumAvailableRecipes();
	}
	if (!mIsAwaitingAvailableRecipes)
	{
		PopulateAvailableLookups();
	}
}

void AQPRecipeManager::OnRep_NumTotalRecipes()
{
	if (HasAuthority() || mIsAwaitingAllRecipes || mAllRecipes.Num() >= mNumAllRecipes)
	{
		return;
	}
	if (UQPRecipeRCO* const calls = FindRemoteCallObject())
	{
		mIsAwaitingAllRecipes = true;
		calls->Server_RequestAllRecipeUpdate(mAllRecipes.Num());
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPRecipeManager::OnRep_NumTotalRecipes);
	}
}

void AQPRecipeManager::ReceiveAllRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	const int32 numKnown = mAllRecipes.Num();
	for (const TSubclassOf<UQPRecipe>& recipe : recipes)
	{
		mAllRecipes.AddUnique(recipe);
	}
	mIsAwaitingAllRecipes = false;
	if (mAllRecipes.Num() > numKnown)
	{
		OnRep_NumTotalRecipes();
	}
}

void AQPRecipeManager::Debug_DumpStateToLog() const
{
	UE_LOG(LogGame, Log, TEXT("============================ Recipe Manager Dump ============================"));
	for (const TSubclassOf<UQPRecipe>& recipe : mAvailableRecipes)
	{
		UE_LOG(LogGame, Log, TEXT("%s"), *GetPathNameSafe(recipe));
	}
	UE_LOG(LogGame, Log, TEXT("============================================================================="));
	for (const TSubclassOf<AQPBuildable>& buildable : mAvailableBuildings)
	{
		UE_LOG(LogGame, Log, TEXT("%s"), *GetPathNameSafe(buildable));
	}
	UE_LOG(LogGame, Log, TEXT("============================ End Recipe Manager Dump ============================"));
}
