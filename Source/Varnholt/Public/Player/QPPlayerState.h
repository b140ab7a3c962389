#pragma once

#include "Common/QPSaveInterface.h"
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
#include "Player/QPPlayerSettings.h"
#include "Player/QPPlayerStateTypes.h"
#include "Progression/QPShoppingListComponent.h"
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
 * Everything that belongs to a player and not to the character: hotbars, appearance, permissions and user interface. Stays on the server
 * when the player leaves, and is used again when the same player returns.
 *
 * The player's computer changes most values immediately and sends them to the server, which saves them. When the player joins again, the
 * server sends them back. While the player is connected, the server replicates only values that other players see, or that the server
 * changes itself.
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
	/** Returns false for bots, and while the game writes the saves that are delivered with it. */
	bool ShouldSave_Implementation() const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	FString GetUserName() const { return GetPlayerName(); }
	UFUNCTION(BlueprintPure)
	FUniqueNetIdRepl GetUniqueNetId() const { return GetUniqueId(); }
	/** ID at an online platform. Always empty, because no platform provides one. */
	UFUNCTION(BlueprintPure)
	FString GetUserID() const { return FString(); }
	/** Null on clients if this state belongs to another player. */
	UFUNCTION(BlueprintPure)
	AQPPlayerController* GetOwningController() const;
	/** Only available on the player's computer. */
	UFUNCTION(BlueprintPure)
	AQPHUD* GetHUD() const;
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;
	UFUNCTION(BlueprintPure)
	bool IsInPlayerArray() const;
	const FClientIdentityInfo& GetClientIdentity() const { return mClientIdentityInfo; }
	void SetClientIdentity(const FClientIdentityInfo& identity) { mClientIdentityInfo = identity; }
	/** Only for loading old saves: all players who can get this state back. The first one is its original owner. */
	UPROPERTY(SaveGame)
	TArray<FClientIdentityInfo> mOwnerIdentities;
	/** Server: stores the location and the items with which a new player starts. Called when the character has the items. */
	void RememberArrival();
	/** Returns true if the character is still near its starting place with only its initial items. It can then be removed. */
	bool IsBodyAsItCame() const;
	/** Returns true if the player has changed nothing that is worth keeping. The server can then delete this state. */
	bool HasNothingOfTheirOwn() const;
	/** Pawn that belongs to the player, also while the player is away. */
	APawn* GetOwnedPawn() const { return mOwnedPawn; }
	void SetOwnedPawn(APawn* pawn);
	/** Unique number of the player. A returning player keeps it if it is still free. -1 if not assigned yet. */
	int32 GetSlotNum() const { return mSlotNum; }
	void SetSlotNum(int32 slot) { mSlotNum = slot; }
	UFUNCTION(BlueprintPure)
	bool IsServerAdmin() const { return mIsServerAdmin; }
	/** Server only. */
	void SetIsServerAdmin(bool isAdmin);
	/** Updates the player's marker on the map. */
	UFUNCTION(BlueprintCallable)
	void UpdateOwningPawnActorRepresentation() const;

	// Hotbars (QPPlayerStateHotbars.cpp)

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
	/** Called on the server and on the player's computer. With an invalid index, no hotbar is active. */
	void SetHotbarIndex(int32 newHotbarIndex);
	void DumpHotbars() const;

	// Rules and settings (QPPlayerStateRules.cpp)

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
	/** Items that the player keeps after a death. Only known on the server. */
	EPlayerKeepInventoryMode GetKeepInventoryMode() const { return mKeepInventoryMode; }
	void SetKeepInventory(EPlayerKeepInventoryMode keepInventoryMode);

	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void AddArmSlots(int32 slotsToAdd);
	UFUNCTION(BlueprintPure)
	int32 GetNumArmSlots() const { return mNumArmSlots; }
	/** Stores the current number of inventory slots as the number that the player has already seen. */
	UFUNCTION(BlueprintCallable)
	void UpdateNumObservedInventorySlots();
	UFUNCTION(BlueprintPure)
	int32 GetNumObservedInventorySlots() const { return mNumObservedInventorySlots; }
	/** True to pay costs from the inventory first, and the rest from the central storage. */
	UFUNCTION(BlueprintCallable)
	void SetTakeFromInventoryBeforeCentralStorage(bool takeFromInventoryBeforeCentralStorage);
	UFUNCTION(BlueprintPure)
	bool GetTakeFromInventoryBeforeCentralStorage() const { return mTakeFromInventoryBeforeCentralStorage; }
	UFUNCTION(BlueprintPure)
	bool HasReceiveInitialItems() const { return mHasReceivedInitialItems; }
	void MarkAsReceivedInitialItems() { mHasReceivedInitialItems = true; }
	void UnmarkAsReceivedInitialItems() { mHasReceivedInitialItems = false; }
	UPROPERTY(SaveGame)
	FInventoryToRespawnWith mInventoryToRespawnWith;

	// Appearance (QPPlayerStateCustomization.cpp)

	const FPlayerCustomizationData& GetPlayerCustomizationData() const { return mPlayerCustomizationData; }
	UFUNCTION(BlueprintCallable)
	void SetPlayerCustomizationData(const FPlayerCustomizationData& NewCustomizationData);
	UFUNCTION(BlueprintCallable)
	void SetPlayerEquipmentCustomizationData(
		TSubclassOf<AQPEquipment> EquipmentType, TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> NewSkin);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> GetCurrentSkinDescForEquipment(
		TSubclassOf<AQPEquipment> EquipmentType) const;
	/** Colors of the player's name tag and pings. Assigned by the game state. */
	UFUNCTION(BlueprintPure)
	FPlayerColorData GetSlotData() const { return mPlayerColorData; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetPingColor() const { return mPlayerColorData.PingColor; }
	UFUNCTION(BlueprintPure)
	FLinearColor GetNametagColor() const { return mPlayerColorData.NametagColor; }
	void SetPlayerColorData(const FPlayerColorData& color);
	/** The player's custom colors for buildings. */
	UFUNCTION(BlueprintPure)
	FFactoryCustomizationColorSlot GetCustomColorData() const { return mCustomColorData; }
	UFUNCTION(BlueprintCallable)
	void SetPlayerCustomizationSlotData(FFactoryCustomizationColorSlot customColorData);
	/** Returns true when the player uses this class of equipment for the first time, and false in all later calls. */
	bool GetAndSetFirstTimeEquipped(const AQPEquipment* equipment);

	// Materials for new buildings (QPPlayerStateMaterials.cpp)

	/** Null if the player has not chosen a material. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetSavedMatDescForMaterialCategory(
		TSubclassOf<UQPCategory> category) const;
	/** Returns the material that the player has chosen. If there is none, stores and returns the category's default. */
	UFUNCTION(BlueprintCallable)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> GetSavedMatDescForBuildableCategory(
		TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory);
	/**
	 * Stores the player's choice for a category of materials. New buildings then use this material if they are available in it. Changes
	 * hotbar shortcuts only if `updateHotbarShortcuts` is true.
	 */
	UFUNCTION(BlueprintCallable)
	void SetSavedMatDescForMaterialCategory(TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool updateHotbarShortcuts);
	/** @param skipRep   True if the server already has the value */
	UFUNCTION(BlueprintCallable)
	void SetSavedMatDescForBuildableCategory(TSubclassOf<UQPCategory> category,
		TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool skipRep = false);
	UFUNCTION(BlueprintCallable)
	void UpdateHotbarShortcutsForMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> newDefaultMaterialDesc);

	// Clipboard for building settings, with one entry for each kind of building (QPPlayerStateClipboard.cpp). Only on the player's
	// computer.

	UFUNCTION(BlueprintCallable)
	void CopyFactoryClipboard(UObject* object);
	/**
	 * Stores copied settings in the clipboard. Called by CopyFactoryClipboard, or later if the settings first have to arrive from the
	 * server.
	 */
	void KeepCopiedSettings(UObject* object, UQPFactoryClipboardSettings* settings);
	UFUNCTION(BlueprintCallable)
	void PasteFactoryClipboard(UObject* object);

	// Progress, messages and shopping list (QPPlayerStateProgress.cpp)

	/** Server: unlocks a schematic for this player only. */
	void GiveAccessToPlayerSpecificSchematic(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(BlueprintPure)
	bool IsPlayerSpecificSchematicPurchased(TSubclassOf<UQPSchematic> schematic) const;
	/** Server: adds a recipe to the list of new recipes, which the player has not looked at yet. */
	void AddNewRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Appends the unlocked recipes that the player has not looked at yet. */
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
	/** Removes the constructed buildings from the player's shopping list. */
	UFUNCTION(Client, Reliable)
	void Client_OnRecipeConstructed(TSubclassOf<UQPRecipe> recipe, int32 numConstructed);
	void Native_OnRecipeConstructed(TSubclassOf<UQPRecipe> recipe, int32 numConstructed);
	void Native_OnBlueprintConstructed(const FString& blueprintName, int32 numConstructed);
	/** Removes a deleted blueprint from the shopping lists of all players. */
	UFUNCTION(BlueprintCallable, Server, Reliable)
	void Server_OnBlueprintRemoved(const FString& blueprintName);
	UFUNCTION(Client, Reliable)
	void Client_OnBlueprintRemoved(const FString& blueprintName);
	UFUNCTION()
	void Native_OnSchematicPurchased(TSubclassOf<UQPSchematic> schematic);
	/** Called for old saves, in which the Blueprint subclass stored the shopping list. Returns this list. */
	UFUNCTION(BlueprintImplementableEvent)
	TArray<FShoppingListRecipeEntry> GetAndClearShoppingListForMigration();

	// State of the user interface (QPPlayerStateInterface.cpp)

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
	/** For map categories that players have created. Each is identified by its name. */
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
	/** Todo list that all players share. */
	UFUNCTION(BlueprintCallable)
	void SetPublicTodoList(const FString& newTodoList);
	UFUNCTION(BlueprintPure)
	FString GetPublicTodoList() const;
	UFUNCTION(Client, Reliable)
	void Client_UpdatePublicTodoList(const FString& updatedTodoList);

	/** With `save`, the widget also counts as opened in later sessions. */
	UFUNCTION(BlueprintCallable)
	void SetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool save);
	/**
	 * Returns true if SetWidgetHasBeenOpened was ever called with `save`. `openedThisSession` becomes true after any call in this session.
	 */
	UFUNCTION(BlueprintPure)
	bool GetWidgetHasBeenOpened(TSubclassOf<UUserWidget> widget, bool& openedThisSession) const;

	// Shop. These values are only stored on the computer that changes them.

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
	/** Called on the player's computer when the player has built a building. */
	UPROPERTY(BlueprintAssignable)
	FOnBuildableConstructedNew BuildableConstructedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnSlotDataUpdated mOnColorDataUpdated;
	UPROPERTY(BlueprintAssignable)
	FQPOnActiveHotbarIndexChanged mOnActiveHotbarIndexChanged;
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
	/** Starts to listen for purchased schematics, as soon as the schematic manager exists. Called on the player's computer. */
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

	// Requests from the player's computer. Each does the same as the function without "Server_" in its name.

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
	/** Adds important messages that were already played to mPlayedMessages. Otherwise, this player would hear them later. */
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

	/** Shortcuts in the first hotbar of a new player. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mDefaultRecipeShortcuts;
	/** Shortcut in the last hotbar of a new player. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEmote> mDefaultEmoteShortcut;

private:
	/** Maximum number of entries in a list that a client sends. */
	static constexpr int32 MaxListEntries = 1000;
	/** Maximum number of characters in a text that a client sends. */
	static constexpr int32 MaxTextLength = 10000;
	static constexpr int32 MaxNameLength = 100;

	/** Starts everything that only runs on the player's computer. Has no effect when called again. */
	void StartForLocalPlayer();

	/**
	 * Called on a client after the player has changed a value. Ignores the server's values for a short time, because they may be older.
	 * TakeAnswers then applies the server's latest values.
	 */
	void WaitForAnswers();
	void TakeAnswers();

	void CreateDefaultHotbars();
	UQPPlayerHotbar* MakeHotbar();
	/** Adds the hotbar and its shortcuts to the replication. */
	void SubscribeToHotbar(UQPPlayerHotbar* hotbar);
	/** Removes the hotbar and its shortcuts from the replication, and destroys the hotbar. */
	void UnsubscribeFromHotbar(UQPPlayerHotbar* hotbar);
	void OnShortcutConstructed(UQPHotbarShortcut* shortcut) { AddReplicatedSubObject(shortcut); }
	void OnShortcutDestroyed(UQPHotbarShortcut* shortcut) { RemoveReplicatedSubObject(shortcut); }
	void UpdateActiveHotbarState();
	void MigrateHotbars();
	void MigrateUniqueId();

	void SetupPlayerRules();
	void SubscribeToPlayerRules();
	void SetupPlayerSettings();
	/** Connects one of the player's rules with its game setting. QPPlayerStateRules.cpp contains the list of all rules. */
	struct FRuleSwitch;
	/** Shows the player's rules in the advanced game settings of the player's computer. */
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
	/** Hotbar that was active when the listeners were last notified. */
	TWeakObjectPtr<UQPPlayerHotbar> mLastActivePlayerHotbar;
	/** Only for loading old saves, which contain the hotbars in this form. */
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
	/** Location at which the player started. Not saved, so it is unset for players who return after a load. */
	TOptional<FVector> mArrivalPlace;
	TArray<FInventoryStack> mArrivalItems;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PlayerRules)
	FPlayerRules mPlayerRules;
	UPROPERTY()
	EPlayerHostilityMode mCreatureHostilityMode = EPlayerHostilityMode::PHM_Passive;
	/** Items that the player keeps after a death. Saved, because loading drops the items of dead players before the players join. */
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

	/** For each category of buildings: the material of which the player builds them. */
	UPROPERTY(SaveGame, Replicated)
	TArray<FSubCategoryMaterialDefault> mBuildableSubCategoryDefaultMatDesc;
	/** For each category of materials: the material that the player has chosen in it. */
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
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_PrivateTodoList)
	FString mPrivateTodoList;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UUserWidget>> mOpenedWidgetsPersistent;
	UPROPERTY()
	TArray<TSubclassOf<UUserWidget>> mOpenedWidgetsThisSession;
	/** Copied settings of buildings. The keys are the classes that GetClipboardMappingClass returns for these buildings. */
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
