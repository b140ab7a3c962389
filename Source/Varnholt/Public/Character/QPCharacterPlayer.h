#pragma once

#include "Character/QPActorPlayerPerceptionInfo.h"
#include "Character/QPCharacterBase.h"
#include "Character/QPCinematicPlayerSettings.h"
#include "Character/QPPlayerMappingContext.h"
#include "Common/QPUseableInterface.h"
#include "Creatures/QPCreatureState.h"
#include "Curves/CurveFloat.h"
#include "Customization/QPPlayerCustomizationData.h"
#include "Decor/Portals/QPPlayerPortalData.h"
#include "Environment/QPRadiationInterface.h"
#include "Inventory/QPInventoryTypes.h"
#include "Map/QPActorRepresentationInterface.h"
#include "Misc/Optional.h"
#include "Pipes/Tubes/QPPipeHyperJunctionInfo.h"
#include "Pipes/Tubes/QPPlayerPipeHyperData.h"
#include "Player/QPCameraMode.h"
#include "Player/QPDisabledInputGate.h"
#include "Player/QPKeepInventoryMode.h"
#include "QPCharacterPlayer.generated.h"

class AQPBoomBoxPlayer;
class AQPBuildable;
class AQPCharacterPlayer;
class AQPBuildGun;
class AQPCreature;
class AQPCreatureController;
class AQPDriveablePawn;
class AQPEquipment;
class AQPFoliagePickup;
class AQPItemPickup;
class AQPPlayerController;
class AQPPlayerState;
class AQPResourceMiner;
class AQPResourceScanner;
class IQPReplicationDependencyActorInterface;
class UAkAudioEvent;
class UAnimInstance;
class UCameraAnimationSequence;
class UCameraComponent;
class ULightComponent;
class UMaterialInstanceDynamic;
class UPostProcessComponent;
class UQPCharacterMovementComponent;
class UQPCineCameraComponent;
class UQPCustomizationRecipe;
class UQPEmote;
class UQPEquipmentDescriptor;
class UQPInteractWidget;
class UQPInventoryComponent;
class UQPInventoryComponentEquipment;
class UQPInventoryComponentTrash;
class UQPPlayerCinematicDriver;
class UQPLadderComponent;
class UQPNoise;
class UQPOutlineComponent;
class UQPRecipe;
class USpringArmComponent;
class UUserWidget;
class UWidgetComponent;
enum class EBuildGunState : uint8;
enum class ECrosshairState : uint8;
enum class EMenuStateSection : uint8;
struct FInputActionValue;
struct FInventoryStack;
struct FInventoryToRespawnWith;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnActiveEquipmentChangedInSlot, EEquipmentSlot, slot);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnBestUseableActorUpdated, bool, IsValid, AActor*, BestUseableActor);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnActorPerceptionInfoChanged, const FQPActorPlayerPerceptionInfo&, info);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCreaturePerceptionStateChanged, const FQPActorPlayerPerceptionInfo&, info, ECreatureState, state);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPlayerCameraModeChanged, ECameraMode, newCameraMode);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FPickupToCollectStateUpdated, bool, isCollecting);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnActiveMenuUpdated, bool, isMenuActive);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnDeathGameUI);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnReviveStarted, bool, isReviver);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnReviveEnded, bool, isReviveCompleted);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPendingJunctionStateChanged, const FQPPendingHyperJunctionInfo&, info);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPendingJunctionOutputChanged, const FQPPipeHyperConnectionHistoryEntry&, entry);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPlayerPortalStateChanged, const FQPPlayerPortalData&, portalData);

/**
 * Character of a player, with inventory and equipment. It stays in the world when its player leaves the game.
 *
 * A dead character stays until another player revives it, or until its player respawns with a new character.
 */
UCLASS()
class VARNHOLT_API AQPCharacterPlayer : public AQPCharacterBase,
										public IQPUseableInterface,
										public IQPRadiationInterface,
										public IQPActorRepresentationInterface
{
	GENERATED_BODY()
public:
	explicit AQPCharacterPlayer(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~AQPCharacterPlayer() override;
	void PostActorCreated() override;
	/** Called instead of PostActorCreated for characters that are part of a map. */
	void PostLoad() override;
	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void Tick(float deltaSeconds) override;
	void TornOff() override;
	/** Kills the player. */
	void FellOutOfWorld(const UDamageType& damageType) override;
	/** Only players can stand on players. */
	bool CanBeBaseForCharacter(APawn* pawn) const override { return pawn && pawn->IsA<AQPCharacterPlayer>(); }
	void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode = 0) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** Returns the space that the character occupies, where nothing can be built. Empty while the player is offline. */
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool ShouldSave_Implementation() const override;
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Called on the server and all clients for each new character, before BeginPlay. */
	static TMulticastDelegate<void(AQPCharacterPlayer*)> OnPlayerCreated;

	UQPCharacterMovementComponent* GetQPMovementComponent() const;

	// Control of the character (QPCharacterDriving.cpp). In a vehicle, GetController and GetPlayerState return null.

	/** Returns the pawn itself, or its driver if it is a vehicle. Null if there is none. */
	static AQPCharacterPlayer* FindBody(APawn* playedPawn);
	/** Null on the computers of other players, and if no player controls this character. */
	AQPPlayerController* GetQPPlayerController() const;
	/** Also works on the computers of other players. Null if no player controls this character. */
	AQPPlayerState* GetControllingPlayerState() const;
	/** Returns true if the player who controls this character is a local player. */
	bool IsLocallyControlled() const override;
	bool IsPossessed() const override;

	UFUNCTION(BlueprintPure)
	AQPDriveablePawn* GetDrivenVehicle() const { return mDrivenVehicle; }
	UFUNCTION(BlueprintPure)
	bool IsDrivingVehicle() const;
	/** Called on the server and all clients by the vehicle: see AQPDriveablePawn::DriverEnter and DriverLeave. */
	void StartDriving(AQPDriveablePawn* vehicle);
	void StopDriving(AQPDriveablePawn* vehicle);
	/** True while the player's computer waits for the server's answer about entering a vehicle. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsCurrentlyTryingToEnterVehicle = false;
	/** Called if there was no free seat. */
	UFUNCTION(Client, Reliable)
	void Client_EnterVehicleRefused();

	/** First-person arms, visible only to the player of this character. */
	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetMesh1P() const { return GetMesh(); }
	/** Animation of the first-person arms, unless equipment replaces it. */
	TSubclassOf<UAnimInstance> GetAnimInstanceClass1P() const { return mAnimInstanceClass1P; }
	USkeletalMeshComponent* GetMesh3P() const override { return mMesh3P; }
	USkeletalMeshComponent* GetMainMesh() const override { return IsFirstPerson() ? GetMesh1P() : GetMesh3P(); }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponentTrash* GetTrashSlot() const { return mTrashSlot; }

	// Input (QPCharacterInput.cpp)

	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	void DestroyPlayerInputComponent() override;
	/** Binds all actions of these groups that are not bound yet. */
	void BindActions(EActionsToBind mask);
	void UnbindActions();
	/** Enables or disables the input contexts of these categories. The category for cheats is never enabled. */
	UFUNCTION(BlueprintCallable)
	void SetMappingContextEnabled(EPlayerMappingContextCategory categories, bool enabled);
	UFUNCTION(BlueprintCallable)
	void SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority);
	UFUNCTION(BlueprintPure)
	int32 GetMappingContextPriority() const { return 0; }
	/** Called when a menu has opened or closed. */
	UFUNCTION(BlueprintCallable)
	void SetMenuActive(bool isActive, UUserWidget* menuWidget);
	/** Returns true shortly after a menu was closed. Used to prevent the same key press from opening another menu. */
	bool HasJustClosedMenu() const;
	void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	UFUNCTION(BlueprintPure)
	bool IsInteractWidgetOpen() const
	{
		return HasOpenWidget([](const UQPInteractWidget&) { return true; });
	}
	/** Returns true if the player has an open window or popup that meets the condition. */
	bool HasOpenWidget(TFunctionRef<bool(const UQPInteractWidget&)> condition) const;
	void OnPhotoModeToggled(bool enabled);
	void AddControllerPitchInput(float value) override;
	/** Turns the view. The rate is the position of the gamepad stick, from -1 to 1. */
	UFUNCTION(BlueprintCallable)
	void TurnAtRate(float rate);
	UFUNCTION(BlueprintCallable)
	void LookUpAtRate(float rate);
	/** Direction in which the player points in a radial menu. Zero for none. */
	UFUNCTION(BlueprintPure)
	FVector2D GetRadialMenuDirection() const;
	/**
	 * ClipboardCopy copies the settings of the building that the player looks at. ClipboardPaste applies the copied settings to another
	 * building.
	 */
	void ClipboardCopy();
	void ClipboardPaste();
	FText GetUseKeyName() const;

	UPROPERTY(BlueprintAssignable)
	FOnActiveMenuUpdated mOnActiveMenuUpdated;
	/** These two delegates are only called for local players. */
	static TMulticastDelegate<void(AQPCharacterPlayer*, UInputComponent*)> OnPlayerInputInitialized;
	static TMulticastDelegate<void(AQPCharacterPlayer*)> OnPlayerInputDestroyed;

	// Movement (QPCharacterMoves.cpp)

	/** Adjust the camera and the third-person mesh when the player starts or stops hanging on a wire. */
	void OnZiplineStarted();
	void OnZiplineEnded();
	/** Returns false in water. */
	bool CanCrouch() const override;
	void OnStartCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust) override;
	void OnEndCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust) override;
	/** Called when the capsule becomes lower for a slide, or higher afterwards. */
	void OnSlideHeightChanged(float halfHeightAdjust, float scaledHalfHeightAdjust);
	/** Does nothing while the controller disables jumping. */
	void Jump() override;
	/** Allows jumps while crouching, too. */
	bool CanJumpInternal_Implementation() const override;
	void OnJumped_Implementation() override;
	void CheckJumpInput(float deltaTime) override;
	/** Returns the correct value on the server and all clients, also for other players. */
	UFUNCTION(BlueprintPure)
	bool IsSliding() const;
	/** True if the slide is over, but there is no room for the player to stand up. */
	UFUNCTION(BlueprintPure)
	bool IsTryingToUnslide() const;
	/** Null if the player is not on a ladder. */
	UFUNCTION(BlueprintPure)
	UQPLadderComponent* GetCurrentLadderComponent() const;
	/** Server: makes a noise, so that creatures can hear the slide. */
	UFUNCTION(BlueprintCallable)
	void MakeSlidingNoise();
	/** Plays a sound when the local player runs into a building of mBonkClasses. */
	void UpdateBonk(const FRotator& viewRotation, const FVector& viewLocation);

	// Events of a slide. The "Local" events are called on the player's computer, the "Simulated" events on all other computers.
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideStartLocal();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideStartSimulated();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideEndLocal();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideEndSimulated();
	/** Called on the server and all clients. A boost jump is one that starts from a slide. */
	UFUNCTION(BlueprintImplementableEvent)
	void PlayJumpEffects(bool isBoostJump);

	// Hypertubes (QPCharacterTubes.cpp; the movement is in QPCharacterMovementPipe.cpp)

	/** Distance that the player has traveled since entering the tube, in cm. */
	UFUNCTION(BlueprintPure)
	float GetTotalHyperTubeTravelDistance() const;
	/** Server: starts the trip on all clients. See UQPCharacterMovementComponent::FollowIntoPipeHyper. */
	void TellTravelStart(
		UQPPipeConnectionComponentBase* connection, double lastMove, float velocity, float progress, float pendingTime);
	UFUNCTION(NetMulticast, Reliable)
	void Client_HyperTubeStart(UQPPipeConnectionComponentBase* connection, double lastMove, double serverTime, float velocity,
		float progress, float pendingTime);
	UFUNCTION(BlueprintImplementableEvent)
	void OnNewTravelPipeSection();

	/** Called when the next junction on the player's way has changed. The new junction may be null. */
	void OnPendingJunctionFound(const FQPPendingHyperJunctionInfo& info);
	UFUNCTION(BlueprintPure)
	FQPPendingHyperJunctionInfo GetPendingHyperJunctionInfo() const;
	/** Chooses the exit for the next junction. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_UpdateHyperJunctionOutputConnection(
		UQPPipeConnectionComponentBase* connectionEnteredThrough, UQPPipeConnectionComponentBase* connectionPicked);
	UFUNCTION(BlueprintPure)
	FQPPipeHyperConnectionHistoryEntry GetPendingHyperJunctionOutputConnection() const
	{
		return mPendingHyperJunctionOutputConnection;
	}
	/** Returns the exit that the player took last time after entering the junction through this connection. Null if there is none. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponentBase* GetHyperTubeJunctionOutputConnectionFromHistory(
		UQPPipeConnectionComponentBase* connectionEnteredThrough) const;

	UPROPERTY(BlueprintAssignable)
	FOnPendingJunctionStateChanged mOnPendingJunctionStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnPendingJunctionOutputChanged mOnPendingJunctionOutputChanged;

	// Portals (QPCharacterPortals.cpp)

	/** Server: starts the trip. Called by the portal that the player has entered. Does nothing if the player cannot travel now. */
	void StartPortal(AQPBuildablePortalBase* sourcePortal, AQPBuildablePortalBase* destPortal);
	UFUNCTION(BlueprintPure)
	const FQPPlayerPortalData& GetPortalData() const { return mPortalData; }
	UFUNCTION(BlueprintPure)
	bool IsInPortal() const { return mPortalData.Valid && IsAliveAndWell(); }
	/** Called on the server and all clients when a trip starts and when it ends. */
	UPROPERTY(BlueprintAssignable)
	FOnPlayerPortalStateChanged mOnPlayerPortalStateChanged;

	// Free flight (QPCharacterFlying.cpp)

	/** Returns true if the game rules allow the player to fly. */
	bool IsFlyingToggleable() const;
	/** Called when the game rules have changed. Ends a flight that is no longer allowed. */
	void UpdateFlyingIsToggleable();
	UFUNCTION(BlueprintCallable)
	void Cheat_ToggleFly();
	void ClientCheatFly_Implementation() override;
	void ClientCheatWalk_Implementation() override;
	/** Starts flying if the game rules or cheats allow it. */
	UFUNCTION(Server, Reliable)
	void Server_CheatFly();
	UFUNCTION(Server, Reliable)
	void Server_CheatWalk();
	/** Starts flying if the player was flying when they last left this character. Returns true if the player now flies. */
	bool SetPlayerFlyingOnSpawn();
	/** Disables movement while the player joins or respawns, because the ground may not be loaded. Resumes a hypertube trip afterwards. */
	void UpdateMovementModeOnRespawn(bool isRespawning);

	// Camera of the local player (QPCharacterCamera.cpp). For other players, these functions change nothing.

	UFUNCTION(BlueprintPure)
	UCameraComponent* GetCameraComponent() const { return mCameraComponent; }
	UFUNCTION(BlueprintPure)
	USpringArmComponent* GetSpringArmComponent() const { return mSpringArmComponent; }
	UFUNCTION(BlueprintPure)
	ECameraMode GetCameraMode() const;
	/** Mode that the camera is changing to. The current mode if it is not changing. */
	UFUNCTION(BlueprintPure)
	ECameraMode GetTargetCameraMode() const;
	UFUNCTION(BlueprintPure)
	bool IsFirstPerson() const { return GetCameraMode() == ECameraMode::ECM_FirstPerson; }
	/** Changes the mode immediately. */
	UFUNCTION(BlueprintCallable)
	void SetCameraMode(ECameraMode mode);
	/** Changes the mode. The camera moves to its new place instead of jumping there. */
	UFUNCTION(BlueprintCallable)
	void TransitionToCameraMode(ECameraMode mode);
	/** Switches between first and third person. Without `force`, does nothing if mAllowCameraToggling is false. */
	UFUNCTION(BlueprintCallable)
	void ToggleCameraMode(bool force);
	UFUNCTION(BlueprintCallable)
	void UsePreferredCameraMode();
	/** Shows this character's view on the host's screen. Does nothing if a remote player controls the character. Server only. */
	UFUNCTION(BlueprintCallable)
	void SetAsCurrentViewTarget();
	FVector GetPawnViewLocation() const override;
	UFUNCTION(BlueprintPure)
	FVector GetCameraComponentWorldLocation() const;
	UFUNCTION(BlueprintPure)
	FVector GetCameraComponentForwardVector() const;
	/** Despite its name, returns the height of the eyes relative to those of a standing player, in cm. */
	UFUNCTION(BlueprintPure)
	float GetArmBoneLocation() const;
	/** Camera animations for walking and sprinting with the current equipment. Null for none. */
	UFUNCTION(BlueprintPure)
	UCameraAnimationSequence* GetDesiredWalkHeadBobShake() const;
	UFUNCTION(BlueprintPure)
	UCameraAnimationSequence* GetDesiredSprintHeadBobShake() const;
	UFUNCTION(BlueprintCallable)
	void SetWantSprintBobbing(bool wantsSprintBobbing);
	UFUNCTION(BlueprintPure)
	bool GetWantSprintBobbing() const;

	UPROPERTY(BlueprintAssignable)
	FOnPlayerCameraModeChanged mOnPlayerCameraModeChanged;

	// Cut scenes (QPCharacterCinematic.cpp)

	/** True for characters that a cut scene controls instead of a player. */
	UFUNCTION(BlueprintPure)
	bool IsCinematicControlled() const { return mCinematicDriver != nullptr; }
	UFUNCTION(BlueprintPure)
	UQPPlayerCinematicDriver* GetCinematicDriver() const { return mCinematicDriver; }
	UFUNCTION(BlueprintPure)
	FQPCinematicPlayerSettings GetCinematicPlayerSettings() const { return mCinematicPlayerSettings; }
	/** Creates or removes the cinematic driver, depending on the cinematic settings. */
	UFUNCTION(BlueprintCallable)
	void SetupCinematicDriver();
	void DestroyCinematicDriver();
	FRotator GetViewRotation() const override;

	/** Sets the drop pod of a new player. Called on the server and all clients, with null after the landing. */
	void Internal_SetIntroSequenceStartingPod(AActor* pod) { mIntroSequenceStartingPod = pod; }
	UFUNCTION(BlueprintPure)
	AActor* GetIntroSequencePod() const { return mIntroSequenceStartingPod; }
	UFUNCTION(BlueprintPure)
	bool IsPlayingIntroSequence() const { return IsValid(mIntroSequenceStartingPod.Get()); }

	// Advanced photo mode (QPCharacterPhotoCamera.cpp)

	/** Switches between the usual camera and the cinematic one. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetAdvancedPhotoMode(bool enabled);
	UFUNCTION(BlueprintCallable)
	void Photo_ToggleAdvancedPhotoMode();
	/** Null if the camera does not exist. It is destroyed some time after its last use. */
	UQPCineCameraComponent* GetCinematicCameraComponent() const;

	// Debugging (QPCharacterDebug.cpp)

	/** Draws the names of nearby buildings that are in view, and the number of these buildings, for one frame. */
	UFUNCTION(Exec)
	void DebugBuildablesInFrustum() const;
	/**
	 * Draws boxes around all drop pods for one frame, and describes those that are near or in view. Level 2 adds lines to the pods. Level 3
	 * describes all pods.
	 */
	UFUNCTION(Exec)
	void DebugVisualizeDropPods(int32 debugLevel) const;

	// Name, appearance and flashlight (QPCharacterLooks.cpp)

	/** Returns true if a player controls this character. False until this is known. */
	UFUNCTION(BlueprintPure)
	bool IsPlayerOnline() const { return mIsOnline.Get(false); }
	/** Updates name tag, map marker and collision. Called when something has changed that they depend on. */
	void UpdatePlayerStatus();
	void UpdatePlayerNameWidget();
	/** Places the name tag at the head. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdatePlayerNameTagLocation();
	UFUNCTION(BlueprintPure)
	FPlayerCustomizationData GetCachedPlayerCustomizationData() const { return mCachedPlayerCustomizationData; }
	/** Applies colors, helmet and trinket to the body. */
	UFUNCTION(BlueprintImplementableEvent)
	void ApplyPlayerCustomizationData(const FPlayerCustomizationData& newData);
	/** Shows or hides the character and its equipment. */
	void SetActorHiddenInGame(bool hidden) override;
	UFUNCTION(BlueprintCallable)
	void SetPlayerVisibility(bool visible);
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	bool ShouldShowPlayer() const;
	virtual bool ShouldShowPlayer_Implementation() const;
	/** Called when the result of ShouldShowPlayer may have changed. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdatePlayerVisibility();
	virtual void UpdatePlayerVisibility_Implementation();

	/** Called when the player presses the flashlight key. A disabled flashlight can be turned off, but not on. */
	void HandleFlashlightToggle();
	UFUNCTION(BlueprintCallable)
	void ToggleFlashlight();
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_SetFlashlightState(bool isFlashlightOn);
	UFUNCTION(BlueprintPure)
	bool IsFlashlightOn() const { return mIsFlashlightOn; }
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnToggleFlashlight();
	UFUNCTION(BlueprintImplementableEvent)
	void StartPlayingWindAudio();
	UFUNCTION(BlueprintImplementableEvent)
	void StopPlayingWindAudio();

	// Actors that have noticed the player (QPCharacterPerception.cpp). Known on the server and on the player's computer.

	/** Server: called by creatures. */
	void RegisterPerceivingActor(AActor* actor);
	void UnregisterPerceivingActor(AActor* actor);
	UFUNCTION(BlueprintPure)
	TArray<FQPActorPlayerPerceptionInfo> GetActorPerceptionInfoArray() const { return mActorPerceptionInfo; }
	/** Null if the actor has not noticed the player. */
	const FQPActorPlayerPerceptionInfo* GetPerceptionInfoForActor(const AActor* actor) const;
	/** Number of creatures that are fighting the player. */
	UFUNCTION(BlueprintPure)
	int32 GetIncomingAttackers() const { return mIncomingAttackers; }

	UPROPERTY(BlueprintAssignable)
	FOnActorPerceptionInfoChanged mOnActorPerceptionInfoAdded;
	UPROPERTY(BlueprintAssignable)
	FOnActorPerceptionInfoChanged mOnActorPerceptionInfoRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnCreaturePerceptionStateChanged mOnCreaturePerceptionStateChanged;

	// Map and compass (QPCharacterMapMarker.cpp)

	bool UpdateRepresentation() override;
	FVector GetRealActorLocation() override;
	FRotator GetRealActorRotation() override { return GetActorRotation(); }
	UTexture2D* GetActorRepresentationTexture() override;
	UMaterialInterface* GetActorRepresentationCompassMaterial() override { return mCompassMaterialInstance; }
	FText GetActorRepresentationText() override;
	FLinearColor GetActorRepresentationColor() override { return GetShownColor(); }
	ERepresentationType GetActorRepresentationType() override { return ERepresentationType::RT_Player; }
	bool GetActorShouldShowInCompass() override { return true; }
	bool GetActorShouldShowOnMap() override { return true; }
	EFogOfWarRevealType GetActorFogOfWarRevealType() override
	{
		return IsPossessed() ? EFogOfWarRevealType::FOWRT_Dynamic : EFogOfWarRevealType::FOWRT_None;
	}
	float GetActorFogOfWarRevealRadius() override { return 20000.f; }
	ECompassViewDistance GetActorCompassViewDistance() override { return ECompassViewDistance::CVD_Always; }

	// Equipment (QPCharacterEquipment.cpp)

	/** Null for a slot that players do not have. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponentEquipment* GetEquipmentSlot(EEquipmentSlot slot) const;
	/** Returns the equipment in use in this slot. It may have no item, like the build gun. */
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetEquipmentInSlot(EEquipmentSlot slot) const;
	/** Returns an empty item if nothing is active in this slot. */
	UFUNCTION(BlueprintPure)
	FInventoryItem GetActiveEquipmentItem(EEquipmentSlot slot) const;
	/** Equipment in use, in the order in which it was equipped. */
	const TArray<TObjectPtr<AQPEquipment>>& GetActiveEquipments() const { return mActiveEquipments; }
	/** Never returns null. If the equipment cannot be created, the game stops with an error. */
	AQPEquipment* SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner);

	/** The following three functions do nothing on clients, so that shared code can call them without a check. */
	void EquipEquipment(AQPEquipment* equipment);
	void UnequipEquipment(AQPEquipment* equipment);
	void UnEquipAllEquipment();
	/** Server: equips the items in the equipment slots again, after they were unequipped for a while. */
	void ReEquipExistingEquipment();
	/** The server ignores equipment that does not belong to this character. */
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_EquipEquipment(AQPEquipment* equipment);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_UnequipEquipment(AQPEquipment* equipment);

	/** Equips this equipment instead of the active equipment in its slot, until the override is cleared. */
	UFUNCTION(BlueprintCallable)
	void SetOverrideEquipment(AQPEquipment* equipment) { Server_SetOverrideEquipment(equipment); }
	UFUNCTION(BlueprintCallable)
	void ClearOverrideEquipment(AQPEquipment* equipment) { Server_ClearOverrideEquipment(equipment); }
	UFUNCTION(Server, Reliable)
	void Server_SetOverrideEquipment(AQPEquipment* equipment);
	UFUNCTION(Server, Reliable)
	void Server_ClearOverrideEquipment(AQPEquipment* equipment);

	/** Puts away the equipment that the player holds, or takes it out again. */
	UFUNCTION(BlueprintCallable)
	void ToggleEquipment();
	UFUNCTION(Server, Reliable)
	void Server_ToggleEquipment();
	/** Sets the state instead of toggling it, because the client may not know the server's current state yet. */
	UFUNCTION(Server, Reliable)
	void Server_SetEquipmentHolstered(bool isHolstered);
	UFUNCTION(BlueprintPure)
	bool HasHolsteredEquipment() const;
	UFUNCTION(BlueprintPure)
	int32 GetHolsteredEquipmentIndex() const { return mHolsteredEquipmentIndex; }
	/** Server: switches to the next equipment for the hands, or to the previous one if `direction` is negative. */
	void DoCycleEquipment(int32 direction);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_CycleHandEquipmentPressed(int32 direction);

	// Build gun (QPCharacterBuildGun.cpp). These functions are called on the player's computer.
	UFUNCTION(BlueprintPure)
	bool IsBuildGunEquipped() const;
	UFUNCTION(BlueprintPure)
	bool CanEquipBuildGun() const;
	UFUNCTION(BlueprintPure)
	bool CanEquipBuildGunForDismantle() const;
	UFUNCTION(BlueprintPure)
	bool CanEquipBuildGunForPaint() const;
	UFUNCTION(BlueprintCallable)
	void ToggleBuildGun();
	/** Opens the build gun's list of buildings, whatever its current state. */
	UFUNCTION(BlueprintCallable)
	void EquipBuildGunAndGoToMenuState();
	UFUNCTION(BlueprintCallable)
	void ToggleBuildGunPaint();
	/** Returns false if the build gun was not equipped. */
	bool UnequipBuildGun();
	/** Hotbar functions. Each equips the build gun for one task, or unequips it if called again. */
	UFUNCTION(BlueprintCallable)
	void HotKeyRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintCallable)
	void HotKeyPaint(TSubclassOf<UQPCustomizationRecipe> recipe);
	UFUNCTION(BlueprintCallable)
	void HotKeyDismantle();
	UFUNCTION(BlueprintCallable)
	void HotKeyBlueprint(const FString& blueprintName);

	/** Outlines that only this player sees. */
	UQPOutlineComponent* GetOutline() const { return mOutlineComponent; }

	// Equipment that every player always has. It has no item in the inventory.
	UFUNCTION(BlueprintPure)
	AQPBuildGun* GetBuildGun() const { return mBuildGun; }
	UFUNCTION(BlueprintPure)
	AQPResourceScanner* GetResourceScanner() const { return mResourceScanner; }
	/** Returns the miner in the hands, otherwise one from the other hand slots, otherwise the miner that every player has. */
	UFUNCTION(BlueprintPure)
	AQPResourceMiner* GetActiveResourceMiner() const;
	/** Server: makes the scanner, the miner and the build gun replicate to the same clients as this character. */
	void RegisterPersistentEquipmentReplicationDependencies();

	/** Server: gives a new player the initial items. */
	UFUNCTION(BlueprintNativeEvent)
	void SpawnInitialGear();
	virtual void SpawnInitialGear_Implementation() { AddDefaultInventoryItems(); }
	UFUNCTION(BlueprintCallable)
	void AddDefaultInventoryItems();

	void UpdateEquipmentVisibility();
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	bool ShouldShowEquipment(const AQPEquipment* equipment) const;
	virtual bool ShouldShowEquipment_Implementation(const AQPEquipment* equipment) const;

	/** Called when the active equipment of a slot has changed, at most once per frame for each slot. */
	UPROPERTY(BlueprintAssignable)
	FOnActiveEquipmentChangedInSlot mOnActiveEquipmentChangedInSlot;
	/**
	 * Called on the server when any player has equipped or unequipped something. Not called when equipment is destroyed with its
	 * character.
	 */
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> OnEquipmentEquipped;
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> OnEquipmentUnequipped;
	static TMulticastDelegate<void(AQPCharacterPlayer*, IQPReplicationDependencyActorInterface*)> OnPersistentEquipmentActivated;
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPFoliagePickup*)> OnFoliagePickupSpawned;

	// Looking at things and using them (QPCharacterUse.cpp)

	/** Actor that the use key would use now, or null. Known on the server and on the player's computer. */
	UFUNCTION(BlueprintPure)
	AActor* GetBestUsableActor() const { return mBestUsableActor; }
	/** Use state of the best usable actor. */
	UFUNCTION(BlueprintPure)
	const FUseState& GetCachedUseState() const { return mCachedUseState; }
	/** Returns false in a hypertube, and while the character is held in place (see AQPCharacterBase::Hold). */
	UFUNCTION(BlueprintPure)
	bool CanInteractWithEnvironment() const;
	/** Returns true if the player has hidden the HUD. Always false except on the player's own computer. */
	UFUNCTION(BlueprintPure)
	bool IsInSelvoMode() const;
	/** Returns true if the player can use things now. */
	UFUNCTION(BlueprintPure)
	bool CanPickBestUsableActor() const;
	/** In cm. */
	UFUNCTION(BlueprintPure)
	float GetUseDistance() const;
	/** Returns the actor that the use key would use, or null. */
	AActor* FindUsableFrom(const FVector& eyes, const FVector& direction, double reach, FHitResult& out_hit) const;
	/** Called when the use key is pressed or released, first on the player's computer, then on the server. */
	void OnUse();
	void OnUseStop();
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_OnUse();
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_OnUseReleased();
	/** Calls mOnBestUseableActorUpdated again, for widgets that were created after its last call. */
	UFUNCTION(BlueprintCallable)
	void TriggerBestUsableActorDelegate();
	/** Crosshair for the equipment in use and the actor that the player looks at. */
	UFUNCTION(BlueprintPure)
	ECrosshairState GetActiveCrosshairState() const;
	void UpdateHUDCrosshair();
	/** Adds the HUD widget to the player's screen. Called again by AQPHUD, because the first call may be too early. */
	void SetupHUD();

	/** Called when the best usable actor has changed. On the player's computer, also called when only its description has changed. */
	UPROPERTY(BlueprintAssignable)
	FOnBestUseableActorUpdated mOnBestUseableActorUpdated;
	/** Additional conditions. If one of them returns false, the player cannot use any object. */
	TArray<TDelegate<bool()>> mCanPickBestUsableActorDelegate;

	// Inventory and upload to the central storage (QPCharacterInventory.cpp)

	/** Items in this inventory are uploaded to the central storage one by one. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetUploadInventory() const { return mUploadInventory; }
	UFUNCTION(BlueprintPure)
	bool IsUploadInventoryEmpty() const;
	UFUNCTION(BlueprintPure)
	bool IsUploadingToCentralStorage() const;
	/** From 0 to 1. Negative while nothing is uploaded. */
	UFUNCTION(BlueprintPure)
	float GetCentralStorageUploadProgress() const;
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayerInventorySlots() const;
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayerArmEquipmentSlots() const;
	UFUNCTION(BlueprintPure)
	FVector GetInventoryDropLocation() const;

	// Picking up (QPCharacterPickups.cpp)

	/** Returns true if the player is near enough. Used by the server, with tolerance for movement since the client's request. */
	bool CanReach(const AActor* actor) const;
	bool CanReach(const FVector& location) const;
	/** Picks up as many of the items as fit in the inventory. On a client, asks the server. */
	void PickUpItem(AQPItemPickup* itemPickup);
	/** Picks up a boom box if there is room for it. On a client, asks the server. */
	UFUNCTION(BlueprintCallable)
	void PickUpBoomBox(AQPBoomBoxPlayer* boomBox);
	/** Represents the plant that the player looks at. Null on other players' computers. */
	UFUNCTION(BlueprintPure)
	AQPFoliagePickup* GetFoliagePickup() const { return mFoliagePickupProxy; }
	/** Returns true for a plant that can be picked up. */
	UFUNCTION(BlueprintPure)
	bool CanBePickedUp(const FHitResult& hitResult) const;
	/** Called after something was picked up. Plays the effects, also for other players. */
	void OnPickUpItem();
	/** Sets the item that is being collected while the use key is held. Null for none. */
	void SetPickupToCollect(AQPItemPickup* itemPickup);
	AQPItemPickup* GetPickupToCollect() const { return mPickupToCollect; }
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetPickupProgress() const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void PlayPickupEffects();

	UPROPERTY(BlueprintAssignable)
	FPickupToCollectStateUpdated mOnPickupToCollectStateUpdated;

	// Health (QPCharacterHealth.cpp)

	UFUNCTION(BlueprintPure)
	float GetHealthPercentage() const;
	/** Shows damage on the screen. Called on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void ApplyDamagePostProcess();
	UPROPERTY(BlueprintAssignable)
	FOnDeathGameUI mOnDeathGameUIDelegate;

	// Death crate and safe ground (QPCharacterDeathCrate.cpp)

	/**
	 * Server: empties inventory and equipment. Puts the items that the player loses into a crate on the last safe ground.
	 *
	 * @return    Items that the player gets back
	 */
	FInventoryToRespawnWith SpawnDeathCrate(EPlayerKeepInventoryMode keepMode, UQPInventoryComponent* inventory);
	/** Server: called when the player leaves a dead character. It can no longer be revived, and is destroyed later. */
	void LeaveBehind();
	/** Called before the death crate is created. Listeners may move items between the kept items and those for the crate. */
	TMulticastDelegate<void(EPlayerKeepInventoryMode, FInventoryToRespawnWith&, TArray<FInventoryStack>&)> mOnDeathCrateSpawned;
	/** Stores the ground below as a place for a death crate. Ignores steep ground, water, vehicles and creatures. */
	void CheckAndAddPositionToSafeList(const FVector& location);
	const FVector& GetLastSafeGroundPosition() const { return mLastSafeGroundPositions[mLastSafeGroundPositionLoopHead]; }

	// Revival by another player who holds the use key (QPCharacterRevive.cpp)

	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetReviveProgress() const;
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void RevivePlayerWithFullHealth();
	UPROPERTY(BlueprintAssignable)
	FOnReviveStarted mOnReviveStarted;
	UPROPERTY(BlueprintAssignable)
	FOnReviveEnded mOnReviveEnded;

	bool IsUseable_Implementation() const override { return !IsAliveAndWell(); }
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;

	// Emotes (QPCharacterEmotes.cpp)

	/** Plays the emote on the server and all clients. Called on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void PlayEmote(TSubclassOf<UQPEmote> emote);
	/** Wheel for choosing an emote. Null while it is closed. */
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* GetEmoteMenu() const { return mEmoteMenuWidget; }
	/** Toggles each light within the radius after `delay` seconds. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleLightsInRadius(float radius, float delay);
	/** Stops the sound of the previous emote, and plays this one. */
	void PlayEmoteSFX(UAkAudioEvent* event);
	/** Mesh that the player holds during an emote. Blueprint classes set it. ClearEmoteSkelMeshComp removes it after `delay` seconds. */
	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetEmoteSkelMeshComp() const { return mEmoteSkelMeshComp; }
	UFUNCTION(BlueprintCallable)
	void ClearEmoteSkelMeshComp(float delay);

	// Hazards (QPCharacterHazards.cpp)

	bool CanReceiveRadiation_Implementation() const override;
	void ReceiveRadiation_Implementation(
		float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType) override;
	UFUNCTION(BlueprintPure)
	float GetRadiationIntensity() const { return mRadiationIntensity; }
	/** Direction toward the source of the radiation, relative to the direction in which the character faces. In degrees. */
	UFUNCTION(BlueprintPure)
	float GetRadiationDamageAngle() const { return mRadiationDamageAngle; }
	/** From 0 to 1. Weakens the effects of radiation on screen and sound, but not the damage. */
	UFUNCTION(BlueprintPure)
	float GetRadiationImmunity() const { return mRadiationImmunity; }
	UFUNCTION(BlueprintCallable)
	void SetRadiationImmunity(float immunity) { mRadiationImmunity = FMath::Clamp(immunity, 0.f, 1.f); }
	UFUNCTION(BlueprintCallable)
	void AddRadiationImmunity(float immunity) { SetRadiationImmunity(mRadiationImmunity + immunity); }
	UFUNCTION(BlueprintPure)
	bool IsInRadioActiveZone() const { return mInRadioactiveZone; }
	UFUNCTION(BlueprintImplementableEvent)
	void OnReceiveRadiationStart();
	UFUNCTION(BlueprintImplementableEvent)
	void OnReceiveRadiationStop();

	/** Called in each frame in which the player has no air. */
	UFUNCTION(BlueprintCallable)
	void TickDrownDamage(float deltaSeconds);
	bool IsPlayerInOrAboveWater(const FVector& location) const;

	/** Seconds without touching the ground after which the player earns an achievement. */
	float GetFloorIsLavaAchievementTimerDuration() const { return mFloorIsLavaAchievementTimerDuration; }

	bool ShouldTakeDamage(
		float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) const override;

protected:
	UFUNCTION(BlueprintNativeEvent)
	void OnDisabledInputGateChanged(FDisabledInputGate newGate);
	virtual void OnDisabledInputGateChanged_Implementation(FDisabledInputGate newGate);
	/** Called when the player presses the key for a window. Blueprints implement these events and open the windows. */
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnToggleInventory();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnToggleCodex();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyOnToggleQuickSearch();

	void Input_MoveAxis(const FInputActionValue& actionValue);
	void Input_Jump(const FInputActionValue& actionValue);
	void Input_Sprint(const FInputActionValue& actionValue);
	void Input_Crouch(const FInputActionValue& actionValue);
	void Input_RadialMenuDirectionAxis(const FInputActionValue& actionValue);
	void Input_RadialMenuDirectionCursor(const FInputActionValue& actionValue);
	void Input_LookAxis(const FInputActionValue& actionValue);
	void Input_TurnAxis(const FInputActionValue& actionValue);
	void Input_Use(const FInputActionValue& actionValue);
	void Input_CycleNextEquipment(const FInputActionValue& actionValue);
	void Input_CycleEquipmentAxis(const FInputActionValue& actionValue);
	void Input_Holster(const FInputActionValue& actionValue);
	void Input_ToggleInventory(const FInputActionValue& actionValue);
	void Input_ToggleCodex(const FInputActionValue& actionValue);
	void Input_ToggleQuickSearch(const FInputActionValue& actionValue);
	void Input_ToggleFlashlight(const FInputActionValue& actionValue);
	void Input_ToggleBuildGunBuild(const FInputActionValue& actionValue);
	void Input_ToggleBuildGunDismantle(const FInputActionValue& actionValue);
	void Input_ToggleBuildGunPaint(const FInputActionValue& actionValue);
	/** Puts the build gun away if its menu is open. If the player is placing a building, opens the menu. */
	void Input_CloseBuildGunMenu(const FInputActionValue& actionValue);
	/** Equips the build gun with the recipe of the building that the player looks at. */
	void Input_SampleBuilding(const FInputActionValue& actionValue);
	/** Opens the emote wheel while the key is held. */
	void Input_EmoteWheel(const FInputActionValue& actionValue);
	void Input_ToggleFly(const FInputActionValue& actionValue);

	void Native_OnLocallyPossessedChanged(bool isLocallyPossessed) override;
	void OnRep_IsPossessed() override;
	void OnRep_Controller() override;
	void OnPlayerStateChanged(APlayerState* newPlayerState, APlayerState* oldPlayerState) override;

	const FFootstepEffect& GetFootstepEffect(const FHitResult& hitResult) const override;
	UAkAudioEvent* GetFootstepEvent(int32 index) const override;
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayJumpEffects(bool isBoostJump);
	UFUNCTION()
	void OnRep_IsSliding();

	UFUNCTION(NetMulticast, Reliable)
	void Multicast_UpdatePortalState(const FQPPlayerPortalData& portalData);
	UFUNCTION(BlueprintNativeEvent)
	void OnPortalStateChanged(const FQPPlayerPortalData& portalData);
	virtual void OnPortalStateChanged_Implementation(const FQPPlayerPortalData& portalData);
	/** Called when the player's computer has loaded the world around the exit. */
	UFUNCTION(Server, Reliable)
	void Server_NotifyPortalLevelStreamingComplete();

	UFUNCTION()
	void OnPlayerCustomizationDataChanged(const FPlayerCustomizationData& newData) { UpdatePlayerCustomizationData(); }
	UFUNCTION()
	void OnRep_CachedPlayerName() { UpdatePlayerNameWidget(); }
	UFUNCTION()
	void OnRep_CachedPlayerCustomizationData() { UpdatePlayerCustomizationData(); }

	UFUNCTION(Client, Reliable)
	void Client_OnPerceivingCreatureStateChange(AQPCreature* creature, ECreatureState state);
	UFUNCTION()
	void OnRep_ActorPerceptionInfo(const TArray<FQPActorPlayerPerceptionInfo>& previous);

	UFUNCTION()
	void OnRep_ActiveEquipments();

	UFUNCTION()
	void OnInventorySlotsUnlocked(int32 newUnlockedSlots);
	UFUNCTION()
	void OnArmsSlotsUnlocked(int32 newUnlockedSlots);
	UFUNCTION()
	void OnUploadSlotsUnlocked();
	UFUNCTION()
	void OnItemAddedToInventory(TSubclassOf<UQPItemDescriptor> itemClass, int32 numAdded, UQPInventoryComponent* sourceInventory);
	UFUNCTION()
	void OnInventorySlotUpdated(int32 index);
	UFUNCTION()
	void OnCentralStorageItemAmountUpdated(TSubclassOf<UQPItemDescriptor> itemClass, int32 newAmount);

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_PickUpItem(AQPItemPickup* itemPickup);
	UFUNCTION(Server, Reliable)
	void Server_PickUpBoomBoxPlayer(AQPBoomBoxPlayer* boomBox);
	UFUNCTION()
	void OnRep_PickupCounter();

	void OnTakeDamage(AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy,
		AActor* damageCauser) override;
	float AdjustDamage(AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy,
		AActor* damageCauser) override;
	void Died(AActor* thisActor) override;
	void DoRagdoll_Internal() override;

	UFUNCTION(Server, Reliable)
	void Server_RevivePlayer(AQPCharacterPlayer* playerToRevive);
	UFUNCTION(Client, Reliable)
	void Client_ReviveStarted();
	UFUNCTION(Client, Reliable)
	void Client_ReviveEnded();
	UFUNCTION(Client, Reliable)
	void Client_Revived();

	UFUNCTION(Server, Reliable)
	void Server_PlayEmote(TSubclassOf<UQPEmote> emote, int32 seed);
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_PlayEmote(TSubclassOf<UQPEmote> emote, int32 seed);

	UFUNCTION()
	void OnRep_RadiationIntensity();
	UFUNCTION()
	void OnRep_InRadioActiveZone();

private:
	// Parts of the implementation. Each struct is declared in a header beside its source file (for example PlayerCamera.h).
	struct FKeys;
	struct FTubes;
	struct FPortals;
	struct FFlight;
	struct FCamera;
	struct FRevival;
	struct FHazards;
	TUniquePtr<FKeys> mKeys;
	TUniquePtr<FTubes> mTubes;
	TUniquePtr<FPortals> mPortals;
	TUniquePtr<FFlight> mFlight;
	TUniquePtr<FCamera> mCamera;
	TUniquePtr<FRevival> mRevival;
	TUniquePtr<FHazards> mHazards;

	void OnCreated();
	void NotifyGameStatePlayerAdded();
	void TickVisuals(float deltaSeconds);

	/** Returns the character itself, or the vehicle in which it sits. */
	const APawn& GetPlayedPawn() const;
	void ReturnToSeatOfSave();
	UFUNCTION()
	void OnRep_DrivenVehicle(AQPDriveablePawn* previous);

	void LeaveDeadBodyOfSave();
	// These two functions convert data of old saves.
	void MigrateNumSavedSlots();
	void CheckItemPickedUp();

	/** Adjusts the third-person mesh when the height of the capsule has changed. */
	void KeepMesh3POnGround();
	void TickSliding();

	UFUNCTION()
	void OnRep_PendingHyperJunctionOutputConnection();

	void RemoveHUD();
	UFUNCTION()
	void OnUserSettingsUpdated(FString option);

	/** Name and color of the player, also after the player has left. */
	FString GetShownName() const;
	FLinearColor GetShownColor() const;
	void UpdatePlayerCustomizationData();
	/** Server: gives the character the default appearance if it has none yet. */
	void SetupDefaultPlayerCustomizationData();
	void TickFlashlight();
	void UpdateWindAudio();

	bool UpdateActorPerceptionInfo(FQPActorPlayerPerceptionInfo& info) const;
	void RemoveActorPerceptionInfo(const FQPActorPlayerPerceptionInfo& info);
	void TickPerception();
	void OnPerceivingCreatureStateChange(AQPCreatureController* controller, ECreatureState oldState, ECreatureState newState);
	void TellOfCreatureState(const AQPCreature* creature, ECreatureState state);

	void SpawnPersistentEquipment();
	void DestroyPersistentEquipment();
	void TrySpawnInitialGear();
	bool IsOwnEquipment(const AQPEquipment* equipment) const;
	void OnActiveEquipmentChangedInSlot(EEquipmentSlot slot);
	void TellOfNewEquipment();
	/** Returns true if the player has a build gun, and nothing forbids its use. */
	bool MayTakeBuildGun(bool isForDismantling) const;
	/** Equips the build gun, which then starts in the state `state`. Does nothing if the build gun is already equipped. */
	void TakeBuildGun(EBuildGunState state);
	void OpenBuildGunMenu(EMenuStateSection section);

	void UpdateBestUsableActor();
	AActor* FindUsableActor(const FVector& from, const FVector& direction, FHitResult& out_hit) const;
	void SetBestUsableActor(AActor* actor);
	/** Called when the player has stopped controlling the character. */
	void ClearBestUsableActor();

	void SetUpInventories();
	bool FilterInventoryClasses(TSubclassOf<UObject> itemClass, int32 index) const;
	void UpdateShoppingList();
	/** Binds OnCentralStorageItemAmountUpdated to the central storage. On a client, waits until the storage has been replicated. */
	void ConnectToCentralStorage();
	void AttemptToConnectCentralStorageDelegate();
	void TickUploadTimer(float deltaSeconds);

	void TickHealthGeneration(float deltaSeconds);
	void UpdateDamageIndicator(float deltaSeconds);

	void TickSafeGround(float deltaSeconds);

	void PlayEmoteHere(TSubclassOf<UQPEmote> emote, int32 seed);

	// Character

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mMesh3P;
	/** Helmet and hat. Hidden in first person, because they would be in front of the camera. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mHelmetMesh;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mHat;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mAnimInstanceClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mAnimInstanceClass1P;

	/** Saved, so that the player still sits in the vehicle after loading. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_DrivenVehicle)
	TObjectPtr<AQPDriveablePawn> mDrivenVehicle;

	// Input

	UPROPERTY(EditDefaultsOnly)
	TArray<FPlayerMappingContext> mMappingContexts;
	UPROPERTY()
	TObjectPtr<UQPInteractWidget> mEmoteMenuWidget;
	/** Turning speed of the view while the gamepad stick is fully tilted, in degrees per second. */
	UPROPERTY(EditDefaultsOnly)
	float mBaseTurnRate = 45.f;
	UPROPERTY(EditDefaultsOnly)
	float mBaseLookUpRate = 45.f;
	/** Seconds within which a second press of the jump key toggles free flight. */
	UPROPERTY(EditDefaultsOnly)
	float mFlyToggleTime = 0.2f;

	// Movement

	/** Footstep effects in first person. They replace those of AQPCharacterBase. */
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect m1PDefaultFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<FFootstepEffectSurface> m1PFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> m1PFootstepEvent;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mSlideNoise;
	/** Seconds between two noises of a slide. */
	UPROPERTY(EditDefaultsOnly)
	float mSlideNoiseFrequency = 0.2f;
	UPROPERTY(ReplicatedUsing = OnRep_IsSliding)
	bool mReplicatedIsSliding = false;
	/** True between the events for the start and the end of a slide. */
	bool mIsSlideShown = false;
	/** World time after which a slide can make the next noise, in seconds. */
	double mNextSlideNoiseTime = 0;
	/** Classes of the buildings that the player can bump into. Subclasses are not included. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBonkClasses;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mBonkSound;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMinTimeBetweenBonk = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mMinBonkVelocity = 10.f;
	/** World time in seconds. Until then, running into a building makes no sound. */
	double mNextBonkTime = 0;
	/** True if the character was flying when its player left the game, or when the game was saved. */
	UPROPERTY(SaveGame, Replicated)
	bool mIsCheatFlyingSaved = false;

	// Hypertubes

	UPROPERTY(ReplicatedUsing = OnRep_PendingHyperJunctionOutputConnection)
	FQPPipeHyperConnectionHistoryEntry mPendingHyperJunctionOutputConnection;
	/** Trip through hypertubes that continues after the game was loaded, or after the player has respawned. */
	UPROPERTY(SaveGame)
	FPlayerPipeHyperData mSavedTrip;

	/** State of the player's trip through portals. Replicated only once for each client. Later changes use Multicast_UpdatePortalState. */
	UPROPERTY(SaveGame, Replicated)
	FQPPlayerPortalData mPortalData;

	// Camera

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USpringArmComponent> mSpringArmComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UCameraComponent> mCameraComponent;
	UPROPERTY(EditDefaultsOnly)
	bool mAllowCameraToggling = false;
	/** Speeds at which the camera moves after a change of its mode. */
	UPROPERTY(EditDefaultsOnly)
	float mCameraOffsetInterpolationSpeed = 500.f;
	UPROPERTY(EditDefaultsOnly)
	float mCameraDistanceInterpolationSpeed = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mCameraFOVInterpolationSpeed = 20.f;
	UPROPERTY(EditDefaultsOnly)
	float mDefaultFOV = 90.f;
	UPROPERTY(EditDefaultsOnly)
	float mCameraDistanceDefault3P = 300.f;
	UPROPERTY(EditDefaultsOnly)
	FVector mCameraOffset3P = FVector(0, 40, 0);
	/** Camera distance at the start of a change to third person, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mStartCameraDistance3PTransition = 20.f;
	/** Camera distance at the end of a change to first person, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mCutoffCameraDistance1PTransition = 20.f;

	/** Speed of the current change of the eye height. Set to one of the two speeds below. */
	UPROPERTY(EditDefaultsOnly)
	float mCameraOffsetBlendSpeed = 3.f;
	/** Speed at which the eye height changes for crouching and standing up: 1 divided by the duration in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mCrouchSpeed = 3.f;
	/** Speed at which the eye height changes after a slide, in 1/s. */
	UPROPERTY(EditDefaultsOnly)
	float mSlideToCrouchSpeed = 1.f;
	UPROPERTY()
	TObjectPtr<UCameraAnimationSequence> mDefaultWalkHeadBobCameraAnim;
	UPROPERTY()
	TObjectPtr<UCameraAnimationSequence> mDefaultSprintHeadBobCameraAnim;

	// Cut scenes

	/** True for characters that designers place in a cut scene. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mCinematicControlled = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FQPCinematicPlayerSettings mCinematicPlayerSettings;
	UPROPERTY(Transient)
	TObjectPtr<UQPPlayerCinematicDriver> mCinematicDriver;
	UPROPERTY(Transient)
	TObjectPtr<AActor> mIntroSequenceStartingPod;

	// HUD, name and appearance

	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UUserWidget> mPlayerHUDClass;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UWidgetComponent> mPlayerNameWidgetComponent;
	FTimerHandle mNameTagTimerHandle;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CachedPlayerName)
	FString mCachedPlayerName;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CachedPlayerCustomizationData)
	FPlayerCustomizationData mCachedPlayerCustomizationData;
	/** Appearance of characters that no player has controlled yet. */
	UPROPERTY(EditDefaultsOnly)
	FPlayerCustomizationData mDefaultPlayerCustomization;
	TOptional<bool> mIsOnline;
	bool mIsPlayerVisible = true;
	UPROPERTY(SaveGame, Replicated)
	bool mIsFlashlightOn = false;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<ULightComponent> mFirstPersonFlashlight;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<ULightComponent> mThirdPersonFlashlight;
	bool mIsWindPlaying = false;

	// Perception, map and compass

	UPROPERTY(ReplicatedUsing = OnRep_ActorPerceptionInfo)
	TArray<FQPActorPlayerPerceptionInfo> mActorPerceptionInfo;
	UPROPERTY(Replicated)
	int32 mIncomingAttackers = 0;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTexture;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTextureDead;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mActorRepresentationTextureOffline;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mCompassMaterialInstance;

	// Equipment

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponentEquipment> mArmsEquipmentSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponentEquipment> mBackEquipmentSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponentEquipment> mLegsEquipmentSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponentEquipment> mHeadEquipmentSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponentEquipment> mBodyEquipmentSlot;

	UPROPERTY(ReplicatedUsing = OnRep_ActiveEquipments)
	TArray<TObjectPtr<AQPEquipment>> mActiveEquipments;
	/** Previous value of mActiveEquipments, to find equipment that has to be unequipped. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mClientActiveEquipments;
	TArray<EEquipmentSlot> mSlotsWithNewEquipment;
	/** Index in mArmsEquipmentSlot of the equipment that was put away, or INDEX_NONE. */
	UPROPERTY(SaveGame, Replicated)
	int32 mHolsteredEquipmentIndex = INDEX_NONE;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPResourceScanner> mResourceScanner;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPResourceMiner> mResourceMiner;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildGun> mBuildGun;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPOutlineComponent> mOutlineComponent;

	// Using objects, and inventory

	UPROPERTY(EditDefaultsOnly)
	float mUseDistance = 450.f;
	UPROPERTY()
	TObjectPtr<AActor> mBestUsableActor;
	UPROPERTY(BlueprintReadOnly)
	FUseState mCachedUseState;
	/** Value of mCachedUseState in the previous frame. */
	UPROPERTY(BlueprintReadOnly)
	FUseState mPreviousCachedUseState;
	FText mCachedLookAtDescription;
	/** True if mOnBestUseableActorUpdated was last called with an actor, and not with null. */
	bool mHasBestUsableActor = false;

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPInventoryComponentTrash> mTrashSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mUploadInventory;
	/** Seconds since the upload of the current item to the central storage started; -1 while nothing is uploaded. */
	UPROPERTY(SaveGame, Replicated)
	float mUploadTimer = -1.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<EResourceForm> mAllowedResourceFormsInInventory = {EResourceForm::RF_SOLID};
	UPROPERTY()
	TObjectPtr<AQPItemPickup> mPickupToCollect;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPFoliagePickup> mFoliagePickupProxyClass;
	UPROPERTY(Replicated)
	TObjectPtr<AQPFoliagePickup> mFoliagePickupProxy;
	/** Incremented with each item that is picked up. The change makes other computers play the effects. */
	UPROPERTY(ReplicatedUsing = OnRep_PickupCounter)
	int8 mPickupCounter = 0;

	// Health, death and revival

	/** Seconds for which the player does not heal after being damaged. */
	UPROPERTY(EditDefaultsOnly)
	float mHealthGenerationWaitTime = 3.f;
	/** Health that the player regains per second, depending on the current health. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHealthGenerationRateOverHealthAmount;
	/** World time in seconds. */
	UPROPERTY()
	double mLastDamageTime = -1.;
	float mCurrentDamageIndicator = 0.f;
	float mDesiredDamageIndicator = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mDamageIndicatorSpeed = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxDamageIndicator = 2.f;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPostProcessComponent> mTakeDamagePostProcess;

	/** Suit that protects from radiation as long as there are filters for it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEquipmentDescriptor> mHazmatSuitClass;
	/** Ring buffer of the last locations with safe ground, for death crates. */
	UPROPERTY(SaveGame)
	FVector mLastSafeGroundPositions[3];
	UPROPERTY(SaveGame)
	int32 mLastSafeGroundPositionLoopHead = 0;
	float mSafeGroundTimer = 0.f;

	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mReviveDuration = 5.f;
	/** Player who is reviving this character. Only set on the computer of that player. */
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mReviver;
	/** Player whom this character is reviving, for the progress display. Only set on the computer of this character's player. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterPlayer> mPlayerToRevive;

	// Emotes

	UPROPERTY(Transient)
	TObjectPtr<UQPEmote> mCurrentEmote;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mEmoteSkelMeshComp;
	FTimerHandle mClearEmoteMeshTimerHandle;
	uint32 mEmoteSound = 0;

	// Hazards

	UPROPERTY(ReplicatedUsing = OnRep_RadiationIntensity)
	float mRadiationIntensity = 0.f;
	UPROPERTY(Replicated)
	float mRadiationDamageAngle = 0.f;
	UPROPERTY(Replicated)
	float mRadiationImmunity = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_InRadioActiveZone)
	bool mInRadioactiveZone = false;
	/** Post-process material that adds noise to the player's view. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UMaterialInstanceDynamic> mRadiationNoise;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDrownDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	float mDrownDamageInterval = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mFloorIsLavaAchievementTimerDuration = 60.f;
};
