#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPSwatchGroup.h"
#include "GameFramework/GameState.h"
#include "Misc/DateTime.h"
#include "Saving/QPSaveInterface.h"
#include "Settings/QPPlayerSettings.h"
#include "Map/QPMapArea.h"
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

/** The best result in a level of the mini-game. */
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

/** A colour that players may pick from a list. */
USTRUCT(BlueprintType)
struct FGlobalColorPreset
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	FText PresetName;
	UPROPERTY(EditAnywhere, SaveGame, BlueprintReadWrite)
	FLinearColor Color = FLinearColor::Black;
};

/** The swatch that new buildings of a group take. */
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
 * What everybody in a world shares. Holds the services that replicate from the server; each is found through its own `Get`.
 *
 * On a client the services arrive one by one: who needs them asks AreClientSubsystemsValid, and else waits for
 * mOnClientSubsystemsValid, which comes once.
 */
UCLASS()
class VARNHOLT_API AQPGameState : public AGameState, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPGameState();

	/** The state of the world around an object; null without one, or while the world goes down. */
	static AQPGameState* Find(const UObject* worldContext);
	static AQPGameState* Find(const UWorld* world);

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Services (QPGameStateServices.cpp).

	/** Server: spawns the services, before any actor begins to play. */
	virtual void Init();
	/** Whether all services that clients need are there. */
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
	/** There can be one. */
	void SetProjectAssembly(AQPProjectAssembly* projectAssembly);

	// Players (QPGameState.cpp).

	void AddPlayerState(APlayerState* playerState) override;
	void RemovePlayerState(APlayerState* playerState) override;
	void NotifyPlayerAdded(AQPCharacterPlayer* inPlayer);
	/** People who play here. The actors of a scene are in the array of players, too. */
	int32 GetNumPlayers() const;
	/** The player who has one of the user's accounts. */
	UFUNCTION(BlueprintCallable)
	AQPPlayerState* FindPlayerStateForOnlineUser(const UOnlineUserInfo* onlineUser) const;

	// What the players have done.

	void AddUniqueVisistedMapArea(TSubclassOf<UQPMapArea> mapArea);
	UFUNCTION(BlueprintCallable)
	bool IsMapAreaVisisted(TSubclassOf<UQPMapArea> inArea) const { return mVisitedMapAreas.Contains(inArea); }
	/** Appends. */
	UFUNCTION(BlueprintCallable)
	void GetVisitedMapAreas(TArray<TSubclassOf<UQPMapArea>>& out_areas) const { out_areas.Append(mVisitedMapAreas); }
	/** Notes items that ask for it. */
	void ItemPickedUp(TSubclassOf<UQPItemDescriptor> itemClass);
	UFUNCTION(BlueprintPure)
	bool IsItemEverPickedUp(TSubclassOf<UQPItemDescriptor> itemClass) const;
	/** Only a better result replaces that of a level. */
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

	// The session.

	void SetSessionName(const FString& name);
	UFUNCTION(BlueprintPure)
	FString GetSessionName() const { return mReplicatedSessionName; }
	/** Seconds, those before the last load included. */
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayDuration() const;
	/** The clock on the server's wall. */
	UFUNCTION(BlueprintPure)
	FDateTime GetServerLocalDateTime() const;

	/** Server: changes the list that all players write on, and tells them. No remote call, in spite of its name. */
	void Server_SetPublicTodoList(const FString& newTodoList);
	/** As it came from the server. */
	void SetPublicTodoList(const FString& newTodoList) { mPublicTodoList = newTodoList; }
	FString GetPublicTodoList() const { return mPublicTodoList; }

	UFUNCTION(BlueprintCallable)
	void SetCheatNoCost(bool noCost);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoCost() const { return mCheatNoCost; }
	/** How much faster players craft by hand while a cheat says so. */
	float GetTurboModeMultiplier() const { return mTurboModeMultiplier; }
	UFUNCTION(BlueprintCallable)
	void SetCheatNoPower(bool noPower);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoPower() const { return mCheatNoPower; }
	UFUNCTION(BlueprintCallable)
	void SetCheatNoFuel(bool noFuel);
	UFUNCTION(BlueprintPure)
	bool GetCheatNoFuel() const { return mCheatNoFuel; }
	/** For good. A client asks the server. */
	UFUNCTION(BlueprintCallable)
	void SetCreativeModeEnabled();
	UFUNCTION(BlueprintPure)
	bool IsCreativeModeEnabled() const { return mIsCreativeModeEnabled; }

	// Colours (QPGameStateColors.cpp).

	/** Server: the next free one, which goes back when the player leaves. */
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

	/** Server: the palette of buildings, once. Who changes a slot later calls the next function. */
	void SetupColorSlots_Data(const TArray<FFactoryCustomizationColorSlot>& colorSlots);
	UFUNCTION(Server, Reliable)
	void Server_SetBuildingColorDataForSlot(uint8 slotIdx, FFactoryCustomizationColorSlot colorData);
	/** Black, and a warning, for a slot that does not exist. */
	FFactoryCustomizationColorSlot GetBuildingColorDataForSlot(uint8 slot) const;
	/** The last one for a slot that does not exist. */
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
	/** Whether the players may paint. */
	UFUNCTION(BlueprintPure)
	bool IsCustomizerRecipeUnlocked() const;

	// Saving and what players are told of it (QPGameStateSaving.cpp).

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
	/** Only where tests play the game. */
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
	/** Seconds before the last load. */
	UPROPERTY(SaveGame, Replicated)
	int32 mPlayDurationWhenLoaded = 0;
	UPROPERTY(Replicated)
	int64 mServerLocalDateTimeTicksAtInit = 0;
	/** Later changes come by calls. */
	UPROPERTY(SaveGame, Replicated)
	FString mPublicTodoList;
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

	/** The buildable subsystem has and saves its own. */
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
	/** What takes the place of entries that a save has lost. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FSwatchGroupData> mSwatchGroupFallbackDatum;
	/** Who has it may paint. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPSchematic> mUnlockCustomizerSchematic;
	/** Those that nobody has, in the order in which they are given. */
	TArray<FPlayerColorData> mFreePlayerColors;
};
