#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Map/QPMapMarker.h"
#include "Online/QPChatManager.h"
#include "Online/QPPrivilegeLevel.h"
#include "Player/QPDisabledInputGate.h"
#include "Player/QPHitFeedbackType.h"
#include "Player/QPPlayerControllerBase.h"
#include "QPPlayerController.generated.h"

class AQPAttentionPingActor;
class AQPCharacterBase;
class AQPCharacterPlayer;
class AQPFoliageStateRepProxy;
class AQPLightweightBuildableRepProxy;
class AQPPlayerController;
class AQPProximitySubsystem;
class UAkComponent;
class UCameraAnimationSequence;
class UEnhancedInputLocalPlayerSubsystem;
class UInputAction;
class UInputMappingContext;
class UNetlaceControllerComponent;
class UQPConsoleCommandManager;
class UQPActorRepresentation;
class UQPBlueprintDescriptor;
class UQPCustomizationRecipe;
class UQPEmote;
class UQPFactoryCustomizationDescriptor_Swatch;
class UQPGameUI;
class UQPHotbarShortcut;
class UQPInteractWidget;
class UQPItemDescriptor;
class UQPMapArea;
class UQPMapAreaTexture;
class UQPOnboardingStep;
class UQPPhotoModeWidget;
class UQPPlayerHotbar;
class UQPRecipe;
class UQPRemoteCallObject;
class UQPSwatchGroup;
class USignalryControllerComponent;
enum class ECameraShakePlaySpace : uint8;
struct FHitResult;
struct FInputActionInstance;
struct FInputActionValue;
struct FKeyEvent;
enum class ETriggerEvent : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnFinishRespawn);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRespawnWithInventory, const FInventoryToRespawnWith&, respawnInventory);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDisabledInputGateDelegate, FDisabledInputGate, newDisabledInputGate);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	PlayerEnteredAreaDelegate, AQPPlayerController*, playerController, TSubclassOf<UQPMapArea>, mapArea);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(PawnChangedDelegate, APawn*, newPawn);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnInputActionRemapped, FName, actionName);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnToggleInventory, bool, isOpen);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnToggleInteractionUI, bool, isOpen, TSubclassOf<UQPInteractWidget>, interactionClass);
DECLARE_DYNAMIC_DELEGATE(FQPRuntimeInputActionDelegate);

/**
 * Controller of a player in the game. Clients send requests to the server through the controller, or through the player's state, character
 * and equipment.
 *
 * The controller also respawns the player. The server creates a new character. The player cannot move or be hurt until server and client
 * have loaded the world around it. Then the player gets back all items that were not left in a crate at the place of death.
 */
UCLASS()
class VARNHOLT_API AQPPlayerController : public AQPPlayerControllerBase
{
	GENERATED_BODY()
public:
	AQPPlayerController();

	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PlayerTick(float deltaTime) override;
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;
	void SetPawn(APawn* pawn) override;
	void ClientRestart_Implementation(APawn* NewPawn) override;
	void PawnLeavingGame() override;
	void SetupInputComponent() override;
	void PreClientTravel(const FString& pendingURL, ETravelType travelType, bool isSeamlessTravel) override;
	void NotifyLoadedWorld(FName worldPackageName, bool finalDest) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Includes the commands of mConsoleCommandManager. */
	bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor) override;

	/** Character of the player, also while the character drives a vehicle. Null if the player has no character. */
	UFUNCTION(BlueprintPure)
	AQPCharacterBase* GetControlledCharacter() const;
	/** Returns the origin if there is no pawn. */
	FVector GetPawnLocation() const;
	/** Disables input and closes windows while the character travels through a portal. */
	void OnControlledCharacterPortalStateChanged(AQPCharacterPlayer* character, bool isInPortal);

	UFUNCTION(BlueprintPure)
	bool IsConnectedToDedicatedServer() const;
	UFUNCTION(BlueprintPure)
	EPrivilegeLevel GetDSPrivilegeLevel() const { return mDedicatedServerPrivilegeLevel; }
	void SetDSPrivilegeLevel(EPrivilegeLevel level);

	// Map areas (QPPlayerControllerAreas.cpp)

	/** Null while the player is in no area, and shortly after joining. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPMapArea> GetCurrentMapArea() const { return mCurrentMapArea; }
	/** Returns true if the player has visited the current area before, not counting the current visit. */
	UFUNCTION(BlueprintPure)
	bool HasCurrentAreaBeenPreviouslyVisited() const { return mCurrentAreaWasPreviouslyVisited; }
	UQPMapAreaTexture* GetMapAreaTexture() const { return mCachedMapAreaTexture; }
	UFUNCTION()
	void CheckPawnMapArea();
	/** Returns true if this player's position activates audio volumes. */
	bool CanAffectAudioVolumes() const { return mCanAffectAudioVolumes; }
	/** Only set for the local player. */
	UFUNCTION(BlueprintPure)
	AQPProximitySubsystem* GetProximitySubsystem() const { return mProximitySubsystem; }
	UPROPERTY(BlueprintAssignable)
	PlayerEnteredAreaDelegate MapAreaEntered;

	/** Tells the player's computer that the player has hit a character. */
	UFUNCTION(Client, Reliable)
	void Client_NotifyHitFeedback(EHitFeedbackType feedbackType, AActor* damageCauser, AQPCharacterBase* hitCharacter);

	// Remote call objects

	/** Server: creates an object of this class for the player, or returns the existing one. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass);
	/** Returns the player's first object of this class or a subclass. On a client, null until it has been replicated. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const;
	template <typename T>
	T* GetRemoteCallObjectOfClass() const
	{
		return static_cast<T*>(GetRemoteCallObjectOfClass(T::StaticClass()));
	}

	// Chat (QPPlayerControllerChat.cpp)

	/** Sends the player's message to everybody. K.I.V., the ship's assistant, may answer it. */
	UFUNCTION(BlueprintCallable)
	void EnterChatMessage(const FString& inMessage);
	/** Sends the message to all other players. The server sets sender and time itself. */
	UFUNCTION(Server, Reliable)
	void Server_SendChatMessage(const FChatMessageStruct& newMessage);
	/** Shows the message to this player only. */
	UFUNCTION(Client, Reliable)
	void Client_SendChatMessage(const FChatMessageStruct& chatMessage);
	/** Called before the message is shown and sent. Neither happens if a listener sets out_isHandled. */
	TMulticastDelegate<void(const FChatMessageStruct& message, bool& out_isHandled)> mOnChatMessageEntered;

	// Map markers (QPPlayerControllerMap.cpp). AQPMapManager uses these functions to reach the server and the other players.

	UFUNCTION(Server, Reliable)
	void Server_AddMapMarker(FMapMarker mapMarker);
	UFUNCTION(Server, Reliable)
	void Server_RemoveMapMarker(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_SetHighlighMarker(AQPPlayerState* qpPlayerState, int32 markerID);
	UFUNCTION(Server, Reliable)
	void Server_SetHighlightRepresentation(AQPPlayerState* qpPlayerState, UQPActorRepresentation* actorRepresentation);
	/** Called when the player joins. */
	UFUNCTION(Server, Reliable)
	void Server_RequestMapMarkerData();
	/** Requests the areas of the map that players have seen so far. */
	UFUNCTION(Server, Reliable)
	void Server_RequestFogOfWarData();
	UFUNCTION(Client, Reliable)
	void Client_OnMapMarkerAdded(FMapMarker mapMarker);
	UFUNCTION(Client, Reliable)
	void Client_OnMapMarkerRemoved(int32 index);
	UFUNCTION(Client, Reliable)
	void Client_OnMarkerHighlighted(AQPPlayerState* qpPlayerState, int32 markerID);
	UFUNCTION(Client, Reliable)
	void Client_OnRepresentationHighlighted(AQPPlayerState* qpPlayerState, UQPActorRepresentation* actorRepresentation);
	UFUNCTION(Client, Reliable)
	void Client_TransferMapMarkerData(const TArray<FMapMarker>& mapMarkers);
	/** Sends a part of the fog of war image. finalIndex is the index of the last pixel in this part. */
	UFUNCTION(Client, Reliable)
	void Client_TransferFogOfWarData(const TArray<uint8>& fogOfWarRawData, int32 finalIndex);

	// Functions for the map window (QPPlayerControllerPings.cpp). (0, 0) is the map corner with the smallest world coordinates, (1, 1) the
	// opposite one.

	/** Returns false if there are too many markers already. */
	UFUNCTION(BlueprintCallable)
	bool AddMapMarkerFrom2DLoc(const FMapMarker& mapMarker, FVector2D normalizedLocation, FMapMarker& out_NewMapMarker);
	UFUNCTION(BlueprintCallable)
	void SpawnAttentionPingFrom2DLoc(FVector2D normalizedLocation);

	// Input of the local player (QPPlayerControllerInput.cpp)

	/** A context that is already enabled keeps its priority. */
	UFUNCTION(BlueprintCallable)
	void SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority);
	/** Priority of the input contexts of ordinary play. */
	UFUNCTION(BlueprintPure)
	int32 GetMappingContextPriority() const { return 999; }
	UFUNCTION(BlueprintPure)
	UInputMappingContext* GetMappingContextChords() const { return mMappingContextChords; }
	/** Calls a function of a Blueprint, without parameters, when the action is triggered. */
	UFUNCTION(BlueprintCallable)
	void BindToAction(const UInputAction* action, ETriggerEvent triggerEvent, FQPRuntimeInputActionDelegate delegate);
	UFUNCTION(BlueprintCallable)
	void ClearActionBindingsForObject(UObject* object);
	void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	/** Called when a window was opened or closed. Only Blueprints bind functions to this delegate. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnToggleInteractionUI OnToggleInteractionUI;
	/** Called when the inventory window was opened or closed. Only Blueprints call this delegate and bind functions to it. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnToggleInventory OnToggleInventory;
	/** Root widget of the player's screen. Null until the HUD has created it. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;
	UQPConsoleCommandManager* GetConsoleCommandManager() const { return mConsoleCommandManager; }
	UFUNCTION(BlueprintPure)
	bool IsPauseMenuOpen() const;
	/** Called when the player has changed a key binding. Passes the name of the mapping. */
	UPROPERTY(BlueprintAssignable)
	FQPOnInputActionRemapped mOnInputActionRemapped;

	// Hotbars: rows of shortcuts, of which one is active (QPPlayerControllerHotbars.cpp)

	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetActiveHotbar() const;
	UFUNCTION(BlueprintPure)
	void GetAllHotbars(TArray<UQPPlayerHotbar*>& out_hotbars) const;
	/** Null for an invalid index. */
	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetHotbarAtIndex(int32 hotbarIndex) const;
	UFUNCTION(BlueprintPure)
	int32 GetNumHotbars() const;
	UFUNCTION(BlueprintPure)
	int32 GetCurrentHotbarIndex() const;
	/** Appends the shortcuts of the active hotbar to the array, without empty slots. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentShortcuts(TArray<UQPHotbarShortcut*>& out_shortcuts) const;
	/** Returns one entry for each slot of the active hotbar. Empty slots are null. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentShortcutsInSlots(TArray<UQPHotbarShortcut*>& out_shortcuts) const;
	/** Returns the index of the recipe's shortcut in GetCurrentShortcuts, or -1. */
	UFUNCTION(BlueprintPure)
	int32 GetRecipeShortcutIndex(TSubclassOf<UQPRecipe> recipe) const;
	/** Returns the slot to which the key belongs, or -1. */
	UFUNCTION(BlueprintPure)
	int32 GetShortcutIndexFromKey(const FKeyEvent& key) const;
	UFUNCTION(BlueprintPure)
	bool DoesHotbarContainMaterialCustomization() const;

	UFUNCTION(BlueprintCallable)
	void CycleToNextHotbar();
	UFUNCTION(BlueprintCallable)
	void CycleToPreviousHotbar();
	UFUNCTION(BlueprintCallable)
	void SetHotbarIndex(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_SetHotbarIndex(int32 index);
	/** Uses the shortcut in this slot of the active hotbar, like a press of the slot's key. */
	UFUNCTION(BlueprintCallable)
	void ExecuteShortcut(int32 shortcutIndex);

	// Changing a slot of the active hotbar, or of the hotbar at onHotbarIndex. Clients send a request to the server.

	/** Accepts recipes for buildings and for customizations. The blueprint is used if the recipe is null. One of them has to be given. */
	UFUNCTION(BlueprintCallable)
	void SetShortcut(int32 ShortcutIndex, TSubclassOf<UQPRecipe> Recipe, UQPBlueprintDescriptor* Blueprint = nullptr);
	UFUNCTION(BlueprintCallable)
	void SetRecipeShortcutOnIndex(TSubclassOf<UQPRecipe> recipe, int32 onIndex, int32 onHotbarIndex = -1);
	UFUNCTION(Server, Reliable)
	void Server_SetRecipeShortcutOnIndex(TSubclassOf<UQPRecipe> recipe, int32 onIndex, int32 onHotbarIndex);
	UFUNCTION(BlueprintCallable)
	void SetEmoteShortcutOnIndex(TSubclassOf<UQPEmote> emote, int32 onIndex);
	UFUNCTION(Server, Reliable)
	void Server_SetEmoteShortcutOnIndex(TSubclassOf<UQPEmote> emote, int32 onIndex);
	UFUNCTION(BlueprintCallable)
	void SetCustomizationShortcutOnIndex(TSubclassOf<UQPCustomizationRecipe> customizationRecipe, int32 onIndex);
	UFUNCTION(Server, Reliable)
	void Server_SetCustomizationShortcutOnIndex(TSubclassOf<UQPCustomizationRecipe> customizationRecipe, int32 onIndex);
	UFUNCTION(BlueprintCallable)
	void SetBlueprintShortcutOnIndex(const FString& blueprintName, int32 onIndex);
	UFUNCTION(Server, Reliable)
	void Server_SetBlueprintShortcutOnIndex(const FString& blueprintName, int32 onIndex);
	/** Sets the color of new buildings in this group, for all players. */
	UFUNCTION(BlueprintCallable)
	void SetDefaultSwatchForBuildableGroup(
		TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch);
	UFUNCTION(Server, Reliable)
	void Server_SetDefaultSwatchForBuildableGroup(
		TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch);
	UFUNCTION(BlueprintCallable)
	void RemoveShortcutAtIndex(int32 onIndex, int32 onHotbarIndex = -1);
	UFUNCTION(Server, Reliable)
	void Server_RemoveShortcutOnIndex(int32 onIndex, int32 onHotbarIndex);

	// Radial menus (QPPlayerControllerRadialMenus.cpp)

	/** Opens the menu for choosing a hotbar slot. The player cannot build or move while it is open. */
	UFUNCTION(BlueprintCallable)
	void CreateShortcutRadialMenu();
	/** Closes the menu for choosing a hotbar slot, and returns to the build gun's list of buildings. */
	UFUNCTION(BlueprintCallable)
	void DestroyShortcutRadialMenu();

	/** Length of the delay after closing a radial menu until the player can look around as usual, in seconds. */
	UFUNCTION(BlueprintPure)
	float GetLookInputDelayTime() const;
	/** Factor for looking around: 0 when a radial menu has just been closed, then rising to 1. */
	UFUNCTION(BlueprintPure)
	float GetLookInputFadeFactor() const;

	// Disabled input. These functions only affect the player of this computer.

	UFUNCTION(BlueprintCallable)
	void SetDisabledInputGate(FDisabledInputGate newDisabledInputGate);
	UFUNCTION(BlueprintPure)
	FDisabledInputGate GetDisabledInputGate() const;
	/** Enables all input again, except input that the tutorial does not allow yet. */
	void ResetDisabledInputGate();
	UFUNCTION(BlueprintPure)
	bool IsInTutorialMode() const;
	/** Returns true while the player sits in the drop pod. */
	UFUNCTION(BlueprintPure)
	bool IsPlayingIntroSequence() const;
	UFUNCTION(BlueprintImplementableEvent)
	void OnDisabledInputGateChanged();
	UPROPERTY(BlueprintAssignable)
	FDisabledInputGateDelegate mDisabledInputGateChanged;

	// Photo mode and field of view (QPPlayerControllerPhotoMode.cpp)

	UFUNCTION(BlueprintPure)
	bool GetIsPhotoMode() const { return mIsPhotoMode; }
	UFUNCTION(BlueprintPure)
	bool GetHiResPhotoModeEnabled() const { return mHiResPhotoModeEnabled; }
	/** In degrees. */
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOV() const { return mPhotoModeFOV; }
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOVMin() const { return mMinPhotoModeFOV; }
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOVMax() const { return mMaxPhotoModeFOV; }
	/** Despite its name, returns the console command that saves a screenshot in the player's folder. */
	UFUNCTION(BlueprintPure)
	FString GetScreenshotPath(bool isHighRes) const;
	/** Called each time photo mode starts or ends. */
	UFUNCTION(BlueprintImplementableEvent)
	void TogglePhotoModeInstructionsWidget();
	UFUNCTION(BlueprintImplementableEvent)
	void TogglePhotoModeInstructionsWidgetVisibility();
	/** Widget that is shown in photo mode, or null. */
	UFUNCTION(BlueprintImplementableEvent)
	UQPPhotoModeWidget* GetPhotoModeWidget() const;
	/** Shows the list of keyframes from which the camera path of photo mode consists. */
	UFUNCTION(BlueprintImplementableEvent)
	void CreateSequenceList();
	UFUNCTION(BlueprintImplementableEvent)
	void TakePhoto();

	// Functions for widgets and Blueprints (QPPlayerControllerUtilities.cpp)

	/** Adds a color preset that all players can use. */
	UFUNCTION(BlueprintCallable)
	void AddPlayerColorPreset(FText presetName, FLinearColor color);
	UFUNCTION(Server, Reliable)
	void Server_AddPlayerColorPreset(const FText& presetName, FLinearColor color);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerColorPresetAtIndex(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_RemovePlayerColorPresetAtIndex(int32 index);
	/** These functions convert between the radius of an object and its radius on the screen in pixels. */
	UFUNCTION(BlueprintPure)
	float GetObjectScreenRadius(const AActor* actor, float boundingRadius) const;
	UFUNCTION(BlueprintPure)
	float GetScreenBasedObjectRadius(const AActor* actor, float screenRadius) const;
	UFUNCTION(Client, Unreliable, BlueprintCallable)
	void ClientPlayCameraAnimationSequence(UCameraAnimationSequence* AnimToPlay, float Scale, float Rate, float BlendInTime,
		float BlendOutTime, bool bLoop, bool bRandomStartTime, ECameraShakePlaySpace Space, FRotator CustomPlaySpace);
	/** Returns the status that friends see of the player. */
	bool GetPresenceState(FPlayerPresenceState& out_state) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	// Death and respawning (QPPlayerRespawn.cpp)

	/**
	 * Removes the old character, which leaves a crate, and calls OnStartRespawn. A Blueprint then has to call Server_Respawn.
	 *
	 * Called when a dead player presses the respawn key. Blueprints on the server can call it at any time. Not used for players who join.
	 */
	UFUNCTION(BlueprintCallable)
	void StartRespawn();
	UFUNCTION(Server, Reliable)
	void Server_StartRespawn();
	/** Called when the player can see the world again after a respawn. */
	UFUNCTION(Server, Reliable)
	void Server_ClientDoneRespawning();
	/** Creates a new character after StartRespawn. For a player who has just joined, only waits for the world to load. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_Respawn();
	UFUNCTION(BlueprintPure)
	bool NeedRespawn() const;
	UFUNCTION(BlueprintPure)
	bool IsRespawning() const { return mIsRespawning; }
	bool GetRespawningFromDeath() const { return mRespawnFromDeath; }
	void SetRespawningFromDeath(bool isFromDeath) { mRespawnFromDeath = isFromDeath; }
	/**
	 * Returns true during a respawn, until the player can see the surroundings. After a death, the protection lasts some seconds longer.
	 */
	bool IsProtectedFromDamage() const
	{
		return mIsRespawning || mIsClientRespawnGracePeriodActive || mRespawnInvulnerabilityTime > 0.f;
	}
	void SetRespawnInvulnerabilityTime(float seconds) { mRespawnInvulnerabilityTime = seconds; }
	/** Server: called by the character in each frame. */
	void TickRespawnInvulnerability(float deltaSeconds);
	/** Server: true while the player has a new character, but the player's computer has not shown it yet. */
	bool IsClientRespawnGracePeriodActive() const { return mIsClientRespawnGracePeriodActive; }
	/** For players who are stuck. */
	UFUNCTION(Exec, BlueprintCallable)
	void Suicide();
	UFUNCTION(Server, Reliable)
	void Server_Suicide();
	void OnControlledCharacterDied(ACharacter* character) override;
	void OnControlledCharacterRevived(ACharacter* character) override;
	/** Returns true if the world around the player is loaded. */
	UFUNCTION(BlueprintCallable)
	bool IsLevelStreamingComplete() const;
	UFUNCTION(BlueprintImplementableEvent)
	void OnStartRespawn(bool isJoining);

	UPROPERTY(BlueprintAssignable)
	FOnFinishRespawn OnFinishRespawn;
	UPROPERTY(BlueprintAssignable)
	FOnRespawnWithInventory OnRespawnWithInventory;
	/** Called on the player's computer. */
	UPROPERTY(BlueprintAssignable)
	PawnChangedDelegate PawnChanged;
	/** Called for each controller at the end of its BeginPlay. */
	static TMulticastDelegate<void(AQPPlayerController*)> PlayerControllerBegunPlay;
	/** Passes the controller, its old pawn and the new one. Called before the change. */
	static TMulticastDelegate<void(AQPPlayerController*, APawn*, APawn*)> StaticOnControlledPawnChanged;

protected:
	/** Returns the component that plays the wind sound of a moving player. Null for none. */
	UFUNCTION(BlueprintImplementableEvent)
	UAkComponent* OnSetupMovementWind();
	bool InitMapAreaCheckFunction();
	UFUNCTION(Server, Reliable)
	void OnAreaEnteredServer(TSubclassOf<UQPMapArea> newArea);

	UFUNCTION(Client, Reliable)
	void Client_WaitForLevelStreaming();
	UFUNCTION(Server, Reliable)
	void Server_FinishRespawn();
	UFUNCTION()
	void OnRep_IsRespawning();

	UFUNCTION(BlueprintCallable)
	void EnablePhotoMode(bool isEnabled);
	UFUNCTION(BlueprintCallable)
	void TogglePhotoMode();
	UFUNCTION(BlueprintCallable)
	void ToggleHiResPhotoMode() { mHiResPhotoModeEnabled = !mHiResPhotoModeEnabled; }

	/** Requests items from the server. Returns false if there is no room. Only works where cheats are allowed. */
	UFUNCTION(BlueprintCallable)
	bool GiveItemSingle(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemSingle(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems);
	UFUNCTION(BlueprintCallable)
	bool GiveItemStacks(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemStacks(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks);

	/** Finds the location that the player looks at, up to 1 km away. */
	bool TraceLocationForPing(FHitResult& out_hit) const;
	UFUNCTION(Server, Reliable)
	void Server_SpawnAttentionPingActor(FVector pingLocation, FVector pingNormal);

	// Map markers that the player places by looking at a location (QPPlayerControllerPings.cpp)

	void EnterMapMarkerMode();
	void ExitMapMarkerMode();
	void UpdateHoveredMapMarker();
	/** Adds a marker where the player looks, or selects the existing one. Then opens the window for editing it. */
	void OnAddMapMarkerPressed();

	UFUNCTION(BlueprintCallable)
	void ToggleCheatBoard();

	/** Called when the player presses the key for a window. Blueprints implement these events and open the windows. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnChat();
	UFUNCTION(BlueprintImplementableEvent)
	void ToggleMap();

	virtual void Input_Respawn(const FInputActionValue& actionValue);
	virtual void Input_HotbarShortcut1(const FInputActionValue& actionValue) { PressShortcut(actionValue, 0); }
	virtual void Input_HotbarShortcut2(const FInputActionValue& actionValue) { PressShortcut(actionValue, 1); }
	virtual void Input_HotbarShortcut3(const FInputActionValue& actionValue) { PressShortcut(actionValue, 2); }
	virtual void Input_HotbarShortcut4(const FInputActionValue& actionValue) { PressShortcut(actionValue, 3); }
	virtual void Input_HotbarShortcut5(const FInputActionValue& actionValue) { PressShortcut(actionValue, 4); }
	virtual void Input_HotbarShortcut6(const FInputActionValue& actionValue) { PressShortcut(actionValue, 5); }
	virtual void Input_HotbarShortcut7(const FInputActionValue& actionValue) { PressShortcut(actionValue, 6); }
	virtual void Input_HotbarShortcut8(const FInputActionValue& actionValue) { PressShortcut(actionValue, 7); }
	virtual void Input_HotbarShortcut9(const FInputActionValue& actionValue) { PressShortcut(actionValue, 8); }
	virtual void Input_HotbarShortcut10(const FInputActionValue& actionValue) { PressShortcut(actionValue, 9); }
	virtual void Input_HandheldRadialMenu_Started(const FInputActionInstance& actionInstance);
	virtual void Input_HandheldRadialMenu_Completed(const FInputActionInstance& actionInstance);
	virtual void Input_HotbarRadialMenu_Started(const FInputActionInstance& actionInstance);
	virtual void Input_HotbarRadialMenu_Completed(const FInputActionInstance& actionInstance);
	virtual void Input_HotbarRadialMenuPageDown(const FInputActionInstance& actionInstance);
	virtual void Input_HotbarRadialMenuPageUp(const FInputActionInstance& actionInstance);
	virtual void Input_Chat(const FInputActionValue& actionValue);
	virtual void Input_Pause(const FInputActionValue& actionValue);
	virtual void Input_CheatMenu(const FInputActionValue& actionValue) {}
	virtual void Input_DebugMenu(const FInputActionValue& actionValue) {}
	virtual void Input_CycleHotbarAxis(const FInputActionValue& actionValue);
	virtual void Input_AttentionPing(const FInputActionValue& actionValue);
	virtual void Input_MapMarkerMode(const FInputActionValue& actionValue);
	virtual void Input_MapMarkerPlace(const FInputActionValue& actionValue);
	virtual void Input_ToggleMap(const FInputActionValue& actionValue);
	virtual void Input_TogglePhotoMode(const FInputActionValue& actionValue);
	virtual void Input_PhotoModeFOVScroll(const FInputActionValue& actionValue);
	virtual void Input_PhotoModeToggleInstructionWidget(const FInputActionValue& actionValue);
	virtual void Input_PhotoModeToggleHiRes(const FInputActionValue& actionValue);
	virtual void Input_ClipboardCopy(const FInputActionValue& actionValue);
	virtual void Input_ClipboardPaste(const FInputActionValue& actionValue);

	/** True if the next respawn happens because the player has joined the game, not because of a death. Set by Blueprints. */
	UPROPERTY(BlueprintReadWrite)
	bool mRespawnFromJoin = false;

	/** Modifier keys, which change the meaning of other keys. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextChords;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextDead;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextPhotoMode;
	/** Disabled while a window is open. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextMapMarkerMode;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextInPortal;

	// Radial menus, and the input contexts that are enabled while they are open

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mHotbarRadialMenuWidgetClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mShortcutRadialMenuWidgetClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPInteractWidget> mHandheldRadialMenuWidgetClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextHotbarRadialMenu;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextShortcutRadialMenu;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextHandheldRadialMenu;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPAttentionPingActor> mAttentionPingActorClass;
	UPROPERTY(EditAnywhere)
	bool mCanAffectAudioVolumes = true;

private:
	/** Priority of the input contexts for special situations, such as photo mode and death. Higher than that of ordinary play. */
	static constexpr int32 ModePriority = 1000;

	void SendChatMessage(const FChatMessageStruct& message);
	/** If K.I.V., the ship's assistant, has an answer to the message, sends this answer to all players. */
	static void testAndProcesKivMessages(
		AQPPlayerController* controller, const FString& message, AQPPlayerState* sender, double timeStamp);
	/** Finds the ground at a map location. Without ground, the height is 0. Returns false for a level without a map. */
	bool TraceFromMap(FVector2D normalizedLocation, FHitResult& out_hit) const;

	void SetupSavedKeyMappings(UEnhancedInputLocalPlayerSubsystem* subsystem);
	void BindActions();
	/** Enables or disables a single context immediately, without waiting for the next frame. */
	void SetMappingContextImmediately(UInputMappingContext* context, bool isAdded);
	/** Returns false if the menu is already open, or cannot be created. */
	bool OnRadialMenuWidgetCreate(
		TSubclassOf<UQPInteractWidget> widgetClass, UInputMappingContext* context, bool shouldHolsterBuildGun);
	void OnRadialMenuWidgetDestroy(TSubclassOf<UQPInteractWidget> widgetClass, const FInputActionInstance& actionInstance);
	/** Called whenever the menu was closed, for any reason. */
	void OnRadialMenuClosed();
	void UpdateHotbarRadialMenuPage();
	void PressShortcut(const FInputActionValue& value, int32 index);
	/** Returns the hotbar with this index, or the active hotbar if the index is -1. */
	UQPPlayerHotbar* FindHotbar(int32 index) const;

	void StartForLocalPlayer();
	void ListenForOnOnboardingStepUpdated();
	UFUNCTION()
	void Native_OnOnboardingStepUpdated(UQPOnboardingStep* currentOnboardingStep);
	void SubscribeToFOV();
	UFUNCTION()
	void OnFOVUpdated(FString cvar);
	void UpdateCameraManagerDefaultFOV();
	void UpdateShoppingList() const;
	void CheckSpeed(float deltaTime);
	/** Starts the wind sound. Has to be called for each new character, because the sound stops when the old character disappears. */
	void StartMovementWind();
	void UpdateMovementWind(float deltaTime);
	void OnSystemUIOverlayStateChanged(bool isOpen);
	void StartMapAreaCheck();
	TSubclassOf<UQPMapArea> FindMapArea() const;
	void RememberMapArea();

	void WaitOneFrame(void (AQPPlayerController::*next)());
	void Server_WaitForLevelStreaming();
	void WaitForLevelStreaming();
	void FinishRespawn();
	void GiveBackInventory(AQPCharacterPlayer* character);
	bool ControlledCharacterIsAliveAndWell() const;
	void LeaveBody();
	void LeaveThings();
	void PonderRemoveDeadPawn();
	void StartGracePeriod();
	void OnClientGracePeriodElapsed() { mIsClientRespawnGracePeriodActive = false; }

	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPRemoteCallObject>> mRemoteCallObjects;
	/** Replicates to a remote player which plants have been removed. */
	UPROPERTY(Replicated)
	TObjectPtr<AQPFoliageStateRepProxy> mFoliageStateRepProxy;
	/** Replicates lightweight buildables, which are buildings without an actor, to a remote player. */
	UPROPERTY(Replicated)
	TObjectPtr<AQPLightweightBuildableRepProxy> mLightweightBuildableRepProxy;
	UPROPERTY(ReplicatedUsing = OnRep_IsRespawning)
	bool mIsRespawning = false;
	bool mIsClientRespawnGracePeriodActive = false;
	bool mRespawnFromDeath = false;
	FTimerHandle mWaitTimer;
	/** Remaining seconds until the player can be hurt again after a respawn. */
	float mRespawnInvulnerabilityTime = 0.f;
	FTimerHandle mGracePeriodTimer;

	FDisabledInputGate mDisabledInputGate;

	/** Seconds until the player can look around as usual after closing a radial menu. */
	float mLookInputDelayTimer = 0.f;
	bool mIsInMapMarkerMode = false;
	bool mIgnoresInputForPortal = false;
	/** Open radial menu, or null. The player cannot look around while it is open. */
	UPROPERTY()
	TObjectPtr<UQPInteractWidget> mRadialMenu;
	UPROPERTY()
	TObjectPtr<UInputMappingContext> mRadialMenuContext;

	// Server: requests that this player has already made
	bool mHasAskedForMapMarkers = false;
	bool mHasAskedForFogOfWar = false;
	UPROPERTY()
	TArray<TObjectPtr<AQPAttentionPingActor>> mAttentionPings;

	bool mIsPhotoMode = false;
	bool mHiResPhotoModeEnabled = false;
	// Field of view in degrees
	int32 mDefaultFOV = 0;
	int32 mPhotoModeFOV = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mMinPhotoModeFOV = 5;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxPhotoModeFOV = 100;

	UPROPERTY(Transient)
	TObjectPtr<UQPConsoleCommandManager> mConsoleCommandManager;
	UPROPERTY()
	TObjectPtr<USignalryControllerComponent> mSignalryComponent;
	UPROPERTY()
	TObjectPtr<UNetlaceControllerComponent> mNetlaceComponent;
	UPROPERTY(Transient, Replicated)
	EPrivilegeLevel mDedicatedServerPrivilegeLevel = EPrivilegeLevel::None;

	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMapAreaCheckInterval = 0.25f;
	FTimerHandle mCheckMapAreaTimerHandle;
	UPROPERTY()
	TObjectPtr<UQPMapAreaTexture> mCachedMapAreaTexture;
	UPROPERTY()
	TSubclassOf<UQPMapArea> mCurrentMapArea;
	/** Server: area that the client has last reported. */
	UPROPERTY()
	TSubclassOf<UQPMapArea> mMapAreaSeenByClient;
	UPROPERTY()
	bool mCurrentAreaWasPreviouslyVisited = false;
	UPROPERTY()
	TObjectPtr<AQPProximitySubsystem> mProximitySubsystem;

	/** Speed at which the player earns an achievement, in cm/s. */
	UPROPERTY(EditDefaultsOnly)
	float mSpeedToReachForAchievement = 4166.667f;
	/** Not used by this module. For Blueprint classes, which can set and read it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mMusicPlayerTickIntervalStart = 1.5f;
	/** Seconds since the pawn was last as fast as mSpeedToReachForAchievement. */
	float mSecondsBelowSpeed = TNumericLimits<float>::Max();
	/** Seconds for which the player has hardly moved. */
	float mIdleTime = 0.f;

	UPROPERTY(Instanced)
	TObjectPtr<UAkComponent> mMovementWindComp;
	/** Velocity for the wind sound, which follows the player's velocity with a delay. */
	FVector mMovementWindVelocity = FVector::ZeroVector;
	float mSmoothedWindSpeed = 0.f;
	/** Seconds for which the player has been in the air. */
	float mTimeInAir = 0.f;
};
