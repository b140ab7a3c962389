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
 * Where a player's wishes become deeds. A client asks the server through it, or through the player's state, body and tools.
 *
 * It also brings the player back to life. The server gives a new body, both sides wait until the world around it is there, and only then
 * does the player get the kept items and can move and be hurt.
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

	/** What the controller does not know itself may be known to its console commands. */
	bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor) override;

	/** The player's character, also while it drives; null without one. */
	UFUNCTION(BlueprintPure)
	AQPCharacterBase* GetControlledCharacter() const;
	/** The origin without a body. */
	FVector GetPawnLocation() const;
	/** The player's own machine follows its body into a portal and out of it. */
	void OnControlledCharacterPortalStateChanged(AQPCharacterPlayer* character, bool isInPortal);

	UFUNCTION(BlueprintPure)
	bool IsConnectedToDedicatedServer() const;
	UFUNCTION(BlueprintPure)
	EPrivilegeLevel GetDSPrivilegeLevel() const { return mDedicatedServerPrivilegeLevel; }
	void SetDSPrivilegeLevel(EPrivilegeLevel level);

	// Where in the world the player is (QPPlayerControllerAreas.cpp).

	/** Null while the player is in none, or has just come. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPMapArea> GetCurrentMapArea() const { return mCurrentMapArea; }
	/** Whether it was known to the player before. */
	UFUNCTION(BlueprintPure)
	bool HasCurrentAreaBeenPreviouslyVisited() const { return mCurrentAreaWasPreviouslyVisited; }
	UQPMapAreaTexture* GetMapAreaTexture() const { return mCachedMapAreaTexture; }
	UFUNCTION()
	void CheckPawnMapArea();
	/** Whether it decides what is heard of the sounds of places. */
	bool CanAffectAudioVolumes() const { return mCanAffectAudioVolumes; }
	/** For the player at this machine. */
	UFUNCTION(BlueprintPure)
	AQPProximitySubsystem* GetProximitySubsystem() const { return mProximitySubsystem; }
	UPROPERTY(BlueprintAssignable)
	PlayerEnteredAreaDelegate MapAreaEntered;

	/** The player hit somebody. */
	UFUNCTION(Client, Reliable)
	void Client_NotifyHitFeedback(EHitFeedbackType feedbackType, AActor* damageCauser, AQPCharacterBase* hitCharacter);

	// Remote call objects.

	/** Server: gives the player an object of that class, unless there is one. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass);
	/** The player's first object of that class or below it. On a client, null until it has arrived. */
	UFUNCTION(BlueprintPure)
	UQPRemoteCallObject* GetRemoteCallObjectOfClass(TSubclassOf<UQPRemoteCallObject> inClass) const;
	template <typename T>
	T* GetRemoteCallObjectOfClass() const
	{
		return static_cast<T*>(GetRemoteCallObjectOfClass(T::StaticClass()));
	}

	// Chat (QPPlayerControllerChat.cpp).

	/** What the player wrote: to everybody, and perhaps the assistant answers. */
	UFUNCTION(BlueprintCallable)
	void EnterChatMessage(const FString& inMessage);
	/** To all others. The server knows itself who speaks, and when. */
	UFUNCTION(Server, Reliable)
	void Server_SendChatMessage(const FChatMessageStruct& newMessage);
	/** To this player alone. */
	UFUNCTION(Client, Reliable)
	void Client_SendChatMessage(const FChatMessageStruct& chatMessage);
	/** Before it is shown and sent. Who sets the flag has taken it. */
	TMulticastDelegate<void(const FChatMessageStruct& message, bool& out_isHandled)> mOnChatMessageEntered;

	// Markers on the map: what AQPMapManager sends to the server and to the other players (QPPlayerControllerMap.cpp).

	UFUNCTION(Server, Reliable)
	void Server_AddMapMarker(FMapMarker mapMarker);
	UFUNCTION(Server, Reliable)
	void Server_RemoveMapMarker(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_SetHighlighMarker(AQPPlayerState* qpPlayerState, int32 markerID);
	UFUNCTION(Server, Reliable)
	void Server_SetHighlightRepresentation(AQPPlayerState* qpPlayerState, UQPActorRepresentation* actorRepresentation);
	/** All that there are, for whoever joins. */
	UFUNCTION(Server, Reliable)
	void Server_RequestMapMarkerData();
	/** What players have seen of the map so far. */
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
	/** A piece of the picture, up to and with the pixel of that index. */
	UFUNCTION(Client, Reliable)
	void Client_TransferFogOfWarData(const TArray<uint8>& fogOfWarRawData, int32 finalIndex);

	// For the window with the map, where (0, 0) and (1, 1) are opposite corners (QPPlayerControllerPings.cpp).

	/** False when there are too many. */
	UFUNCTION(BlueprintCallable)
	bool AddMapMarkerFrom2DLoc(const FMapMarker& mapMarker, FVector2D normalizedLocation, FMapMarker& out_NewMapMarker);
	UFUNCTION(BlueprintCallable)
	void SpawnAttentionPingFrom2DLoc(FVector2D normalizedLocation);

	// Keys, for the player at this machine (QPPlayerControllerInput.cpp).

	/** Its keys apply or not. One that applies already keeps its priority. */
	UFUNCTION(BlueprintCallable)
	void SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority);
	/** Of ordinary play. */
	UFUNCTION(BlueprintPure)
	int32 GetMappingContextPriority() const { return 999; }
	UFUNCTION(BlueprintPure)
	UInputMappingContext* GetMappingContextChords() const { return mMappingContextChords; }
	/** Content hears of an action, by a function without parameters. */
	UFUNCTION(BlueprintCallable)
	void BindToAction(const UInputAction* action, ETriggerEvent triggerEvent, FQPRuntimeInputActionDelegate delegate);
	/** The object hears of no action any more. */
	UFUNCTION(BlueprintCallable)
	void ClearActionBindingsForObject(UObject* object);
	/** A window opened or closed. */
	void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	/** The same, for scripts. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnToggleInteractionUI OnToggleInteractionUI;
	/** Among scripts: the window with the player's own things, whatever it is. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FOnToggleInventory OnToggleInventory;
	/** The root of the player's screens; null until the HUD has it. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const;
	UQPConsoleCommandManager* GetConsoleCommandManager() const { return mConsoleCommandManager; }
	UFUNCTION(BlueprintPure)
	bool IsPauseMenuOpen() const;
	/** By the name of the mapping, after the player has chosen another key for it. */
	UPROPERTY(BlueprintAssignable)
	FQPOnInputActionRemapped mOnInputActionRemapped;

	// Hotbars: whole rows of shortcuts, of which one is active (QPPlayerControllerHotbars.cpp).

	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetActiveHotbar() const;
	UFUNCTION(BlueprintPure)
	void GetAllHotbars(TArray<UQPPlayerHotbar*>& out_hotbars) const;
	/** Null outside the rows. */
	UFUNCTION(BlueprintPure)
	UQPPlayerHotbar* GetHotbarAtIndex(int32 hotbarIndex) const;
	UFUNCTION(BlueprintPure)
	int32 GetNumHotbars() const;
	UFUNCTION(BlueprintPure)
	int32 GetCurrentHotbarIndex() const;
	/** Adds those of the active hotbar that are not empty. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentShortcuts(TArray<UQPHotbarShortcut*>& out_shortcuts) const;
	/** One for each slot of the active hotbar, null where it is empty. */
	UFUNCTION(BlueprintCallable)
	void GetCurrentShortcutsInSlots(TArray<UQPHotbarShortcut*>& out_shortcuts) const;
	/** Its place among those that are not empty; -1 when none builds that. */
	UFUNCTION(BlueprintPure)
	int32 GetRecipeShortcutIndex(TSubclassOf<UQPRecipe> recipe) const;
	/** The slot whose key that is; -1 for none. */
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
	/** As if its key was pressed. */
	UFUNCTION(BlueprintCallable)
	void ExecuteShortcut(int32 shortcutIndex);

	// Into the active hotbar, or the one that is named. A client asks the server.

	/** For buildings and for paint. */
	UFUNCTION(BlueprintCallable)
	void SetShortcut(int32 ShortcutIndex, TSubclassOf<UQPRecipe> Recipe);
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
	/** The colours of new buildings of that kind, for everybody. */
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

	// Round menus (QPPlayerControllerRadialMenus.cpp).

	/** For a place on the hotbar: content calls SetShortcut and closes it. Its player neither builds nor walks meanwhile. */
	UFUNCTION(BlueprintCallable)
	void CreateShortcutRadialMenu();
	/** Back to the build gun's list of buildings. */
	UFUNCTION(BlueprintCallable)
	void DestroyShortcutRadialMenu();

	/** Seconds until the player looks around as ever after a round menu. */
	UFUNCTION(BlueprintPure)
	float GetLookInputDelayTime() const;
	/** 0 while such a menu has just closed, then growing to 1. */
	UFUNCTION(BlueprintPure)
	float GetLookInputFadeFactor() const;

	// What the player may not do just now. Each machine decides for its own player.

	UFUNCTION(BlueprintCallable)
	void SetDisabledInputGate(FDisabledInputGate newDisabledInputGate);
	UFUNCTION(BlueprintPure)
	FDisabledInputGate GetDisabledInputGate() const;
	/** After something that had a gate of its own, e.g. swimming: only the first steps in a new world forbid anything still. */
	void ResetDisabledInputGate();
	/** Until the first steps in a new world are done. */
	UFUNCTION(BlueprintPure)
	bool IsInTutorialMode() const;
	/** Sits in the pod in which players arrive. */
	UFUNCTION(BlueprintPure)
	bool IsPlayingIntroSequence() const;
	UFUNCTION(BlueprintImplementableEvent)
	void OnDisabledInputGateChanged();
	UPROPERTY(BlueprintAssignable)
	FDisabledInputGateDelegate mDisabledInputGateChanged;

	// Photo mode, in which a player has only eyes, and the width of the view (QPPlayerControllerPhotoMode.cpp).

	UFUNCTION(BlueprintPure)
	bool GetIsPhotoMode() const { return mIsPhotoMode; }
	UFUNCTION(BlueprintPure)
	bool GetHiResPhotoModeEnabled() const { return mHiResPhotoModeEnabled; }
	/** Degrees. */
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOV() const { return mPhotoModeFOV; }
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOVMin() const { return mMinPhotoModeFOV; }
	UFUNCTION(BlueprintPure)
	int32 GetPhotoModeFOVMax() const { return mMaxPhotoModeFOV; }
	/** The console command that takes a picture into the player's own folder. */
	UFUNCTION(BlueprintPure)
	FString GetScreenshotPath(bool isHighRes) const;
	/** With every change of the mode. */
	UFUNCTION(BlueprintImplementableEvent)
	void TogglePhotoModeInstructionsWidget();
	UFUNCTION(BlueprintImplementableEvent)
	void TogglePhotoModeInstructionsWidgetVisibility();
	/** The one that content shows meanwhile, or null. */
	UFUNCTION(BlueprintImplementableEvent)
	UQPPhotoModeWidget* GetPhotoModeWidget() const;
	UFUNCTION(BlueprintImplementableEvent)
	void TakePhoto();

	// Services for windows and content (QPPlayerControllerUtilities.cpp).

	/** Colours that all players can choose. */
	UFUNCTION(BlueprintCallable)
	void AddPlayerColorPreset(FText presetName, FLinearColor color);
	UFUNCTION(Server, Reliable)
	void Server_AddPlayerColorPreset(const FText& presetName, FLinearColor color);
	UFUNCTION(BlueprintCallable)
	void RemovePlayerColorPresetAtIndex(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_RemovePlayerColorPresetAtIndex(int32 index);
	/** How large something of that radius is on the screen, in pixels, and the other way round. */
	UFUNCTION(BlueprintPure)
	float GetObjectScreenRadius(const AActor* actor, float boundingRadius) const;
	UFUNCTION(BlueprintPure)
	float GetScreenBasedObjectRadius(const AActor* actor, float screenRadius) const;
	UFUNCTION(Client, Unreliable, BlueprintCallable)
	void ClientPlayCameraAnimationSequence(UCameraAnimationSequence* AnimToPlay, float Scale, float Rate, float BlendInTime,
		float BlendOutTime, bool bLoop, bool bRandomStartTime, ECameraShakePlaySpace Space, FRotator CustomPlaySpace);
	/** What friends see of the game. */
	bool GetPresenceState(FPlayerPresenceState& out_state) const override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	// Death and a new life (QPPlayerRespawn.cpp).

	/**
	 * The old body goes, and leaves a crate; content answers OnStartRespawn with Server_Respawn. Players ask for it after a death,
	 * scripts of the server whenever they like. Nobody needs it to join: `isJoining` is always false.
	 */
	UFUNCTION(BlueprintCallable)
	void StartRespawn();
	UFUNCTION(Server, Reliable)
	void Server_StartRespawn();
	/** The client shows the world. */
	UFUNCTION(Server, Reliable)
	void Server_ClientDoneRespawning();
	/** Gives a new body, or waits for the first one. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_Respawn();
	UFUNCTION(BlueprintPure)
	bool NeedRespawn() const;
	UFUNCTION(BlueprintPure)
	bool IsRespawning() const { return mIsRespawning; }
	/** Whether the body that comes next follows a death. */
	bool GetRespawningFromDeath() const { return mRespawnFromDeath; }
	void SetRespawningFromDeath(bool isFromDeath) { mRespawnFromDeath = isFromDeath; }
	/** Nobody is hurt before they can see where they are, nor for a while after a death. */
	bool IsProtectedFromDamage() const
	{
		return mIsRespawning || mIsClientRespawnGracePeriodActive || mRespawnInvulnerabilityTime > 0.f;
	}
	void SetRespawnInvulnerabilityTime(float seconds) { mRespawnInvulnerabilityTime = seconds; }
	/** Server, each frame of the body. */
	void TickRespawnInvulnerability(float deltaSeconds);
	/** Server: the player has a body again, but has perhaps not seen it yet. */
	bool IsClientRespawnGracePeriodActive() const { return mIsClientRespawnGracePeriodActive; }
	/** The way out for those who are stuck. */
	UFUNCTION(Exec, BlueprintCallable)
	void Suicide();
	UFUNCTION(Server, Reliable)
	void Server_Suicide();
	void OnControlledCharacterDied(ACharacter* character) override;
	void OnControlledCharacterRevived(ACharacter* character) override;
	/** Whether the world around the player is there. */
	UFUNCTION(BlueprintCallable)
	bool IsLevelStreamingComplete() const;
	UFUNCTION(BlueprintImplementableEvent)
	void OnStartRespawn(bool isJoining);

	UPROPERTY(BlueprintAssignable)
	FOnFinishRespawn OnFinishRespawn;
	UPROPERTY(BlueprintAssignable)
	FOnRespawnWithInventory OnRespawnWithInventory;
	/** On the player's own machine. */
	UPROPERTY(BlueprintAssignable)
	PawnChangedDelegate PawnChanged;
	/** Of all controllers, at the end of their BeginPlay. */
	static TMulticastDelegate<void(AQPPlayerController*)> PlayerControllerBegunPlay;
	/** The controller, its old pawn and the new one, before the change. */
	static TMulticastDelegate<void(AQPPlayerController*, APawn*, APawn*)> StaticOnControlledPawnChanged;

protected:
	/** Where the sound of the air around a moving player comes from. Null for none. */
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

	/** Asks the server; whether there is room. Only where the game allows cheats. */
	UFUNCTION(BlueprintCallable)
	bool GiveItemSingle(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemSingle(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfItems);
	UFUNCTION(BlueprintCallable)
	bool GiveItemStacks(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks);
	UFUNCTION(Server, Reliable)
	void Server_GiveItemStacks(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 numberOfStacks);

	/** What the player looks at, at any distance. */
	bool TraceLocationForPing(FHitResult& out_hit) const;
	UFUNCTION(Server, Reliable)
	void Server_SpawnAttentionPingActor(FVector pingLocation, FVector pingNormal);

	// Marks on the map that the player sets by looking (QPPlayerControllerPings.cpp).

	void EnterMapMarkerMode();
	void ExitMapMarkerMode();
	void UpdateHoveredMapMarker();
	/** Where the player looks, or the one that is there. A window asks what it is. */
	void OnAddMapMarkerPressed();

	UFUNCTION(BlueprintCallable)
	void ToggleCheatBoard();

	/** Content opens what the player asks for. */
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

	/** The next body that the player asks for does not follow a death. */
	UPROPERTY(BlueprintReadWrite)
	bool mRespawnFromJoin = false;

	/** Keys that change the meaning of others while they are held. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextChords;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextDead;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextPhotoMode;
	/** Not while a window is open. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextMapMarkerMode;
	/** On the way through a portal. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContextInPortal;

	// Round menus, and the keys that work while they are open.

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
	/** Of the keys of a mode, above those of ordinary play. */
	static constexpr int32 ModePriority = 1000;

	void SendChatMessage(const FChatMessageStruct& message);
	/** The assistant may have something to say to it, which everybody reads. */
	static void testAndProcesKivMessages(
		AQPPlayerController* controller, const FString& message, AQPPlayerState* sender, float timeStamp);
	/** What lies there, seen from above; a place at height 0 over nothing. False for a level without a map. */
	bool TraceFromMap(FVector2D normalizedLocation, FHitResult& out_hit) const;

	/** The keys that the player has chosen, for the next input. */
	void SetupSavedKeyMappings(UEnhancedInputLocalPlayerSubsystem* subsystem);
	void BindActions();
	/** One alone, and for the next key already. */
	void SetMappingContextImmediately(UInputMappingContext* context, bool isAdded);
	/** False when it is open already, or not to be had. */
	bool OnRadialMenuWidgetCreate(
		TSubclassOf<UQPInteractWidget> widgetClass, UInputMappingContext* context, bool shouldHolsterBuildGun);
	void OnRadialMenuWidgetDestroy(TSubclassOf<UQPInteractWidget> widgetClass, const FInputActionInstance& actionInstance);
	/** Whatever has closed it. */
	void OnRadialMenuClosed();
	void UpdateHotbarRadialMenuPage();
	void PressShortcut(const FInputActionValue& value, int32 index);
	/** Of the active hotbar with -1. */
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
	/** It ends with each body. */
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
	/** Tells a remote player which plants are gone. */
	UPROPERTY(Replicated)
	TObjectPtr<AQPFoliageStateRepProxy> mFoliageStateRepProxy;
	/** Tells a remote player about buildings without actors. */
	UPROPERTY(Replicated)
	TObjectPtr<AQPLightweightBuildableRepProxy> mLightweightBuildableRepProxy;
	UPROPERTY(ReplicatedUsing = OnRep_IsRespawning)
	bool mIsRespawning = false;
	bool mIsClientRespawnGracePeriodActive = false;
	bool mRespawnFromDeath = false;
	FTimerHandle mWaitTimer;
	/** Seconds that are left. */
	float mRespawnInvulnerabilityTime = 0.f;
	FTimerHandle mGracePeriodTimer;

	FDisabledInputGate mDisabledInputGate;

	/** Seconds. */
	float mLookInputDelayTimer = 0.f;
	bool mIsInMapMarkerMode = false;
	bool mIgnoresInputForPortal = false;
	/** While it is open, its player does not look around. */
	UPROPERTY()
	TObjectPtr<UQPInteractWidget> mRadialMenu;
	UPROPERTY()
	TObjectPtr<UInputMappingContext> mRadialMenuContext;

	// Server: what this player has asked for already.
	bool mHasAskedForMapMarkers = false;
	bool mHasAskedForFogOfWar = false;
	UPROPERTY()
	TArray<TObjectPtr<AQPAttentionPingActor>> mAttentionPings;

	bool mIsPhotoMode = false;
	bool mHiResPhotoModeEnabled = false;
	// Degrees.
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

	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMapAreaCheckInterval = 0.25f;
	FTimerHandle mCheckMapAreaTimerHandle;
	UPROPERTY()
	TObjectPtr<UQPMapAreaTexture> mCachedMapAreaTexture;
	UPROPERTY()
	TSubclassOf<UQPMapArea> mCurrentMapArea;
	/** Server. */
	UPROPERTY()
	TSubclassOf<UQPMapArea> mMapAreaSeenByClient;
	UPROPERTY()
	bool mCurrentAreaWasPreviouslyVisited = false;
	UPROPERTY()
	TObjectPtr<AQPProximitySubsystem> mProximitySubsystem;

	/** Units per second at which a player has earned an achievement. */
	UPROPERTY(EditDefaultsOnly)
	float mSpeedToReachForAchievement = 4166.667f;
	float mLastPawnSpeed = 0.f;
	/** Seconds in which the player has hardly moved. */
	float mIdleTime = 0.f;

	UPROPERTY(Instanced)
	TObjectPtr<UAkComponent> mMovementWindComp;
	/** It follows the player's speed with a delay. */
	FVector mMovementWindVelocity = FVector::ZeroVector;
	float mSmoothedWindSpeed = 0.f;
	/** Seconds since the player last stood on something. */
	float mTimeInAir = 0.f;
};
