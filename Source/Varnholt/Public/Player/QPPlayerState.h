#pragma once

#include "GameFramework/PlayerState.h"
#include "Items/QPInventoryTypes.h"
#include "Player/QPClientIdentity.h"
#include "Player/QPKeepInventoryMode.h"
#include "Player/QPPlayerHotbar.h"
#include "Progression/QPShoppingListComponent.h"
#include "Saving/QPSaveInterface.h"
#include "Settings/QPPlayerSettings.h"
#include "QPPlayerState.generated.h"

class AQPPlayerController;
class AQPPlayerState;
class UQPMapArea;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSlotDataUpdated, AQPPlayerState*, playerState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPOnActiveHotbarIndexChanged, UQPPlayerHotbar*, hotbar, int32, hotbarIndex);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnHotbarsAvailable);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnAdminStateChanged, AQPPlayerState*, playerState, bool, isAdmin);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnPublicTodoListUpdated);

/** What one player may do that others may not. */
USTRUCT(BlueprintType)
struct FPlayerRules
{
	GENERATED_BODY()

	bool operator==(const FPlayerRules& other) const = default;

	UPROPERTY(SaveGame)
	bool HasInitialized = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool NoBuildCost = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool FlightMode = false;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	bool GodMode = false;
};

/**
 * What belongs to a player, whatever body the player has: hotbars, colour, rules. Stays on the server when the player leaves, and is
 * taken up again by whoever has the same identity.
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
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UFUNCTION(BlueprintPure)
	FString GetUserName() const { return GetPlayerName(); }
	/** Null on clients, but for one's own. */
	UFUNCTION(BlueprintPure)
	AQPPlayerController* GetOwningController() const;
	UFUNCTION(BlueprintPure)
	bool IsInPlayerArray() const;
	const FClientIdentityInfo& GetClientIdentity() const { return mClientIdentityInfo; }
	void SetClientIdentity(const FClientIdentityInfo& identity) { mClientIdentityInfo = identity; }
	/** Also while the player is away. */
	APawn* GetOwnedPawn() const { return mOwnedPawn; }
	void SetOwnedPawn(APawn* pawn) { mOwnedPawn = pawn; }
	/** The lowest number that no other player has; -1 before there is a game. */
	int32 GetSlotNum() const { return mSlotNum; }
	void SetSlotNum(int32 slot) { mSlotNum = slot; }

	UFUNCTION(BlueprintPure)
	bool IsServerAdmin() const { return mIsServerAdmin; }
	/** Server. */
	void SetIsServerAdmin(bool isAdmin);
	const FPlayerRules& GetPlayerRules() const { return mPlayerRules; }
	bool HasReceivedInitialItems() const { return mHasReceivedInitialItems; }
	void SetHasReceivedInitialItems() { mHasReceivedInitialItems = true; }
	UFUNCTION(BlueprintPure)
	UQPShoppingListComponent* GetShoppingListComponent() const { return mShoppingListComponent; }

	UFUNCTION(BlueprintPure)
	FPlayerColorData GetPlayerColorData() const { return mPlayerColorData; }
	void SetPlayerColorData(const FPlayerColorData& color);

	UFUNCTION(Client, Reliable)
	void Client_UpdatePublicTodoList(const FString& newTodoList);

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

	/** What of it stays with the player, and not with the body. */
	EPlayerKeepInventoryMode GetKeepInventoryMode() const { return mKeepInventoryMode; }
	/** What the player gets back after a death. */
	UPROPERTY(SaveGame)
	FInventoryToRespawnWith mInventoryToRespawnWith;

	UPROPERTY(BlueprintAssignable)
	FOnSlotDataUpdated mOnColorDataUpdated;
	UPROPERTY(BlueprintAssignable)
	FQPOnActiveHotbarIndexChanged mOnActiveHotbarIndexChanged;
	/** All hotbars are here. */
	UPROPERTY(BlueprintAssignable)
	FQPOnHotbarsAvailable mOnHotbarsAvailable;
	UPROPERTY(BlueprintAssignable)
	FOnAdminStateChanged mOnAdminStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnPublicTodoListUpdated mOnPublicTodoListUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListUpdated mOnShoppingListUpdated;

protected:
	UFUNCTION()
	void OnRep_PlayerHotbars();
	UFUNCTION()
	void OnRep_CurrentHotbarIndex() { UpdateActiveHotbarState(); }
	UFUNCTION()
	void OnRep_PlayerColorData() { mOnColorDataUpdated.Broadcast(this); }
	UFUNCTION()
	void OnRep_IsServerAdmin() { mOnAdminStateChanged.Broadcast(this, mIsServerAdmin); }

	/** In the first hotbar of a new player. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mDefaultRecipeShortcuts;
	/** In the last one. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEmote> mDefaultEmoteShortcut;

private:
	/** Once, where the player is: there begins what only that machine does. */
	void StartForLocalPlayer();

	void CreateDefaultHotbars();
	UQPPlayerHotbar* MakeHotbar();
	/** The hotbar and all that comes into it reach the clients. */
	void SubscribeToHotbar(UQPPlayerHotbar* hotbar);
	void OnShortcutConstructed(UQPHotbarShortcut* shortcut) { AddReplicatedSubObject(shortcut); }
	void OnShortcutDestroyed(UQPHotbarShortcut* shortcut) { RemoveReplicatedSubObject(shortcut); }
	void UpdateActiveHotbarState();
	void MigrateHotbars();
	void MigrateUniqueId();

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
	UPROPERTY(ReplicatedUsing = OnRep_PlayerColorData)
	FPlayerColorData mPlayerColorData;
	UPROPERTY(SaveGame, Replicated)
	FPlayerRules mPlayerRules;
	UPROPERTY(SaveGame)
	TObjectPtr<APawn> mOwnedPawn;
	UPROPERTY()
	EPlayerKeepInventoryMode mKeepInventoryMode = EPlayerKeepInventoryMode::Keep_Equipment;
	UPROPERTY(SaveGame)
	bool mHasReceivedInitialItems = false;
	UPROPERTY(ReplicatedUsing = OnRep_IsServerAdmin)
	bool mIsServerAdmin = false;
	UPROPERTY(SaveGame)
	FClientIdentityInfo mClientIdentityInfo;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<UQPShoppingListComponent> mShoppingListComponent;
	bool mIsStartedForLocalPlayer = false;
};
