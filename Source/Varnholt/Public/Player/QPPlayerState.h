#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPPlayerCustomizationData.h"
#include "GameFramework/PlayerState.h"
#include "Inventory/QPInventoryTypes.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Misc/Optional.h"
#include "Player/QPClientIdentity.h"
#include "Player/QPKeepInventoryMode.h"
#include "Player/QPOwnChoice.h"
#include "Player/QPPlayerHostilityMode.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerStateTypes.h"
#include "Progression/QPShoppingListComponent.h"
#include "Saving/QPSaveInterface.h"
#include "Settings/QPPlayerSettings.h"
#include "QPPlayerState.generated.h"

class AQPEquipment;
class AQPHUD;
class AQPPlayerController;
class AQPPlayerState;
class FVariant;
class UQPCategory;
class UQPFactoryClipboardSettings;
class UQPGameUI;
class UQPItemCategory;
class UQPItemDescriptor;
class UQPMapArea;
class UQPMessage;
class UQPSchematic;
class UQPSchematicCategory;
class UUserWidget;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSlotDataUpdated, AQPPlayerState*, playerState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPOnActiveHotbarIndexChanged, UQPPlayerHotbar*, hotbar, int32, hotbarIndex);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnHotbarsAvailable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnAdminStateChanged, AQPPlayerState*, playerState, bool, isAdmin);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnPublicTodoListUpdated);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnBuildableConstructedNew, TSubclassOf<UQPItemDescriptor>, itemDesc);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnPlayerCustomizationDataChanged, const FPlayerCustomizationData&, CustomizationData);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnHotbarUpdatedForMaterialDescriptor, TSubclassOf<UQPFactoryCustomizationDescriptor_Material>, materialDesc);

/**
 * What belongs to a player, whatever body the player has: hotbars, looks, rules, and how the player left the screens. Stays on the server
 * when the player leaves, and is taken up again by whoever has the same identity.
 *
 * Most of it is the player's to change: the player's own machine does so at once and tells the server, which saves it and hands it out
 * when the player joins again. Only what others see, or what the server decides, replicates later too.
 */
UCLASS()
class VARNHOLT_API AQPPlayerState : public APlayerState, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPPlayerState();

	void BeginPlay() override;
	void CopyProperties(APlayerState* playerState) override;
	void RegisterPlayerWithSession(bool wasFromInvite) override;
	void UnregisterPlayerWithSession() override;
	void ClientInitialize(AController* controller) override;
	void OnReactivated() override;
	void PostNetInit() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Serialize(FArchive& archive) override;
	/** Saves that come with the project hold nobody. */
	bool ShouldSave_Implementation() const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	FString GetUserName() const { return GetPlayerName(); }
	UFUNCTION(BlueprintPure)
	FUniqueNetIdRepl GetUniqueNetId() const { return GetUniqueId(); }
	/** At the platform's own service: empty, as no platform tells the game. */
	UFUNCTION(BlueprintPure)
	FString GetUserID() const { return FString(); }
	/** Null on clients, but for one's own. */
	UFUNCTION(BlueprintPure)
	AQPPlayerController* GetOwningController() const;
	/** Only at the player's own machine. */
	UFUNCTION(BlueprintPure)
	AQPHUD* GetHUD() const;
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;
	UFUNCTION(BlueprintPure)
	bool IsInPlayerArray() const;
	const FClientIdentityInfo& GetClientIdentity() const { return mClientIdentityInfo; }
	void SetClientIdentity(const FClientIdentityInfo& identity) { mClientIdentityInfo = identity; }
	/** Whose all this is, once a name was enough for somebody to take it up. */
	const TArray<FClientIdentityInfo>& GetOwnerIdentities() const { return mOwnerIdentities; }
	void SetOwnerIdentities(const TArray<FClientIdentityInfo>& owners) { mOwnerIdentities = owners; }
	/** Somebody at another machine came by this name before, and has things here: to them this player gives way. */
	bool HasBorrowedName() const { return mHasBorrowedName; }
	void SetHasBorrowedName(bool hasBorrowedName) { mHasBorrowedName = hasBorrowedName; }
	/** Server: notes where somebody new begins, and with what. Called once their body has that. */
	void RememberArrival();
	/** Whether they still stand where they began, and have what they began with. Nothing is lost with such a body. */
	bool IsBodyAsItCame() const;
	/** Whether the server need not remember them, whatever becomes of their body. */
	bool HasNothingOfTheirOwn() const;
	/** Also while the player is away. */
	APawn* GetOwnedPawn() const { return mOwnedPawn; }
	void SetOwnedPawn(APawn* pawn);
	/** No other player has that number. Whoever comes back keeps it if it is free; -1 before there is a game. */
	int32 GetSlotNum() const { return mSlotNum; }
	void SetSlotNum(int32 slot) { mSlotNum = slot; }
	UFUNCTION(BlueprintPure)
	bool IsServerAdmin() const { return mIsServerAdmin; }
	/** Server. */
	void SetIsServerAdmin(bool isAdmin);
	/** Renews the player's mark on the map. */
	UFUNCTION(BlueprintCallable)
	void UpdateOwningPawnActorRepresentation() const;

	// Hotbars (QPPlayerStateHotbars.cpp).

	void GetAllHotbars(TArray<UQPPlayerHotbar*>& out_hotbars) const { out_hotbars.Append(mPlayerHotbars); }
	UFUNCTION(BlueprintPure)
	int32 GetNumHotbars() const { return mPlayerHotbars.Num(); }
	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetHotbarAtIndex(int32 hotbarIndex) const
	{
		return mPlayerHotbars.IsValidIndex(hotbarIndex) ? mPlayerHotbars[hotbarIndex].Get() : nullptr;
	}
	UFUNCTION(BlueprintPure)
	int32 FindHotbarIndex(const UQPPlayerHotbar* hotbar) const { return mPlayerHotbars.IndexOfByKey(hotbar); }
	UFUNCTION(BlueprintPure)
	int32 GetActiveHotbarIndex() const { return mCurrentHotbarIndex; }
	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetActiveHotbar() const { return GetHotbarAtIndex(mCurrentHotbarIndex); }
	/** Server. Outside the row, no hotbar is active. */
	void SetHotbarIndex(int32 newHotbarIndex);
	/** Into the log. */
	void DumpHotbars() const;

	// Rules and choices (QPPlayerStateRules.cpp).

	const FPlayerRules& GetPlayerRules() const { return mPlayerRules; }
	UFUNCTION(BlueprintCallable)
	void SetNoBuildCost(bool noBuildCost);
	UFUNCTION(BlueprintCallable)
	void SetFlightMode(bool flightMode);
	UFUNCTION(BlueprintCallable)
	void SetGodMode(bool godMode);
	UFUNCTION(BlueprintPure)
	EPlayerHostilityMode GetCreatureHostility() const { return mCreatureHostilityMode; }
	UFUNCTION(BlueprintCallable)
	void SetCreatureHostility(EPlayerHostilityMode hostility);
	/** What stays with the player after a death, and not with the body. Known to the server. */
	EPlayerKeepInventoryMode GetKeepInventoryMode() const { return mKeepInventoryMode; }
	void SetKeepInventory(EPlayerKeepInventoryMode keepInventoryMode);

	/** Server. */
	UFUNCTION(BlueprintCallable)
	void AddArmSlots(int32 slotsToAdd);
	UFUNCTION(BlueprintPure)
	int32 GetNumArmSlots() const { return mNumArmSlots; }
	/** The player has seen how large the inventory is now. */
	UFUNCTION(BlueprintCallable)
	void UpdateNumObservedInventorySlots();
	UFUNCTION(BlueprintPure)
	int32 GetNumObservedInventorySlots() const { return mNumObservedInventorySlots; }
	/** Where costs are taken from first. */
	UFUNCTION(BlueprintCallable)
	void SetTakeFromInventoryBeforeCentralStorage(bool takeFromInventoryBeforeCentralStorage);
	UFUNCTION(BlueprintPure)
	bool GetTakeFromInventoryBeforeCentralStorage() const { return mTakeFromInventoryBeforeCentralStorage; }
	UFUNCTION(BlueprintPure)
	bool HasReceiveInitialItems() const { return mHasReceivedInitialItems; }
	void MarkAsReceivedInitialItems() { mHasReceivedInitialItems = true; }
	void UnmarkAsReceivedInitialItems() { mHasReceivedInitialItems = false; }
	/** What the player gets back after a death. */
	UPROPERTY(SaveGame)
	FInventoryToRespawnWith mInventoryToRespawnWith;

	// Looks (QPPlayerStateCustomization.cpp).

	const FPlayerCustomizationData& GetPlayerCustomizationData() const { return mPlayerCustomizationData; }
	UFUNCTION(BlueprintCallable)
	void SetPlayerCustomizationData(const FPlayerCustomizationData& NewCustomizationData);
	/** In place of the skin that this kind of equipment had. */
	UFUNCTION(BlueprintCallable)
	void SetPlayerEquipmentCustomizationData(
		TSubclassOf<AQPEquipment> EquipmentType, TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> NewSkin);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> GetCurrentSkinDescForEquipment(
		TSubclassOf<AQPEquipment> EquipmentType) const;
	/** By what others know the player. The game state gives it. */
	UFUNCTION(BlueprintPure)
	FPlayerColorData GetSlotData() const { return mPlayerColorData; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetPingColor() const { return mPlayerColorData.PingColor; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetNametagColor() const { return mPlayerColorData.NametagColor; }
	void SetPlayerColorData(const FPlayerColorData& color);
	/** The player's own paint for buildings. */
	UFUNCTION(BlueprintPure)
	FFactoryCustomizationColorSlot GetCustomColorData() const { return mCustomColorData; }
	UFUNCTION(BlueprintCallable)
	void SetPlayerCustomizationSlotData(FFactoryCustomizationColorSlot customColorData);
	/** True once for each kind of equipment. */
	bool GetAndSetFirstTimeEquipped(const AQPEquipment* equipment);

	// Materials for new buildings (QPPlayerStateMaterials.cpp).

	/** Null without a choice. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetSavedMatDescForMaterialCategory(
		TSubclassOf<UQPCategory> category) const;
	/** Without a choice, the category's own default becomes the player's. */
	UFUNCTION(BlueprintCallable)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetSavedMatDescForBuildableCategory(
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory);
	/** Also for the categories of what is built of it; if asked, also for what the hotbars build. */
	UFUNCTION(BlueprintCallable)
	void SetSavedMatDescForMaterialCategory(TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool updateHotbarShortcuts);
	/** With `skipRep`, the server knows already. */
	UFUNCTION(BlueprintCallable)
	void SetSavedMatDescForBuildableCategory(TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool skipRep = false);
	UFUNCTION(BlueprintCallable)
	void UpdateHotbarShortcutsForMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> newDefaultMaterialDesc);

	// Settings that the player copies from one building to others, one for each kind (QPPlayerStateClipboard.cpp). At the player's machine.

	UFUNCTION(BlueprintCallable)
	void CopyFactoryClipboard(UObject* object);
	/** For buildings whose settings the server has to tell first. Until then there is nothing to paste. */
	void KeepCopiedSettings(UObject* object, UQPFactoryClipboardSettings* settings);
	UFUNCTION(BlueprintCallable)
	void PasteFactoryClipboard(UObject* object);

	// What the player has done and heard, and means to do (QPPlayerStateProgress.cpp).

	/** Schematics that only this player bought. Server. */
	void GiveAccessToPlayerSpecificSchematic(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(BlueprintPure)
	bool IsPlayerSpecificSchematicPurchased(TSubclassOf<UQPSchematic> schematic) const;
	/** Recipes that the player has not looked at since they were unlocked. Server. */
	void AddNewRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Appends. */
	UFUNCTION(BlueprintCallable)
	void GetNewRecipes(TArray<TSubclassOf<UQPRecipe>>& out_recipes) const { out_recipes.Append(mNewRecipes); }
	UFUNCTION(BlueprintCallable)
	void RemoveRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	bool HasMessageBeenPlayed(const UQPMessage* message) const { return mPlayedMessages.Contains(message); }
	UFUNCTION(BlueprintPure)
	TArray<UQPMessage*> GetPlayedMessages() const { return TArray<UQPMessage*>(mPlayedMessages); }
	UFUNCTION(BlueprintCallable)
	void MarkMessageAsPlayed(UQPMessage* message);
	TArray<TSubclassOf<UQPMapArea>>& GetPlayerVisitedAreas() { return mVisitedAreas; }
	UFUNCTION(BlueprintPure)
	UQPShoppingListComponent* GetShoppingListComponent() const { return mShoppingListComponent; }
	/** Takes it off the player's shopping list. */
	UFUNCTION(Client, Reliable)
	void Client_OnRecipeConstructed(TSubclassOf<UQPRecipe> recipe, int32 numConstructed);
	void Native_OnRecipeConstructed(TSubclassOf<UQPRecipe> recipe, int32 numConstructed);
	void Native_OnBlueprintConstructed(const FString& blueprintName, int32 numConstructed);
	/** Nobody can build it any more: off everybody's shopping list. */
	UFUNCTION(BlueprintCallable, Server, Reliable)
	void Server_OnBlueprintRemoved(const FString& blueprintName);
	UFUNCTION(Client, Reliable)
	void Client_OnBlueprintRemoved(const FString& blueprintName);
	UFUNCTION()
	void Native_OnSchematicPurchased(TSubclassOf<UQPSchematic> schematic);
	/** What content of older saves kept as the shopping list. */
	UFUNCTION(BlueprintImplementableEvent)
	TArray<FShoppingListRecipeEntry> GetAndClearShoppingListForMigration();

	// How the player left the screens (QPPlayerStateInterface.cpp).

	UFUNCTION(BlueprintCallable)
	void SetItemCategoryCollapsed(TSubclassOf<UQPItemCategory> itemCategory, bool collapsed);
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPItemCategory>> GetCollapsedItemCategories() const { return mCollapsedItemCategories; }
	UFUNCTION(BlueprintCallable)
	void SetMapCategoryCollapsed(ERepresentationType mapCategory, bool collapsed);
	UFUNCTION(BlueprintPure)
	bool GetMapCategoryCollapsed(ERepresentationType mapCategory) const { return mCollapsedMapCategories.Contains(mapCategory); }
	UFUNCTION(BlueprintPure)
	TArray<ERepresentationType> GetCollapsedMapCategories() const { return mCollapsedMapCategories; }
	/** Those that players made, by their names. */
	UFUNCTION(BlueprintCallable)
	void SetCustomMapCategoryCollapsed(const FString& customMapCategory, bool collapsed);
	UFUNCTION(BlueprintPure)
	bool GetCustomMapCategoryCollapsed(const FString& customMapCategory) const
	{
		return mCollapsedCustomMapCategories.Contains(customMapCategory);
	}
	UFUNCTION(BlueprintPure)
	TArray<FString> GetCollapsedCustomMapCategories() const { return mCollapsedCustomMapCategories; }
	UFUNCTION(BlueprintCallable)
	void SetMapFilter(ERepresentationType representationType, bool visible);
	UFUNCTION(BlueprintPure)
	TArray<ERepresentationType> GetFilteredOutMapTypes() const { return mFilteredOutMapTypes; }
	UFUNCTION(BlueprintCallable)
	void SetCompassFilter(ERepresentationType representationType, bool visible);
	UFUNCTION(BlueprintPure)
	TArray<ERepresentationType> GetFilteredOutCompassTypes() const { return mFilteredOutCompassTypes; }

	UFUNCTION(BlueprintCallable)
	void SetCentralStorageItemPinned(TSubclassOf<UQPItemDescriptor> itemDescriptor, bool pinned);
	UFUNCTION(BlueprintPure)
	bool IsCentralStorageItemPinned(TSubclassOf<UQPItemDescriptor> itemDescriptor) const
	{
		return mCentralStoragePinnedItems.Contains(itemDescriptor);
	}
	UFUNCTION(BlueprintCallable)
	void SetCentralStorageInventoryWidgetExpanded(bool expanded);
	UFUNCTION(BlueprintPure)
	bool IsCentralStorageInventoryWidgetExpanded() const { return mCentralStorageInventoryWidgetExpanded; }
	UFUNCTION(BlueprintCallable)
	void SetOnlyShowAffordableRecipes(bool enabled);
	UFUNCTION(BlueprintPure)
	bool GetOnlyShowAffordableRecipes() const { return mOnlyShowAffordableRecipes; }
	UFUNCTION(BlueprintCallable)
	void SetShoppingListSettings(FShoppingListSettings newShoppingListSettings);
	UFUNCTION(BlueprintPure)
	FShoppingListSettings GetShoppingListSettings() const { return mShoppingListSettings; }

	UFUNCTION(BlueprintCallable)
	void SetPrivateTodoList(const FString& newTodoList);
	UFUNCTION(BlueprintPure)
	FString GetPrivateTodoList() const { return mPrivateTodoList; }
	/** The one that all players write on. */
	UFUNCTION(BlueprintCallable)
	void SetPublicTodoList(const FString& newTodoList);
	UFUNCTION(BlueprintPure)
	FString GetPublicTodoList() const;
	UFUNCTION(Client, Reliable)
	void Client_UpdatePublicTodoList(const FString& updatedTodoList);

	/** With `save`, also in the sessions to come. */
	UFUNCTION(BlueprintCallable)
	void SetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool save);
	/** Whether it is saved that it was. */
	UFUNCTION(BlueprintPure)
	bool GetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool& openedThisSession) const;

	// The shop. Only the machine that changes it knows.

	UFUNCTION(BlueprintCallable)
	void SaveAsShopFavorite(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(BlueprintCallable)
	void RemoveAsShopFavorite(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(BlueprintCallable)
	void RemoveAllShopFavorites() { mFavoriteShopSchematics.Empty(); }
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPSchematic>> GetShopFavorites() const { return mFavoriteShopSchematics; }
	UFUNCTION(BlueprintPure)
	bool IsShopFavorite(TSubclassOf<UQPSchematic> schematic) const;
	UFUNCTION(BlueprintCallable)
	void SetShoppingCart(TMap<TSubclassOf<UQPSchematic>, int32> shoppingCart) { mShoppingCart = shoppingCart; }
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<UQPSchematic>, int32> GetShoppingCart() const { return mShoppingCart; }
	UFUNCTION(BlueprintCallable)
	void SetLastSelectedResourceSinkShopCategory(TSubclassOf<UQPSchematicCategory> category)
	{
		mLastSelectedResourceSinkShopCategory = category;
	}
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPSchematicCategory> GetLastSelectedResourceSinkShopCategory() const
	{
		return mLastSelectedResourceSinkShopCategory;
	}

	UPROPERTY(BlueprintAssignable)
	FOnHotbarUpdatedForMaterialDescriptor mOnHotbarUpdatedForMaterialDescriptor;
	UPROPERTY(BlueprintAssignable)
	FOnPublicTodoListUpdated mOnPublicTodoListUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListUpdated mOnShoppingListUpdated;
	/** Where the player is: what they asked for stands now. */
	UPROPERTY(BlueprintAssignable)
	FOnBuildableConstructedNew BuildableConstructedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnSlotDataUpdated mOnColorDataUpdated;
	UPROPERTY(BlueprintAssignable)
	FQPOnActiveHotbarIndexChanged mOnActiveHotbarIndexChanged;
	/** All hotbars are here. */
	UPROPERTY(BlueprintAssignable)
	FQPOnHotbarsAvailable mOnHotbarsAvailable;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerCustomizationDataChanged mOnPlayerCustomizationDataChanged;
	UPROPERTY(BlueprintAssignable)
	FOnAdminStateChanged mOnAdminStateChanged;

protected:
	UFUNCTION()
	void OnRep_PlayerHotbars();
	UFUNCTION()
	void OnRep_PlayerSpecificSchematics(const TArray<TSubclassOf<UQPSchematic>>& previousPlayerSpecificSchematics);
	/** At the player's own machine, as soon as the schematic manager has arrived. */
	void ListenForSchematicPurchased();
	UFUNCTION()
	void OnRep_CurrentHotbarIndex();
	UFUNCTION()
	void OnRep_PlayerColorData() { Native_OnPlayerColorDataUpdated(); }
	UFUNCTION()
	void OnRep_PlayerCustomizationData();
	UFUNCTION()
	void OnRep_CustomColorData() { mOwnPaint.Hear(mCustomColorData); }
	UFUNCTION()
	void OnRep_PrivateTodoList() { mOwnNotes.Hear(mPrivateTodoList); }
	UFUNCTION()
	void OnRep_PlayerRules();
	UFUNCTION()
	void OnRep_IsServerAdmin() { mOnAdminStateChanged.Broadcast(this, mIsServerAdmin); }

	// How the player's own machine tells the server what the player changed. Each does what the function of that name does.

	UFUNCTION(Server, Reliable)
	void Server_SetNoBuildCost(bool noBuildCost);
	UFUNCTION(Server, Reliable)
	void Server_SetFlightMode(bool flightMode);
	UFUNCTION(Server, Reliable)
	void Server_SetGodMode(bool godMode);
	UFUNCTION(Server, Reliable)
	void Server_SetCreatureHostility(EPlayerHostilityMode hostility);
	UFUNCTION(Server, Reliable)
	void Server_SetKeepInventory(EPlayerKeepInventoryMode keepInventoryMode);
	UFUNCTION(Server, Reliable)
	void Server_UpdateNumObservedInventorySlots();
	UFUNCTION(Server, Reliable)
	void Server_SetTakeFromInventoryBeforeCentralStorage(bool takeFromInventoryBeforeCentralStorage);
	UFUNCTION(Server, Reliable)
	void Server_SetPlayerCustomizationData(const FPlayerCustomizationData& NewCustomizationData);
	UFUNCTION(Server, Reliable)
	void Server_SetPlayerCustomizationSlotData(FFactoryCustomizationColorSlot customColorData);
	UFUNCTION(Server, Reliable)
	void Server_SetSavedMatDescForMaterialCategory(
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc);
	UFUNCTION(Server, Reliable)
	void Server_SetSavedMatDescForBuildableCategory(
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc);
	UFUNCTION(Server, Reliable)
	void Server_UpdateRecipeShortcut(UQPPlayerHotbar* hotbar, int32 shortcutIndex, TSubclassOf<UQPRecipe> newRecipe);
	UFUNCTION(Server, Reliable)
	void Server_RemoveRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(Server, Reliable)
	void Server_MarkMessageAsPlayed(UQPMessage* message);
	/** What everybody in this world has heard is no news to those who come later. */
	void FetchImportantMessages();
	UFUNCTION(Server, Reliable)
	void Server_SetItemCategoryCollapsed(TSubclassOf<UQPItemCategory> itemCategory, bool collapsed);
	UFUNCTION(Server, Reliable)
	void Server_SetMapCategoryCollapsed(ERepresentationType mapCategory, bool collapsed);
	UFUNCTION(Server, Reliable)
	void Server_SetCustomMapCategoryCollapsed(const FString& customMapCategory, bool collapsed);
	UFUNCTION(Server, Reliable)
	void Server_SetMapFilter(ERepresentationType representationType, bool visible);
	UFUNCTION(Server, Reliable)
	void Server_SetCompassFilter(ERepresentationType representationType, bool visible);
	UFUNCTION(Server, Reliable)
	void Server_SetCentralStorageItemPinned(TSubclassOf<UQPItemDescriptor> itemDescriptor, bool pinned);
	UFUNCTION(Server, Reliable)
	void Server_SetCentralStorageInventoryWidgetExpanded(bool expanded);
	UFUNCTION(Server, Reliable)
	void Server_SetOnlyShowAffordableRecipes(bool enabled);
	UFUNCTION(Server, Reliable)
	void Server_SetShoppingListSettings(FShoppingListSettings newShoppingListSettings);
	UFUNCTION(Server, Reliable)
	void Server_SetPrivateTodoList(const FString& newTodoList);
	UFUNCTION(Server, Reliable)
	void Server_SetPublicTodoList(const FString& newTodoList);
	UFUNCTION(Server, Reliable)
	void Server_SetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget);

	/** In the first hotbar of a new player. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mDefaultRecipeShortcuts;
	/** In the last one. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEmote> mDefaultEmoteShortcut;

private:
	/** What one player can make the server keep: entries of a list, characters of a text. */
	static constexpr int32 MaxListEntries = 1000;
	static constexpr int32 MaxTextLength = 10000;
	static constexpr int32 MaxNameLength = 100;

	/** Once, where the player is: there begins what only that machine does. */
	void StartForLocalPlayer();

	/** After each choice that was made on a client. */
	void WaitForAnswers();
	void TakeAnswers();

	void CreateDefaultHotbars();
	UQPPlayerHotbar* MakeHotbar();
	/** The hotbar and all that comes into it reach the clients. */
	void SubscribeToHotbar(UQPPlayerHotbar* hotbar);
	/** Ends the hotbar, too. */
	void UnsubscribeFromHotbar(UQPPlayerHotbar* hotbar);
	void OnShortcutConstructed(UQPHotbarShortcut* shortcut) { AddReplicatedSubObject(shortcut); }
	void OnShortcutDestroyed(UQPHotbarShortcut* shortcut) { RemoveReplicatedSubObject(shortcut); }
	void UpdateActiveHotbarState();
	void MigrateHotbars();
	void MigrateUniqueId();

	void SetupPlayerRules();
	void SubscribeToPlayerRules();
	void SetupPlayerSettings();
	/** One of the player's own rules. Each has a line in QPPlayerStateRules.cpp. */
	struct FRuleSwitch;
	/** The rules of the world, as the player's own machine has them, show what holds for the player. */
	void PushPlayerRulesToAdvancedGameSettings();
	void SetRule(bool FPlayerRules::*rule, bool value);
	void ShowRule(const TCHAR* option, bool value);
	void OnNoBuildCostUpdated(const FString& option, const FVariant& value);
	void OnFlightModeUpdated(const FString& option, const FVariant& value);
	void OnGodModeUpdated(const FString& option, const FVariant& value);
	void OnCreatureHostilityModeUpdated(const FString& option, const FVariant& value);
	void OnKeepInventoryUpdated(const FString& option, const FVariant& value);
	void Native_OnPlayerColorDataUpdated();

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerHotbars)
	TArray<TObjectPtr<UQPPlayerHotbar>> mPlayerHotbars;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentHotbarIndex)
	int32 mCurrentHotbarIndex = 0;
	/** What listeners heard last. */
	TWeakObjectPtr<UQPPlayerHotbar> mLastActivePlayerHotbar;
	/** Of older saves. */
	UPROPERTY(SaveGame)
	TArray<FHotbar> mHotbars;

	UPROPERTY(Replicated)
	int32 mSlotNum = INDEX_NONE;
	UPROPERTY(SaveGame)
	TObjectPtr<APawn> mOwnedPawn;
	UPROPERTY(ReplicatedUsing = OnRep_IsServerAdmin)
	bool mIsServerAdmin = false;
	UPROPERTY(SaveGame)
	FClientIdentityInfo mClientIdentityInfo;
	UPROPERTY(SaveGame)
	TArray<FClientIdentityInfo> mOwnerIdentities;
	UPROPERTY(SaveGame)
	bool mHasBorrowedName = false;
	/** Not saved: unset for those who come back after a load. */
	TOptional<FVector> mArrivalPlace;
	TArray<FInventoryStack> mArrivalItems;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerRules)
	FPlayerRules mPlayerRules;
	UPROPERTY()
	EPlayerHostilityMode mCreatureHostilityMode = EPlayerHostilityMode::PHM_Passive;
	/** Saved for those who are dead meanwhile. Who joins brings their own. */
	UPROPERTY(SaveGame)
	EPlayerKeepInventoryMode mKeepInventoryMode = EPlayerKeepInventoryMode::Keep_Equipment;
	UPROPERTY(SaveGame)
	bool mHasReceivedInitialItems = false;
	UPROPERTY(SaveGame, Replicated)
	int32 mNumArmSlots = 1;
	UPROPERTY(SaveGame, Replicated)
	int32 mNumObservedInventorySlots = 0;
	UPROPERTY(SaveGame, Replicated)
	bool mTakeFromInventoryBeforeCentralStorage = false;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerCustomizationData)
	FPlayerCustomizationData mPlayerCustomizationData;
	UPROPERTY(ReplicatedUsing = OnRep_PlayerColorData)
	FPlayerColorData mPlayerColorData;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CustomColorData)
	FFactoryCustomizationColorSlot mCustomColorData;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<AQPEquipment>> mRememberedFirstTimeEquipmentClasses;

	/** By the category of the buildings. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FSubCategoryMaterialDefault> mBuildableSubCategoryDefaultMatDesc;
	/** By the category in which the player chose. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FSubCategoryMaterialDefault> mMaterialSubCategoryDefaultMatDesc;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerSpecificSchematics)
	TArray<TSubclassOf<UQPSchematic>> mPlayerSpecificSchematics;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPRecipe>> mNewRecipes;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<UQPMessage>> mPlayedMessages;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPMapArea>> mVisitedAreas;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPShoppingListComponent> mShoppingListComponent;

	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPItemCategory>> mCollapsedItemCategories;
	UPROPERTY(SaveGame, Replicated)
	TArray<ERepresentationType> mCollapsedMapCategories;
	UPROPERTY(SaveGame, Replicated)
	TArray<FString> mCollapsedCustomMapCategories;
	UPROPERTY(SaveGame, Replicated)
	TArray<ERepresentationType> mFilteredOutMapTypes;
	UPROPERTY(SaveGame, Replicated)
	TArray<ERepresentationType> mFilteredOutCompassTypes;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPItemDescriptor>> mCentralStoragePinnedItems;
	UPROPERTY(SaveGame, Replicated)
	bool mCentralStorageInventoryWidgetExpanded = true;
	UPROPERTY(SaveGame, Replicated)
	bool mOnlyShowAffordableRecipes = false;
	UPROPERTY(SaveGame, Replicated)
	FShoppingListSettings mShoppingListSettings;
	/** Nobody else reads it. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PrivateTodoList)
	FString mPrivateTodoList;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UUserWidget>> mOpenedWidgetsPersistent;
	UPROPERTY()
	TArray<TSubclassOf<UUserWidget>> mOpenedWidgetsThisSession;
	/** By the class that the buildings name for their kind. */
	UPROPERTY(Transient)
	TMap<TSubclassOf<UObject>, TObjectPtr<UQPFactoryClipboardSettings>> mFactoryClipboard;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPSchematic>> mFavoriteShopSchematics;
	UPROPERTY()
	TMap<TSubclassOf<UQPSchematic>, int32> mShoppingCart;
	UPROPERTY()
	TSubclassOf<UQPSchematicCategory> mLastSelectedResourceSinkShopCategory;

	TQPOwnChoice<int32> mOwnHotbarIndex;
	TQPOwnChoice<FPlayerRules> mOwnRules;
	TQPOwnChoice<FPlayerCustomizationData> mOwnLooks;
	TQPOwnChoice<FFactoryCustomizationColorSlot> mOwnPaint;
	TQPOwnChoice<FString> mOwnNotes;
	TQPOwnChoice<FString> mOwnSharedNotes;
	FTimerHandle mAnswersTimer;
	bool mIsStartedForLocalPlayer = false;
	bool mIsShowingRule = false;
};
