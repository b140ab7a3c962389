#include "Blueprint/UserWidget.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Items/QPItemCategory.h"
#include "Map/QPActorRepresentationManager.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPSchematic.h"

// State of the user interface. Each change is applied immediately. A client also sends it to the server, which applies it, too.

/** The length is limited because of clients that send too many entries. */
template <typename ElementType>
static void SetListed(TArray<ElementType>& list, const ElementType& entry, bool isListed, int32 maxEntries)
{
	if (!isListed)
	{
		list.Remove(entry);
	}
	else if (!list.Contains(entry) && list.Num() < maxEntries)
	{
		list.Add(entry);
	}
}

void AQPPlayerState::SetItemCategoryCollapsed(TSubclassOf<UQPItemCategory> itemCategory, bool collapsed)
{
	if (!HasAuthority())
	{
		Server_SetItemCategoryCollapsed(itemCategory, collapsed);
	}
	SetListed(mCollapsedItemCategories, itemCategory, collapsed, MaxListEntries);
}

void AQPPlayerState::Server_SetItemCategoryCollapsed_Implementation(TSubclassOf<UQPItemCategory> itemCategory, bool collapsed)
{
	SetItemCategoryCollapsed(itemCategory, collapsed);
}

void AQPPlayerState::SetMapCategoryCollapsed(ERepresentationType mapCategory, bool collapsed)
{
	if (!HasAuthority())
	{
		Server_SetMapCategoryCollapsed(mapCategory, collapsed);
	}
	SetListed(mCollapsedMapCategories, mapCategory, collapsed, MaxListEntries);
}

void AQPPlayerState::Server_SetMapCategoryCollapsed_Implementation(ERepresentationType mapCategory, bool collapsed)
{
	SetMapCategoryCollapsed(mapCategory, collapsed);
}

void AQPPlayerState::SetCustomMapCategoryCollapsed(const FString& customMapCategory, bool collapsed)
{
	if (!HasAuthority())
	{
		Server_SetCustomMapCategoryCollapsed(customMapCategory, collapsed);
	}
	SetListed(mCollapsedCustomMapCategories, customMapCategory.Left(MaxNameLength), collapsed, MaxListEntries);
}

void AQPPlayerState::Server_SetCustomMapCategoryCollapsed_Implementation(const FString& customMapCategory, bool collapsed)
{
	SetCustomMapCategoryCollapsed(customMapCategory, collapsed);
}

void AQPPlayerState::SetMapFilter(ERepresentationType representationType, bool visible)
{
	if (!HasAuthority())
	{
		Server_SetMapFilter(representationType, visible);
	}
	SetListed(mFilteredOutMapTypes, representationType, !visible, MaxListEntries);
}

void AQPPlayerState::Server_SetMapFilter_Implementation(ERepresentationType representationType, bool visible)
{
	SetMapFilter(representationType, visible);
}

void AQPPlayerState::SetCompassFilter(ERepresentationType representationType, bool visible)
{
	if (!HasAuthority())
	{
		Server_SetCompassFilter(representationType, visible);
	}
	SetListed(mFilteredOutCompassTypes, representationType, !visible, MaxListEntries);
	const APlayerController* const player = GetPlayerController();
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	if (marks && player && player->IsLocalController())
	{
		marks->mOnActorRepresentationTypeFilteredOnCompass.Broadcast(representationType, visible);
	}
}

void AQPPlayerState::Server_SetCompassFilter_Implementation(ERepresentationType representationType, bool visible)
{
	SetCompassFilter(representationType, visible);
}

void AQPPlayerState::SetCentralStorageItemPinned(TSubclassOf<UQPItemDescriptor> itemDescriptor, bool pinned)
{
	if (!HasAuthority())
	{
		Server_SetCentralStorageItemPinned(itemDescriptor, pinned);
	}
	SetListed(mCentralStoragePinnedItems, itemDescriptor, pinned, MaxListEntries);
}

void AQPPlayerState::Server_SetCentralStorageItemPinned_Implementation(TSubclassOf<UQPItemDescriptor> itemDescriptor, bool pinned)
{
	SetCentralStorageItemPinned(itemDescriptor, pinned);
}

void AQPPlayerState::SetCentralStorageInventoryWidgetExpanded(bool expanded)
{
	if (!HasAuthority())
	{
		Server_SetCentralStorageInventoryWidgetExpanded(expanded);
	}
	mCentralStorageInventoryWidgetExpanded = expanded;
}

void AQPPlayerState::Server_SetCentralStorageInventoryWidgetExpanded_Implementation(bool expanded)
{
	SetCentralStorageInventoryWidgetExpanded(expanded);
}

void AQPPlayerState::SetOnlyShowAffordableRecipes(bool enabled)
{
	if (!HasAuthority())
	{
		Server_SetOnlyShowAffordableRecipes(enabled);
	}
	mOnlyShowAffordableRecipes = enabled;
}

void AQPPlayerState::Server_SetOnlyShowAffordableRecipes_Implementation(bool enabled)
{
	SetOnlyShowAffordableRecipes(enabled);
}

void AQPPlayerState::SetShoppingListSettings(FShoppingListSettings newShoppingListSettings)
{
	if (!HasAuthority())
	{
		Server_SetShoppingListSettings(newShoppingListSettings);
	}
	mShoppingListSettings = newShoppingListSettings;
}

void AQPPlayerState::Server_SetShoppingListSettings_Implementation(FShoppingListSettings newShoppingListSettings)
{
	SetShoppingListSettings(newShoppingListSettings);
}

void AQPPlayerState::SetPrivateTodoList(const FString& newTodoList)
{
	mPrivateTodoList = newTodoList.Left(MaxTextLength);
	if (!HasAuthority())
	{
		Server_SetPrivateTodoList(mPrivateTodoList);
		mOwnNotes.Make(mPrivateTodoList);
		WaitForAnswers();
	}
}

QP_SERVER_CALL(AQPPlayerState, Server_SetPrivateTodoList).EvenDead().MaxText(10000);
void AQPPlayerState::Server_SetPrivateTodoList_Implementation(const FString& newTodoList)
{
	SetPrivateTodoList(newTodoList);
}

void AQPPlayerState::SetPublicTodoList(const FString& newTodoList)
{
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (gameState && !HasAuthority())
	{
		gameState->SetPublicTodoList(newTodoList);
		mOwnSharedNotes.Make(newTodoList);
		WaitForAnswers();
	}
	Server_SetPublicTodoList(newTodoList);
}

QP_SERVER_CALL(AQPPlayerState, Server_SetPublicTodoList).EvenDead().MaxText(10000);
void AQPPlayerState::Server_SetPublicTodoList_Implementation(const FString& newTodoList)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->Server_SetPublicTodoList(newTodoList.Left(MaxTextLength));
	}
}

void AQPPlayerState::Client_UpdatePublicTodoList_Implementation(const FString& updatedTodoList)
{
	FString todoList = updatedTodoList;
	mOwnSharedNotes.Hear(todoList);
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetPublicTodoList(todoList);
	}
	mOnPublicTodoListUpdated.Broadcast();
}

FString AQPPlayerState::GetPublicTodoList() const
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	return gameState ? gameState->GetPublicTodoList() : FString();
}

void AQPPlayerState::SetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool save)
{
	if (save)
	{
		if (!HasAuthority())
		{
			Server_SetWidgetHasBeenOpened(widget);
		}
		SetListed(mOpenedWidgetsPersistent, widget, true, MaxListEntries);
	}
	SetListed(mOpenedWidgetsThisSession, widget, true, MaxListEntries);
}

void AQPPlayerState::Server_SetWidgetHasBeenOpened_Implementation(TSubclassOf<UUserWidget> widget)
{
	SetListed(mOpenedWidgetsPersistent, widget, true, MaxListEntries);
}

bool AQPPlayerState::GetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool& openedThisSession) const
{
	openedThisSession = mOpenedWidgetsThisSession.Contains(widget);
	return mOpenedWidgetsPersistent.Contains(widget);
}

void AQPPlayerState::SaveAsShopFavorite(TSubclassOf<UQPSchematic> schematic)
{
	mFavoriteShopSchematics.AddUnique(schematic);
}

void AQPPlayerState::RemoveAsShopFavorite(TSubclassOf<UQPSchematic> schematic)
{
	mFavoriteShopSchematics.Remove(schematic);
}

bool AQPPlayerState::IsShopFavorite(TSubclassOf<UQPSchematic> schematic) const
{
	return mFavoriteShopSchematics.Contains(schematic);
}
