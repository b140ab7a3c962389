#include "Progression/QPShoppingListComponent.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPShoppingListObject.h"
#include "Recipes/QPRecipe.h"
#include "TimerManager.h"

/** Limit for the data that one player can store on the server. */
static constexpr int32 MaxEntries = 1000;

UQPShoppingListComponent::UQPShoppingListComponent()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPShoppingListComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPShoppingListComponent, mShoppingListBlueprints, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPShoppingListComponent, mShoppingListClassEntries, COND_InitialOnly);
}

UQPShoppingListComponent* UQPShoppingListComponent::GetShoppingListComponent(const APlayerController* playerController)
{
	const AQPPlayerState* const player = playerController ? playerController->GetPlayerState<AQPPlayerState>() : nullptr;
	return player ? player->GetShoppingListComponent() : nullptr;
}

// Contents

void UQPShoppingListComponent::GetShoppingListObjects(TArray<UQPShoppingListObject*>& out_objects) const
{
	out_objects.Reset();
	for (const auto& [identifier, listObject] : mShoppingListObjects)
	{
		out_objects.Add(listObject);
	}
}

UQPShoppingListObject* UQPShoppingListComponent::GetShoppingListObjectFromClass(
	TSubclassOf<UObject> inClass, bool& out_found) const
{
	return GetShoppingListObjectFromObject(inClass.Get(), out_found);
}

UQPShoppingListObject* UQPShoppingListComponent::GetShoppingListObjectFromObject(UObject* inObject, bool& out_found) const
{
	const TObjectPtr<UQPShoppingListObject>* const listObject = mShoppingListObjects.Find(inObject);
	out_found = listObject != nullptr;
	return listObject ? listObject->Get() : nullptr;
}

TArray<FItemAmount> UQPShoppingListComponent::GetShoppingListCost() const
{
	TMap<TSubclassOf<UQPItemDescriptor>, int32> cost;
	for (const auto& [identifier, listObject] : mShoppingListObjects)
	{
		listObject->AddCost(cost);
	}
	TArray<FItemAmount> items;
	for (const auto& [item, amount] : cost)
	{
		items.Emplace(item, amount);
	}
	return items;
}

// Changing the list

void UQPShoppingListComponent::UpdateObject(UQPShoppingListObject& listObject)
{
	UObject* const identifier = listObject.GetIdentifierObject();
	if (listObject.GetAmount() > 0)
	{
		const bool isKnown = mShoppingListObjects.Contains(identifier);
		mShoppingListObjects.Add(identifier, &listObject);
		isKnown ? mOnShoppingListObjectUpdated.Broadcast(&listObject) : mOnShoppingListObjectAdded.Broadcast(&listObject);
	}
	else
	{
		mShoppingListObjects.Remove(identifier);
		mOnShoppingListObjectRemoved.Broadcast(&listObject);
	}
}

void UQPShoppingListComponent::UpdateShoppingListObjectClass(UQPShoppingListObject_Class* listObject)
{
	const TSubclassOf<UObject> type = listObject->GetSubclass();
	if (!type)
	{
		return;
	}
	UpdateObject(*listObject);
	if (!GetOwner()->HasAuthority())
	{
		Server_SetNumForClassInShoppingList(type, listObject->GetAmount());
	}
	Server_SetNumForClassInShoppingList_Implementation(type, listObject->GetAmount());
	BroadcastShoppingListUpdated();
}

void UQPShoppingListComponent::UpdateShoppingListObjectBlueprint(UQPShoppingListObject_Object* listObject)
{
	const UQPBlueprintDescriptor* const blueprint = Cast<UQPBlueprintDescriptor>(listObject->GetObject());
	if (!blueprint)
	{
		return;
	}
	UpdateObject(*listObject);
	const FString name = blueprint->GetBlueprintNameAsString();
	if (!GetOwner()->HasAuthority())
	{
		Server_SetNumBlueprintsInShoppingList(name, listObject->GetAmount());
	}
	Server_SetNumBlueprintsInShoppingList_Implementation(name, listObject->GetAmount());
	BroadcastShoppingListUpdated();
}

/** Sets the amount of the matching entry. Adds or removes the entry if necessary. */
template <typename EntryType, typename PredicateType>
static void SetAmount(TArray<EntryType>& entries, const EntryType& wanted, PredicateType isMeant)
{
	if (wanted.Amount < 1)
	{
		entries.RemoveAll(isMeant);
	}
	else if (EntryType* const entry = entries.FindByPredicate(isMeant))
	{
		entry->Amount = wanted.Amount;
	}
	else if (entries.Num() < MaxEntries)
	{
		entries.Add(wanted);
	}
}

QP_SERVER_CALL(UQPShoppingListComponent, Server_SetNumForClassInShoppingList).EvenDead();
void UQPShoppingListComponent::Server_SetNumForClassInShoppingList_Implementation(TSubclassOf<UObject> inClass, int32 amount)
{
	if (inClass)
	{
		SetAmount(mShoppingListClassEntries, {inClass, amount},
			[&](const FShoppingListClassEntry& entry) { return entry.ObjectClass == inClass; });
	}
}

QP_SERVER_CALL(UQPShoppingListComponent, Server_SetNumBlueprintsInShoppingList).EvenDead();
void UQPShoppingListComponent::Server_SetNumBlueprintsInShoppingList_Implementation(const FString& blueprintName, int32 amount)
{
	if (!blueprintName.IsEmpty())
	{
		SetAmount(mShoppingListBlueprints, {blueprintName, amount},
			[&](const FShoppingListBlueprintEntry& entry)
			{ return entry.BlueprintName.Equals(blueprintName, ESearchCase::CaseSensitive); });
	}
}

void UQPShoppingListComponent::RemoveAmountFromShoppingList(TSubclassOf<UObject> inClass, int32 amount)
{
	bool isListed;
	if (UQPShoppingListObject* const listObject = GetShoppingListObjectFromClass(inClass, isListed))
	{
		listObject->DecreaseAmount(amount);
	}
}

void UQPShoppingListComponent::RemoveBlueprintFromShoppingList(const FString& blueprintName, int32 amount)
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	bool isListed;
	if (UQPShoppingListObject* const listObject = GetShoppingListObjectFromObject(
			blueprints ? blueprints->GetBlueprintDescriptorByName(blueprintName) : nullptr, isListed))
	{
		listObject->DecreaseAmount(amount);
	}
}

void UQPShoppingListComponent::RemoveFromShoppingList(TSubclassOf<UObject> inClass)
{
	bool isListed;
	if (UQPShoppingListObject* const listObject = GetShoppingListObjectFromClass(inClass, isListed))
	{
		listObject->ClearAmount();
	}
}

void UQPShoppingListComponent::OnBlueprintRemoved(const FString& blueprintName)
{
	for (const auto& [identifier, listObject] : mShoppingListObjects)
	{
		const UQPBlueprintDescriptor* const blueprint = Cast<UQPBlueprintDescriptor>(identifier);
		if (blueprint && blueprint->GetBlueprintNameAsString().Equals(blueprintName, ESearchCase::CaseSensitive))
		{
			UQPShoppingListObject* const removed = listObject;
			mShoppingListObjects.Remove(TObjectPtr<UObject>(identifier));
			mOnShoppingListObjectRemoved.Broadcast(removed);
			break;
		}
	}
	const int32 removed = mShoppingListBlueprints.RemoveAll([&](const FShoppingListBlueprintEntry& entry)
		{ return entry.BlueprintName.Equals(blueprintName, ESearchCase::CaseSensitive); });
	if (removed > 0 && GetOwner()->HasLocalNetOwner())
	{
		BroadcastShoppingListUpdated();
	}
}

void UQPShoppingListComponent::ClearShoppingList()
{
	if (!GetOwner()->HasAuthority())
	{
		Server_ClearShoppingList();
	}
	mShoppingListBlueprints.Empty();
	mShoppingListClassEntries.Empty();
	// The list is emptied first, because ClearAmount() changes it during the loop.
	const auto objects = Exchange(mShoppingListObjects, {});
	for (const auto& [identifier, listObject] : objects)
	{
		listObject->ClearAmount();
	}
	if (GetOwner()->HasLocalNetOwner())
	{
		mOnShoppingListCleared.Broadcast();
		BroadcastShoppingListUpdated();
	}
}

QP_SERVER_CALL(UQPShoppingListComponent, Server_ClearShoppingList).EvenDead();
void UQPShoppingListComponent::Server_ClearShoppingList_Implementation()
{
	ClearShoppingList();
}

void UQPShoppingListComponent::UpdateShoppingList()
{
	if (!mUpdateTimerHandle.IsValid())
	{
		mUpdateTimerHandle =
			GetWorld()->GetTimerManager().SetTimerForNextTick(this, &UQPShoppingListComponent::BroadcastShoppingListUpdated);
	}
}

void UQPShoppingListComponent::BroadcastShoppingListUpdated()
{
	GetWorld()->GetTimerManager().ClearTimer(mUpdateTimerHandle);
	if (AQPPlayerState* const player = GetOwner<AQPPlayerState>())
	{
		player->mOnShoppingListUpdated.Broadcast();
	}
	mOnShoppingListUpdated.Broadcast();
}

// Functions called by the player state

void UQPShoppingListComponent::SetupInitialShoppingListObjectForClassEntries()
{
	// Loops over a copy, because Init() changes mShoppingListClassEntries.
	for (const FShoppingListClassEntry& entry : TArray<FShoppingListClassEntry>(mShoppingListClassEntries))
	{
		if (entry.ObjectClass)
		{
			NewObject<UQPShoppingListObject_Class>(this)->Init(entry.ObjectClass, entry.Amount);
		}
	}
	BroadcastShoppingListUpdated();
}

void UQPShoppingListComponent::SetupInitialShoppingListObjectForBlueprints()
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (!blueprints)
	{
		GetWorld()->GetTimerManager().SetTimerForNextTick(
			this, &UQPShoppingListComponent::SetupInitialShoppingListObjectForBlueprints);
		return;
	}
	for (UQPBlueprintDescriptor* const blueprint : blueprints->GetAllBlueprintDescriptors())
	{
		OnBlueprintAvailable(blueprint);
	}
	blueprints->OnBlueprintDescriptorUpdated.AddUniqueDynamic(this, &UQPShoppingListComponent::OnBlueprintAvailable);
}

void UQPShoppingListComponent::OnBlueprintAvailable(UQPBlueprintDescriptor* blueprintDescriptor)
{
	const FString name = blueprintDescriptor->GetBlueprintNameAsString();
	const FShoppingListBlueprintEntry* const entry = mShoppingListBlueprints.FindByPredicate(
		[&name](const FShoppingListBlueprintEntry& candidate) { return candidate.BlueprintName == name; });
	if (entry && !mShoppingListObjects.Contains(blueprintDescriptor))
	{
		NewObject<UQPShoppingListObject_Object>(this)->Init(blueprintDescriptor, entry->Amount);
	}
}

void UQPShoppingListComponent::CopyShoppingListComponent(const UQPShoppingListComponent* other)
{
	mShoppingListBlueprints = other->mShoppingListBlueprints;
	mShoppingListClassEntries = other->mShoppingListClassEntries;
}

void UQPShoppingListComponent::MigrateShoppingList(const TArray<FShoppingListRecipeEntry>& recipes)
{
	for (const FShoppingListRecipeEntry& recipe : recipes)
	{
		mShoppingListClassEntries.Add({recipe.RecipeClass, recipe.Amount});
	}
}

void UQPShoppingListComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Removes empty entries. Keeps mShoppingListClassEntries whose class is missing, because a later game version may contain it again.
	mShoppingListBlueprints.RemoveAll(
		[](const FShoppingListBlueprintEntry& entry) { return entry.BlueprintName.IsEmpty() && entry.Amount <= 0; });
	mShoppingListClassEntries.RemoveAll(
		[](const FShoppingListClassEntry& entry) { return entry.ObjectClass && entry.Amount <= 0; });
	mShoppingListRecipes.RemoveAll([](const FShoppingListRecipeEntry& entry) { return !entry.RecipeClass || entry.Amount <= 0; });
	MigrateShoppingList(mShoppingListRecipes);
	mShoppingListRecipes.Empty();
}
