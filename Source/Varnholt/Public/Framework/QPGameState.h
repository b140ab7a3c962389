#pragma once

#include "Common/QPSaveInterface.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPSwatchGroup.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/GameState.h"
#include "Map/QPMapArea.h"
#include "Misc/DateTime.h"
#include "Player/QPPlayerSettings.h"
#include "QPGameState.generated.h"

class AQPActorRepresentationManager;
class AQPBlueprintSubsystem;
class AQPCentralStorageSubsystem;
class AQPCharacterPlayer;
class AQPChatManager;
class AQPCircuitSubsystem;
class AQPConveyorChainSubsystem;
class AQPCreatureSubsystem;
class AQPDroneSubsystem;
class AQPEventSubsystem;
class AQPGamePhaseManager;
class AQPGameRulesSubsystem;
class AQPIconDatabaseSubsystem;
class AQPItemRegrowSubsystem;
class AQPMapManager;
class AQPPipeSubsystem;
class AQPPlayerState;
class AQPProjectAssembly;
class AQPRadioactivitySubsystem;
class AQPRailroadSubsystem;
class AQPRecipeManager;
class AQPResearchManager;
class AQPResourceSinkSubsystem;
class AQPScannableSubsystem;
class AQPSchematicManager;
class AQPSignSubsystem;
class AQPStatisticsSubsystem;
class AQPStorySubsystem;
class AQPTestManager;
class AQPTutorialIntroManager;
class AQPUnlockSubsystem;
class AQPVehicleSubsystem;
class AQPWorldEventSubsystem;
class AQPWorldGridSubsystem;
class UOnlineUserInfo;
class UQPItemDescriptor;
class UQPSchematic;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FVisitedMapAreaDelegate, TSubclassOf<UQPMapArea>, mapArea);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnTetrominoLeaderBoardUpdated);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPlayerStateSlotDataUpdated, AQPPlayerState*, playerState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSessionNameChanged, FString, sessionName);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnAutoSaveTimeNotification, float, timeLeft);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnAutoSaveFinished);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRestartTimeNotification, float, timeLeft);
DECLARE_MULTICAST_DELEGATE(FOnClientSubsystemsIsValid);

/** Best result in a level of the mini game. */
USTRUCT(BlueprintType)
struct FMiniGameResult
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString LevelName;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FString PlayerName;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 Points = 0;
};

/** A named color that players can choose from a list. */
USTRUCT(BlueprintType)
struct FGlobalColorPreset
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	FText PresetName;
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	FLinearColor Color = FLinearColor::Black;
};

/** Default swatch (color scheme) for new buildings of one group. */
USTRUCT(BlueprintType)
struct FSwatchGroupData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPSwatchGroup> SwatchGroup;
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> Swatch;
};

/**
 * State that all players share. Contains the replicated subsystems, each with its own `Get`. Clients receive them one after another. Check
 * AreClientSubsystemsValid() before use, or wait for mOnClientSubsystemsValid.
 */
UCLASS()
class VARNHOLT_API AQPGameState : public AGameState, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPGameState();

	/** Returns the game state of the object's world. Null if there is none, or while the world is being destroyed. */
	static AQPGameState* Find(const UObject* worldContext);
	static AQPGameState* Find(const UWorld* world);

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Subsystems (QPGameStateServices.cpp)

	/** Server only. Spawns the subsystems, before any actor begins play. */
	virtual void Init();
	UFUNCTION(BlueprintPure)
	bool AreClientSubsystemsValid() const;
	FOnClientSubsystemsIsValid mOnClientSubsystemsValid;

	AQPCircuitSubsystem* GetCircuitSubsystem() const { return mCircuitSubsystem; }
	AQPRailroadSubsystem* GetRailroadSubsystem() const { return mRailroadSubsystem; }
	AQPRecipeManager* GetRecipeManager() const { return mRecipeManager; }
	AQPEventSubsystem* GetEventSubsystem() const { return mEventSubsystem; }
	UFUNCTION(BlueprintPure)
	AQPSchematicManager* GetSchematicManager() const { return mSchematicManager; }
	UFUNCTION(BlueprintPure)
	AQPGamePhaseManager* GetGamePhaseManager() const { return mGamePhaseManager; }
	UFUNCTION(BlueprintPure)
	AQPResearchManager* GetResearchManager() const { return mResearchManager; }
	UFUNCTION(BlueprintPure)
	AQPActorRepresentationManager* GetActorRepresentationManager() const { return mActorRepresentationManager; }
	AQPStorySubsystem* GetStorySubsystem() const { return mStorySubsystem; }
	AQPRadioactivitySubsystem* GetRadioactivitySubsystem() const { return mRadioactivitySubsystem; }
	UFUNCTION(BlueprintPure)
	AQPTutorialIntroManager* GetTutorialIntroManager() const { return mTutorialIntroManager; }
	AQPChatManager* GetChatManager() const { return mChatManager; }
	AQPCentralStorageSubsystem* GetCentralStorageSubsystem() const { return mCentralStorageSubsystem; }
	AQPMapManager* GetMapManager() const { return mMapManager; }
	AQPUnlockSubsystem* GetUnlockSubsystem() const { return mUnlockSubsystem; }
	AQPPipeSubsystem* GetPipeSubsystem() const { return mPipeSubsystem; }
	AQPResourceSinkSubsystem* GetResourceSinkSubsystem() const { return mResourceSinkSubsystem; }
	AQPItemRegrowSubsystem* GetItemRegrowSubsystem() const { return mItemRegrowSubsystem; }
	AQPVehicleSubsystem* GetVehicleSubsystem() const { return mVehicleSubsystem; }
	AQPWorldGridSubsystem* GetWorldGridSubsystem() const { return mWorldGridSubsystem; }
	AQPDroneSubsystem* GetDroneSubsystem() const { return mDroneSubsystem; }
	AQPStatisticsSubsystem* GetStatisticsSubsystem() const { return mStatisticsSubsystem; }
	AQPSignSubsystem* GetSignSubsystem() const { return mSignSubsystem; }
	AQPCreatureSubsystem* GetCreatureSubsystem() const { return mCreatureSubsystem; }
	AQPScannableSubsystem* GetScannableSubsystem() const { return mScannableSubsystem; }
	AQPBlueprintSubsystem* GetBlueprintSubsystem() const { return mBlueprintSubsystem; }
	AQPGameRulesSubsystem* GetGameRulesSubsystem() const { return mGameRulesSubsystem; }
	AQPIconDatabaseSubsystem* GetIconDatabaseSubsystem() const { return mIconDatabaseSubsystem; }
	AQPWorldEventSubsystem* GetWorldEventSubsystem() const { return mWorldEventSubsystem; }
	AQPConveyorChainSubsystem* GetConveyorChainSubsystem() const { return mConveyorChainSubsystem; }
	AQPTestManager* GetTestManager() const { return mTestManager; }
	AQPProjectAssembly* GetProjectAssembly() const { return mProjectAssembly; }
	/** Server only. If the world already has another project assembly, logs an error and keeps the first one. */
	void SetProjectAssembly(AQPProjectAssembly* projectAssembly);

	// Players (QPGameState.cpp)

	void AddPlayerState(APlayerState* playerState) override;
	void RemovePlayerState(APlayerState* playerState) override;
	void NotifyPlayerAdded(AQPCharacterPlayer* inPlayer);
	/** Number of human players. PlayerArray may also contain bots, such as the characters in a cutscene. */
	int32 GetNumPlayers() const;
	/** Returns the player who is logged in with one of this user's accounts, or null. */
	UFUNCTION(BlueprintCallable)
	AQPPlayerState* FindPlayerStateForOnlineUser(const UOnlineUserInfo* onlineUser) const;

	// Progress of the players

	void AddUniqueVisistedMapArea(TSubclassOf<UQPMapArea> mapArea);
	UFUNCTION(BlueprintCallable)
	bool IsMapAreaVisisted(TSubclassOf<UQPMapArea> inArea) const { return mVisitedMapAreas.Contains(inArea); }
	UFUNCTION(BlueprintCallable)
	void GetVisitedMapAreas(TArray<TSubclassOf<UQPMapArea>>& out_areas) const { out_areas.Append(mVisitedMapAreas); }
	/** Records that players have picked up an item of this class, if the class requires such a record. */
	void ItemPickedUp(TSubclassOf<UQPItemDescriptor> itemClass);
	UFUNCTION(BlueprintPure)
	bool IsItemEverPickedUp(TSubclassOf<UQPItemDescriptor> itemClass) const;
	/** Adds a result to the leader board. Keeps only the better result for each level of the mini-game. */
	UFUNCTION(BlueprintCallable)
	void AddTetrominoResult(const FMiniGameResult& result);
	UFUNCTION(BlueprintPure)
	TArray<FMiniGameResult> GetTetrominoLeaderBoard() const { return mTetrominoLeaderBoard; }

	void SetIsTradingPostBuilt(bool isBuilt) { mIsTradingPostBuilt = isBuilt; }
	UFUNCTION(BlueprintPure)
	bool IsTradingPostBuilt() const { return mIsTradingPostBuilt; }
	UFUNCTION(BlueprintCallable)
	void SetHasInitalTradingPostLandAnimPlayed();
	UFUNCTION(BlueprintPure)
	bool HasInitalTradingPostLandAnimPlayed() const { return mHasInitalTradingPostLandAnimPlayed; }
	UFUNCTION(BlueprintCallable)
	void SetIsSpaceElevatorBuilt(bool isBuilt) { mIsSpaceElevatorBuilt = isBuilt; }
	UFUNCTION(BlueprintPure)
	bool IsSpaceElevatorBuilt() const { return mIsSpaceElevatorBuilt; }

	// Session

	void SetSessionName(const FString& name);
	UFUNCTION(BlueprintPure)
	FString GetSessionName() const { return mReplicatedSessionName; }
	/** Returns the play time of the session in seconds, including the time before the last load. */
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayDuration() const;
	UFUNCTION(BlueprintPure)
	FDateTime GetServerLocalDateTime() const;

	/** Server only. Changes the to-do list that all players share. Not a remote call, in spite of its name. */
	void Server_SetPublicTodoList(const FString& newTodoList);
	/** Stores the list that the server has sent. */
	void SetPublicTodoList(const FString& newTodoList) { mPublicTodoList = newTodoList; }
	FString GetPublicTodoList() const { return mPublicTodoList; }

	UFUNCTION(BlueprintCallable)
	void SetCheatNoCost(bool noCost);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoCost() const { return mCheatNoCost; }
	/** Factor by which players craft faster by hand while the cheat TurboProductionMode is on. */
	float GetTurboModeMultiplier() const { return mTurboModeMultiplier; }
	UFUNCTION(BlueprintCallable)
	void SetCheatNoPower(bool noPower);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoPower() const { return mCheatNoPower; }
	UFUNCTION(BlueprintCallable)
	void SetCheatNoFuel(bool noFuel);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoFuel() const { return mCheatNoFuel; }
	/** Enables creative mode, which cannot be disabled again. On a client, sends a request to the server. */
	UFUNCTION(BlueprintCallable)
	void SetCreativeModeEnabled();
	UFUNCTION(BlueprintPure)
	bool IsCreativeModeEnabled() const { return mIsCreativeModeEnabled; }

	// Colors (QPGameStateColors.cpp)

	/** Server only. Gives the player the next free color. It is free again when the player leaves. */
	void ClaimPlayerColor(AQPPlayerState* playerState);
	void ReleasePlayerColor(AQPPlayerState* playerState);

	UFUNCTION(BlueprintCallable)
	TArray<FGlobalColorPreset> GetStaticColorPresets() const { return mStaticGlobalColorPresets; }
	UFUNCTION(BlueprintCallable)
	TArray<FGlobalColorPreset> GetPlayerColorPresets() const { return mPlayerGlobalColorPresets; }
	UFUNCTION(BlueprintCallable)
	void AddPlayerColorPreset(FText presetName, FLinearColor color);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerColorPresetAtIndex(int32 index);

	/**
	 * Server only. Sets the initial colors of buildings. Only the first call has an effect. Use Server_SetBuildingColorDataForSlot later.
	 */
	void SetupColorSlots_Data(const TArray<FFactoryCustomizationColorSlot>& colorSlots);
	UFUNCTION(Server, Reliable)
	void Server_SetBuildingColorDataForSlot(uint8 slotIdx, FFactoryCustomizationColorSlot colorData);
	/** For a slot that does not exist, returns black and logs a warning. */
	FFactoryCustomizationColorSlot GetBuildingColorDataForSlot(uint8 slot) const;
	/** Return the colors of a slot, or of the last slot if it does not exist. */
	FLinearColor GetBuildingColorPrimary_Linear(uint8 slot) const { return FindColorSlot(slot).PrimaryColor; }
	FLinearColor GetBuildingColorSecondary_Linear(uint8 slot) const { return FindColorSlot(slot).SecondaryColor; }
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_SetBuildableLightColorSlot(uint8 slotIdx, FLinearColor color);

	UFUNCTION(BlueprintPure)
	TArray<FSwatchGroupData> GetSwatchGroupData() const { return mSwatchGroupDatum; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> GetCurrentSwatchForSwatchGroup(
		TSubclassOf<UQPSwatchGroup> swatchGroup) const;
	UFUNCTION(BlueprintCallable)
	void SetDefaultSwatchForBuildableGroup(
		TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch);
	/** Returns true if players have unlocked painting. */
	UFUNCTION(BlueprintPure)
	bool IsCustomizerRecipeUnlocked() const;

	// Saving, and notifications about it (QPGameStateSaving.cpp)

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	void BroadcastAutoSaveTimeNotification(float timeLeft);
	void BroadcastAutoSaveFinishedNotification();
	void BroadcastServerRestartTimeNotification(float timeLeft);

	UPROPERTY(BlueprintAssignable)
	FVisitedMapAreaDelegate MapAreaVisistedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnTetrominoLeaderBoardUpdated mOnTetrominoLeaderBoardUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerStateSlotDataUpdated mOnPlayerStateSlotDataUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnSessionNameChanged OnSessionNameChanged;
	UPROPERTY(BlueprintAssignable)
	FOnAutoSaveTimeNotification mOnAutoSaveTimeNotification;
	UPROPERTY(BlueprintAssignable)
	FOnAutoSaveFinished mOnAutoSaveFinished;
	UPROPERTY(BlueprintAssignable)
	FOnRestartTimeNotification mOnRestartTimeNotification;
	TMulticastDelegate<void(bool)> mOnCreativeModeEnabledChanged;
	TMulticastDelegate<void()> mOnNumPlayersChanged;

protected:
	void HandleMatchHasStarted() override;

	UFUNCTION()
	void CheckClientSubsystemsValid();
	UFUNCTION()
	void OnRep_RecipeManager();
	UFUNCTION()
	void OnRep_MapAreaVisited();
	UFUNCTION()
	void OnRep_TetrominoLeaderBoard();
	UFUNCTION()
	void OnRep_SessionName();
	UFUNCTION()
	void OnRep_CreativeModeEnabled();
	UFUNCTION()
	void OnRep_CheatNoPower();
	UFUNCTION()
	void OnRep_BuildingColorSlot_Data();
	UFUNCTION()
	void OnRep_BuildableLightColorSlots();
	UFUNCTION()
	void OnPlayerStateSlotDataUpdated(AQPPlayerState* playerState);

private:
	template <typename T>
	void SpawnSubsystem(TObjectPtr<T>& out_subsystem, const TSoftClassPtr<T>& type, FName name);
	int32 FindFreeSlot(const AQPPlayerState* playerState) const;
	const FFactoryCustomizationColorSlot& FindColorSlot(uint8 slot) const;
	void RepairLightColors();
	void RepairSwatchGroups();
	void TryGiveStartingRecipes(const AQPCharacterPlayer* inPlayer);
	/** Server: sends the shared to-do list to all players. */
	void SendPublicTodoList();
	void SubmitNumPlayersTelemetry() const;
	void SubmitCheatTelemetry() const;

	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPCircuitSubsystem> mCircuitSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPRailroadSubsystem> mRailroadSubsystem;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_RecipeManager)
	TObjectPtr<AQPRecipeManager> mRecipeManager;
	UPROPERTY(Replicated)
	TObjectPtr<AQPEventSubsystem> mEventSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPSchematicManager> mSchematicManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPGamePhaseManager> mGamePhaseManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPResearchManager> mResearchManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPActorRepresentationManager> mActorRepresentationManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPStorySubsystem> mStorySubsystem;
	UPROPERTY()
	TObjectPtr<AQPRadioactivitySubsystem> mRadioactivitySubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPTutorialIntroManager> mTutorialIntroManager;
	UPROPERTY(Replicated)
	TObjectPtr<AQPChatManager> mChatManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPCentralStorageSubsystem> mCentralStorageSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPMapManager> mMapManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPUnlockSubsystem> mUnlockSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPPipeSubsystem> mPipeSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPResourceSinkSubsystem> mResourceSinkSubsystem;
	UPROPERTY()
	TObjectPtr<AQPItemRegrowSubsystem> mItemRegrowSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPVehicleSubsystem> mVehicleSubsystem;
	UPROPERTY()
	TObjectPtr<AQPWorldGridSubsystem> mWorldGridSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPDroneSubsystem> mDroneSubsystem;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPStatisticsSubsystem> mStatisticsSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPSignSubsystem> mSignSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCreatureSubsystem> mCreatureSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPScannableSubsystem> mScannableSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBlueprintSubsystem> mBlueprintSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPGameRulesSubsystem> mGameRulesSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPIconDatabaseSubsystem> mIconDatabaseSubsystem;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPWorldEventSubsystem> mWorldEventSubsystem;
	UPROPERTY(Replicated)
	TObjectPtr<AQPConveyorChainSubsystem> mConveyorChainSubsystem;
	/** Only set when tests play the game. */
	UPROPERTY()
	TObjectPtr<AQPTestManager> mTestManager;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPProjectAssembly> mProjectAssembly;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_MapAreaVisited)
	TArray<TSubclassOf<UQPMapArea>> mVisitedMapAreas;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPItemDescriptor>> mPickedUpItems;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_TetrominoLeaderBoard)
	TArray<FMiniGameResult> mTetrominoLeaderBoard;
	UPROPERTY(SaveGame, Replicated)
	bool mIsTradingPostBuilt = false;
	UPROPERTY(SaveGame, Replicated)
	bool mHasInitalTradingPostLandAnimPlayed = false;
	UPROPERTY(SaveGame, Replicated)
	bool mIsSpaceElevatorBuilt = false;

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_SessionName)
	FString mReplicatedSessionName;
	/** Total play time when the save was loaded, in seconds. */
	UPROPERTY(SaveGame, Replicated)
	int32 mPlayDurationWhenLoaded = 0;
	UPROPERTY(Replicated)
	int64 mServerLocalDateTimeTicksAtInit = 0;
	/** Replicated only when a client joins. Later changes are sent by remote calls. */
	UPROPERTY(SaveGame, Replicated)
	FString mPublicTodoList;
	/** Server: active for a moment after SendPublicTodoList. */
	FTimerHandle mPublicTodoListTimer;
	/** True if mPublicTodoList has changed since SendPublicTodoList. */
	bool mHasNewPublicTodoList = false;
	UPROPERTY(SaveGame, Replicated)
	bool mCheatNoCost = false;
	UPROPERTY(EditDefaultsOnly)
	float mTurboModeMultiplier = 1.f;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CheatNoPower)
	bool mCheatNoPower = false;
	UPROPERTY(SaveGame, Replicated)
	bool mCheatNoFuel = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CreativeModeEnabled)
	bool mIsCreativeModeEnabled = false;
	UPROPERTY(SaveGame)
	bool mHasGivenStartingRecipes = false;

	/** Not saved here, because the buildable subsystem saves its own copy. */
	UPROPERTY(EditDefaultsOnly, ReplicatedUsing = OnRep_BuildingColorSlot_Data)
	TArray<FFactoryCustomizationColorSlot> mBuildingColorSlots_Data;
	bool mColorSlotsAreSetUp = false;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BuildableLightColorSlots)
	TArray<FLinearColor> mBuildableLightColorSlots;
	UPROPERTY(EditDefaultsOnly)
	TArray<FGlobalColorPreset> mStaticGlobalColorPresets;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	TArray<FGlobalColorPreset> mPlayerGlobalColorPresets;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	TArray<FSwatchGroupData> mSwatchGroupDatum;
	/** Swatches for groups whose saved entry is missing or not valid. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FSwatchGroupData> mSwatchGroupFallbackDatum;
	/** Schematic that allows players to paint. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPSchematic> mUnlockCustomizerSchematic;
	/** Colors that no player has, in the order in which they are given out. */
	TArray<FPlayerColorData> mFreePlayerColors;
};
