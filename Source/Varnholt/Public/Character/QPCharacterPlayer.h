#pragma once

#include "Character/QPActorPlayerPerceptionInfo.h"
#include "Character/QPCameraMode.h"
#include "Character/QPCharacterBase.h"
#include "Character/QPCinematicPlayerSettings.h"
#include "Character/QPPlayerMappingContext.h"
#include "Character/QPUseableInterface.h"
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
 * The body of a player, with what it carries and wears. When the player leaves, it stays in the world and waits.
 *
 * Once dead it lies there, until somebody revives it or the player takes a new one.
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
	/** Of those that a map has. */
	void PostLoad() override;
	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PossessedBy(AController* newController) override;
	void UnPossessed() override;
	void Tick(float deltaSeconds) override;
	void TornOff() override;
	/** Players die when they fall off the land. */
	void FellOutOfWorld(const UDamageType& damageType) override;
	/** Players stand on each other, and nobody else on them. */
	bool CanBeBaseForCharacter(APawn* pawn) const override { return pawn && pawn->IsA<AQPCharacterPlayer>(); }
	void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode = 0) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** None while it waits for its player: others may build there. */
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool ShouldSave_Implementation() const override;
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Of each body, on every machine, before it begins to play. */
	static TMulticastDelegate<void(AQPCharacterPlayer*)> OnPlayerCreated;

	UQPCharacterMovementComponent* GetQPMovementComponent() const;

	// Who plays it, on foot or in a seat (QPCharacterDriving.cpp). GetController and GetPlayerState know no seats.

	/** Of whoever plays that pawn: itself, or the one that sits in it. Null for others and none. */
	static AQPCharacterPlayer* FindBody(APawn* playedPawn);
	/** Null on the machines of others, and when nobody plays it. */
	AQPPlayerController* GetQPPlayerController() const;
	/** Also on the machines of others. */
	AQPPlayerState* GetControllingPlayerState() const;
	/** Whether the player sits at this machine. */
	bool IsLocallyControlled() const override;
	bool IsPossessed() const override;

	UFUNCTION(BlueprintPure)
	AQPDriveablePawn* GetDrivenVehicle() const { return mDrivenVehicle; }
	UFUNCTION(BlueprintPure)
	bool IsDrivingVehicle() const;
	/** For the seat: see AQPDriveablePawn::DriverEnter and DriverLeave. On every machine. */
	void StartDriving(AQPDriveablePawn* vehicle);
	void StopDriving(AQPDriveablePawn* vehicle);
	/** The player has used a vehicle, and has not been told yet whether there is room. Known on the player's own machine. */
	UPROPERTY(BlueprintReadOnly)
	bool mIsCurrentlyTryingToEnterVehicle = false;
	/** Answers that. */
	UFUNCTION(Client, Reliable)
	void Client_EnterVehicleRefused();

	/** What the player sees of its own body in first person, and nobody else. */
	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetMesh1P() const { return GetMesh(); }
	USkeletalMeshComponent* GetMesh3P() const override { return mMesh3P; }
	USkeletalMeshComponent* GetMainMesh() const override { return IsFirstPerson() ? GetMesh1P() : GetMesh3P(); }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponentTrash* GetTrashSlot() const { return mTrashSlot; }

	// The player's keys (QPCharacterInput.cpp).

	void SetupPlayerInputComponent(UInputComponent* inputComponent) override;
	void DestroyPlayerInputComponent() override;
	/** Binds the actions of these kinds that are not bound yet. */
	void BindActions(EActionsToBind mask);
	void UnbindActions();
	/** Keys of these kinds count or not. Those for cheats never do. */
	UFUNCTION(BlueprintCallable)
	void SetMappingContextEnabled(EPlayerMappingContextCategory categories, bool enabled);
	UFUNCTION(BlueprintCallable)
	void SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority);
	UFUNCTION(BlueprintPure)
	int32 GetMappingContextPriority() const { return 0; }
	/** A menu opened or closed. */
	UFUNCTION(BlueprintCallable)
	void SetMenuActive(bool isActive, UUserWidget* menuWidget);
	/** A menu has just closed: the key that did it must not open another one. */
	bool HasJustClosedMenu() const;
	void OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added);
	UFUNCTION(BlueprintPure)
	bool IsInteractWidgetOpen() const
	{
		return HasOpenWidget([](const UQPInteractWidget&) { return true; });
	}
	/** A window or popup of its player for which that is true. */
	bool HasOpenWidget(TFunctionRef<bool(const UQPInteractWidget&)> condition) const;
	void OnPhotoModeToggled(bool enabled);
	void AddControllerPitchInput(float value) override;
	/** From -1 to 1, for sticks. */
	UFUNCTION(BlueprintCallable)
	void TurnAtRate(float rate);
	UFUNCTION(BlueprintCallable)
	void LookUpAtRate(float rate);
	/** Where the player points in a round menu; zero for nowhere. */
	UFUNCTION(BlueprintPure)
	FVector2D GetRadialMenuDirection() const;
	/** The settings of the building that the player looks at. */
	void ClipboardCopy();
	void ClipboardPaste();
	/** The key that this player uses things with, as descriptions name it. */
	FText GetUseKeyName() const;

	UPROPERTY(BlueprintAssignable)
	FOnActiveMenuUpdated mOnActiveMenuUpdated;
	/** Of all players at this machine. */
	static TMulticastDelegate<void(AQPCharacterPlayer*, UInputComponent*)> OnPlayerInputInitialized;
	static TMulticastDelegate<void(AQPCharacterPlayer*)> OnPlayerInputDestroyed;

	// Movement (QPCharacterMoves.cpp).

	/** It hangs on a wire now, or lets go: the eyes are higher then, and the body that others see hangs from its hands. */
	void OnZiplineStarted();
	void OnZiplineEnded();
	/** Not in water. */
	bool CanCrouch() const override;
	void OnStartCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust) override;
	void OnEndCrouch(float halfHeightAdjust, float scaledHalfHeightAdjust) override;
	/** The capsule of a crouching player got lower for a slide, or higher after it. */
	void OnSlideHeightChanged(float halfHeightAdjust, float scaledHalfHeightAdjust);
	/** Not while the controller forbids it. */
	void Jump() override;
	/** Also while it crouches. */
	bool CanJumpInternal_Implementation() const override;
	void OnJumped_Implementation() override;
	void CheckJumpInput(float deltaTime) override;
	/** On every machine. */
	UFUNCTION(BlueprintPure)
	bool IsSliding() const;
	/** The slide is over, but there is no room yet to get up from it. */
	UFUNCTION(BlueprintPure)
	bool IsTryingToUnslide() const;
	/** Null while it climbs none. */
	UFUNCTION(BlueprintPure)
	UQPLadderComponent* GetCurrentLadderComponent() const;
	/** Server. */
	UFUNCTION(BlueprintCallable)
	void MakeSlidingNoise();
	/** On the player's own machine, with what it looks at: running into some buildings hurts the nose. */
	void UpdateBonk(const FRotator& viewRotation, const FVector& viewLocation);

	// For the player's own machine, and for those who watch.
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideStartLocal();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideStartSimulated();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideEndLocal();
	UFUNCTION(BlueprintImplementableEvent)
	void OnSlideEndSimulated();
	/** On every machine. A boost comes out of a slide. */
	UFUNCTION(BlueprintImplementableEvent)
	void PlayJumpEffects(bool isBoostJump);

	// Through tubes (QPCharacterTubes.cpp; how it moves there is told in QPCharacterMovementPipe.cpp).

	/** Of this trip, in centimetres. */
	UFUNCTION(BlueprintPure)
	float GetTotalHyperTubeTravelDistance() const;
	/** Server: all machines follow. See UQPCharacterMovementComponent::FollowIntoPipeHyper. */
	void TellTravelStart(
		UQPPipeConnectionComponentBase* connection, double lastMove, float velocity, float progress, float pendingTime);
	UFUNCTION(NetMulticast, Reliable)
	void Client_HyperTubeStart(UQPPipeConnectionComponentBase* connection, double lastMove, float serverTime, float velocity,
		float progress, float pendingTime);
	/** The player has come into another piece of the tube. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnNewTravelPipeSection();

	/** The junction that it comes to next, or none any more. */
	void OnPendingJunctionFound(const FQPPendingHyperJunctionInfo& info);
	UFUNCTION(BlueprintPure)
	FQPPendingHyperJunctionInfo GetPendingHyperJunctionInfo() const;
	/** The player chooses an exit of that junction. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_UpdateHyperJunctionOutputConnection(
		UQPPipeConnectionComponentBase* connectionEnteredThrough, UQPPipeConnectionComponentBase* connectionPicked);
	UFUNCTION(BlueprintPure)
	FQPPipeHyperConnectionHistoryEntry GetPendingHyperJunctionOutputConnection() const
	{
		return mPendingHyperJunctionOutputConnection;
	}
	/** What was last chosen for that way in; null when nothing was. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponentBase* GetHyperTubeJunctionOutputConnectionFromHistory(
		UQPPipeConnectionComponentBase* connectionEnteredThrough) const;

	UPROPERTY(BlueprintAssignable)
	FOnPendingJunctionStateChanged mOnPendingJunctionStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnPendingJunctionOutputChanged mOnPendingJunctionOutputChanged;

	// Through portals (QPCharacterPortals.cpp).

	/** Server: for a portal that the player walks into. Whoever cannot travel now stays where they are. */
	void StartPortal(AQPBuildablePortalBase* sourcePortal, AQPBuildablePortalBase* destPortal);
	UFUNCTION(BlueprintPure)
	const FQPPlayerPortalData& GetPortalData() const { return mPortalData; }
	UFUNCTION(BlueprintPure)
	bool IsInPortal() const { return mPortalData.Valid && IsAliveAndWell(); }
	/** On every machine, at both ends. */
	UPROPERTY(BlueprintAssignable)
	FOnPlayerPortalStateChanged mOnPlayerPortalStateChanged;

	// Free flight (QPCharacterFlying.cpp).

	/** Whether the rules let the player fly. */
	bool IsFlyingToggleable() const;
	/** After the rules have changed. */
	void UpdateFlyingIsToggleable();
	/** The player wants to fly, or to land. */
	UFUNCTION(BlueprintCallable)
	void Cheat_ToggleFly();
	void ClientCheatFly_Implementation() override;
	void ClientCheatWalk_Implementation() override;
	/** Only where the rules allow it, or cheats. */
	UFUNCTION(Server, Reliable)
	void Server_CheatFly();
	UFUNCTION(Server, Reliable)
	void Server_CheatWalk();
	/** Whoever flew when leaving the body flies again; answers whether that is so. */
	bool SetPlayerFlyingOnSpawn();
	/** Nobody falls while the world around them is not there. */
	void UpdateMovementModeOnRespawn(bool isRespawning);

	// Camera, for the player at this machine (QPCharacterCamera.cpp). To all others the body stays as it is.

	UFUNCTION(BlueprintPure)
	UCameraComponent* GetCameraComponent() const { return mCameraComponent; }
	UFUNCTION(BlueprintPure)
	USpringArmComponent* GetSpringArmComponent() const { return mSpringArmComponent; }
	UFUNCTION(BlueprintPure)
	ECameraMode GetCameraMode() const;
	/** While the camera is on its way to another mode, that mode. */
	UFUNCTION(BlueprintPure)
	ECameraMode GetTargetCameraMode() const;
	UFUNCTION(BlueprintPure)
	bool IsFirstPerson() const { return GetCameraMode() == ECameraMode::ECM_FirstPerson; }
	/** At once. */
	UFUNCTION(BlueprintCallable)
	void SetCameraMode(ECameraMode mode);
	/** With the camera going there. */
	UFUNCTION(BlueprintCallable)
	void TransitionToCameraMode(ECameraMode mode);
	/** The player's wish, which is remembered. Forced, also where players have no choice. */
	UFUNCTION(BlueprintCallable)
	void ToggleCameraMode(bool force);
	/** After something else has changed the mode. */
	UFUNCTION(BlueprintCallable)
	void UsePreferredCameraMode();
	/** On the server: the one player here looks through these eyes, if nobody else does. */
	UFUNCTION(BlueprintCallable)
	void SetAsCurrentViewTarget();
	FVector GetPawnViewLocation() const override;
	UFUNCTION(BlueprintPure)
	FVector GetCameraComponentWorldLocation() const;
	UFUNCTION(BlueprintPure)
	FVector GetCameraComponentForwardVector() const;
	/** How much higher the eyes are than those of whoever stands. */
	UFUNCTION(BlueprintPure)
	float GetArmBoneLocation() const;
	/** How the view sways with each step, by what is in the hands. Null for not at all. */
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

	// Parts in cut scenes (QPCharacterCinematic.cpp).

	/** There is no person behind the player. */
	UFUNCTION(BlueprintPure)
	bool IsCinematicControlled() const { return mCinematicDriver != nullptr; }
	UFUNCTION(BlueprintPure)
	UQPPlayerCinematicDriver* GetCinematicDriver() const { return mCinematicDriver; }
	UFUNCTION(BlueprintPure)
	FQPCinematicPlayerSettings GetCinematicPlayerSettings() const { return mCinematicPlayerSettings; }
	/** After the settings have changed. */
	UFUNCTION(BlueprintCallable)
	void SetupCinematicDriver();
	void DestroyCinematicDriver();
	FRotator GetViewRotation() const override;

	/** A new player comes down in a pod, which says so itself on every machine, and takes it back by null. */
	void Internal_SetIntroSequenceStartingPod(AActor* pod) { mIntroSequenceStartingPod = pod; }
	UFUNCTION(BlueprintPure)
	AActor* GetIntroSequencePod() const { return mIntroSequenceStartingPod; }
	UFUNCTION(BlueprintPure)
	bool IsPlayingIntroSequence() const { return IsValid(mIntroSequenceStartingPod.Get()); }

	// The camera with a lens, for whoever takes pictures (QPCharacterPhotoCamera.cpp).

	/** In place of the eyes, or back. */
	UFUNCTION(BlueprintCallable)
	void Photo_SetAdvancedPhotoMode(bool enabled);
	UFUNCTION(BlueprintCallable)
	void Photo_ToggleAdvancedPhotoMode();
	/** Null when none was used for a while. */
	UQPCineCameraComponent* GetCinematicCameraComponent() const;

	// For whoever develops the game (QPCharacterDebug.cpp).

	/** Counts the buildings in view that are near, and writes their names on them. For one frame. */
	UFUNCTION(Exec)
	void DebugBuildablesInFrustum() const;
	/** Writes on each drop pod what it holds, for one frame. From 2 on with a line to it, from 3 on also through what stands between. */
	UFUNCTION(Exec)
	void DebugVisualizeDropPods(int32 debugLevel) const;

	// Looks (QPCharacterLooks.cpp).

	/** Whether somebody plays it; false until that is known. */
	UFUNCTION(BlueprintPure)
	bool IsPlayerOnline() const { return mIsOnline.Get(false); }
	/** After whatever others know the player by has changed. */
	void UpdatePlayerStatus();
	void UpdatePlayerNameWidget();
	/** Content puts the tag where the head is. */
	UFUNCTION(BlueprintImplementableEvent)
	void UpdatePlayerNameTagLocation();
	UFUNCTION(BlueprintPure)
	FPlayerCustomizationData GetCachedPlayerCustomizationData() const { return mCachedPlayerCustomizationData; }
	/** Content gives the body its colours, helmet and trinket. */
	UFUNCTION(BlueprintImplementableEvent)
	void ApplyPlayerCustomizationData(const FPlayerCustomizationData& newData);
	/** With all that it wears and holds. */
	void SetActorHiddenInGame(bool hidden) override;
	UFUNCTION(BlueprintCallable)
	void SetPlayerVisibility(bool visible);
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	bool ShouldShowPlayer() const;
	virtual bool ShouldShowPlayer_Implementation() const;
	/** After the answer of the last one has changed. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdatePlayerVisibility();
	virtual void UpdatePlayerVisibility_Implementation();

	/** The player presses the key. There are times when the light can only be put out. */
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

	// Who is after the player (QPCharacterPerception.cpp). Known to the server and on the player's own machine.

	/** Server: creatures call these. */
	void RegisterPerceivingActor(AActor* actor);
	void UnregisterPerceivingActor(AActor* actor);
	UFUNCTION(BlueprintPure)
	TArray<FQPActorPlayerPerceptionInfo> GetActorPerceptionInfoArray() const { return mActorPerceptionInfo; }
	/** Null for those who do not mind the player. */
	const FQPActorPlayerPerceptionInfo* GetPerceptionInfoForActor(const AActor* actor) const;
	/** How many creatures fight the player. */
	UFUNCTION(BlueprintPure)
	int32 GetIncomingAttackers() const { return mIncomingAttackers; }

	UPROPERTY(BlueprintAssignable)
	FOnActorPerceptionInfoChanged mOnActorPerceptionInfoAdded;
	UPROPERTY(BlueprintAssignable)
	FOnActorPerceptionInfoChanged mOnActorPerceptionInfoRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnCreaturePerceptionStateChanged mOnCreaturePerceptionStateChanged;

	// Map and compass (QPCharacterMapMarker.cpp).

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

	// Equipment (QPCharacterEquipment.cpp).

	/** Null for a place that bodies do not have. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponentEquipment* GetEquipmentSlot(EEquipmentSlot slot) const;
	/** What the body uses from there. In the hands, that may be something that lies in no slot, like the build gun. */
	UFUNCTION(BlueprintPure)
	AQPEquipment* GetEquipmentInSlot(EEquipmentSlot slot) const;
	/** An empty one where nothing is active. */
	UFUNCTION(BlueprintPure)
	FInventoryItem GetActiveEquipmentItem(EEquipmentSlot slot) const;
	/** In the order in which it was put on. */
	const TArray<TObjectPtr<AQPEquipment>>& GetActiveEquipments() const { return mActiveEquipments; }
	/** Fatal when it cannot be made. */
	AQPEquipment* SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner);

	/** Server. Clients follow by themselves, so that what is for every machine may call these anywhere. */
	void EquipEquipment(AQPEquipment* equipment);
	void UnequipEquipment(AQPEquipment* equipment);
	void UnEquipAllEquipment();
	/** Server: what the slots hold, after somebody has put it away for a while. */
	void ReEquipExistingEquipment();
	/** What is not the character's own is ignored. */
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_EquipEquipment(AQPEquipment* equipment);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_UnequipEquipment(AQPEquipment* equipment);

	/** Takes the place of what is active in its slot, until it is cleared. */
	UFUNCTION(BlueprintCallable)
	void SetOverrideEquipment(AQPEquipment* equipment) { Server_SetOverrideEquipment(equipment); }
	UFUNCTION(BlueprintCallable)
	void ClearOverrideEquipment(AQPEquipment* equipment) { Server_ClearOverrideEquipment(equipment); }
	UFUNCTION(Server, Reliable)
	void Server_SetOverrideEquipment(AQPEquipment* equipment);
	UFUNCTION(Server, Reliable)
	void Server_ClearOverrideEquipment(AQPEquipment* equipment);

	/** Puts the tool in the hands away, or takes it out again. */
	UFUNCTION(BlueprintCallable)
	void ToggleEquipment();
	UFUNCTION(Server, Reliable)
	void Server_ToggleEquipment();
	/** However late the player's machine hears of it, the tool ends up where its player wants it. */
	UFUNCTION(Server, Reliable)
	void Server_SetEquipmentHolstered(bool isHolstered);
	UFUNCTION(BlueprintPure)
	bool HasHolsteredEquipment() const;
	UFUNCTION(BlueprintPure)
	int32 GetHolsteredEquipmentIndex() const { return mHolsteredEquipmentIndex; }
	/** Server: takes the next tool, or the one before. */
	void DoCycleEquipment(int32 direction);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_CycleHandEquipmentPressed(int32 direction);

	/** The build gun (QPCharacterBuildGun.cpp). These are for the player's own machine. */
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
	/** Over to its list of buildings, whatever it does now. */
	UFUNCTION(BlueprintCallable)
	void EquipBuildGunAndGoToMenuState();
	UFUNCTION(BlueprintCallable)
	void ToggleBuildGunPaint();
	/** Whether there was something to put away. */
	bool UnequipBuildGun();
	/** Keys of the hotbar: each takes the gun out for its purpose, or puts it away if that is what it does already. */
	UFUNCTION(BlueprintCallable)
	void HotKeyRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintCallable)
	void HotKeyPaint(TSubclassOf<UQPCustomizationRecipe> recipe);
	UFUNCTION(BlueprintCallable)
	void HotKeyDismantle();
	UFUNCTION(BlueprintCallable)
	void HotKeyBlueprint(const FString& blueprintName);

	/** Outlines that this player sees. */
	UQPOutlineComponent* GetOutline() const { return mOutlineComponent; }

	// Players have these without an item for them.
	UFUNCTION(BlueprintPure)
	AQPBuildGun* GetBuildGun() const { return mBuildGun; }
	UFUNCTION(BlueprintPure)
	AQPResourceScanner* GetResourceScanner() const { return mResourceScanner; }
	/** The one in the hands, else one that is at hand, else the player's own. */
	UFUNCTION(BlueprintPure)
	AQPResourceMiner* GetActiveResourceMiner() const;
	/** Server: tells whoever sends the character to other machines to send these along. */
	void RegisterPersistentEquipmentReplicationDependencies();

	/** Server: what new players get. */
	UFUNCTION(BlueprintNativeEvent)
	void SpawnInitialGear();
	virtual void SpawnInitialGear_Implementation() { AddDefaultInventoryItems(); }
	UFUNCTION(BlueprintCallable)
	void AddDefaultInventoryItems();

	void UpdateEquipmentVisibility();
	UFUNCTION(BlueprintNativeEvent, BlueprintPure)
	bool ShouldShowEquipment(const AQPEquipment* equipment) const;
	virtual bool ShouldShowEquipment_Implementation(const AQPEquipment* equipment) const;

	/** Once in a frame for each slot. */
	UPROPERTY(BlueprintAssignable)
	FOnActiveEquipmentChangedInSlot mOnActiveEquipmentChangedInSlot;
	/** Of all players, on the server. Each that was equipped is unequipped once, unless its body goes with it. */
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> OnEquipmentEquipped;
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> OnEquipmentUnequipped;
	static TMulticastDelegate<void(AQPCharacterPlayer*, IQPReplicationDependencyActorInterface*)> OnPersistentEquipmentActivated;
	static TMulticastDelegate<void(AQPCharacterPlayer*, AQPFoliagePickup*)> OnFoliagePickupSpawned;

	// Looking at things and using them (QPCharacterUse.cpp).

	/** What the use key would use now; null for nothing. Known to the server and on the player's own machine. */
	UFUNCTION(BlueprintPure)
	AActor* GetBestUsableActor() const { return mBestUsableActor; }
	/** How things stand with it. */
	UFUNCTION(BlueprintPure)
	const FUseState& GetCachedUseState() const { return mCachedUseState; }
	/** Not while it lies there, or travels through a tube. */
	UFUNCTION(BlueprintPure)
	bool CanInteractWithEnvironment() const;
	/** The player wants to see nothing but the picture. Known on the player's own machine. */
	UFUNCTION(BlueprintPure)
	bool IsInSelvoMode() const;
	/** Whether the player could use anything now. */
	UFUNCTION(BlueprintPure)
	bool CanPickBestUsableActor() const;
	/** How far the player reaches. */
	UFUNCTION(BlueprintPure)
	float GetUseDistance() const;
	/** What the use key would be for if the player's eyes were there; null for nothing, or for what only a chainsaw is for. */
	AActor* FindUsableFrom(const FVector& eyes, const FVector& direction, double reach, FHitResult& out_hit) const;
	/** The player presses the use key, or lets go. A client tells the server first, by the calls below, and then does it too. */
	void OnUse();
	void OnUseStop();
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_OnUse();
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_OnUseReleased();
	/** For displays that come late. */
	UFUNCTION(BlueprintCallable)
	void TriggerBestUsableActorDelegate();
	/** By what the player looks at and holds. */
	UFUNCTION(BlueprintPure)
	ECrosshairState GetActiveCrosshairState() const;
	/** Something has changed that the crosshair tells of. */
	void UpdateHUDCrosshair();
	/** Puts what belongs to the body on its player's screen, which calls it too when it comes later than the body. */
	void SetupHUD();

	/** On the player's own machine also when the description of the same actor changes. */
	UPROPERTY(BlueprintAssignable)
	FOnBestUseableActorUpdated mOnBestUseableActorUpdated;
	/** Each may forbid the player to use things. */
	TArray<TDelegate<bool()>> mCanPickBestUsableActorDelegate;

	// What the player carries, and sends to everybody (QPCharacterInventory.cpp).

	/** What lies here goes to the central storage, one item after the other. */
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetUploadInventory() const { return mUploadInventory; }
	UFUNCTION(BlueprintPure)
	bool IsUploadInventoryEmpty() const;
	UFUNCTION(BlueprintPure)
	bool IsUploadingToCentralStorage() const;
	/** Up to 1; below 0 while nothing is uploaded. */
	UFUNCTION(BlueprintPure)
	float GetCentralStorageUploadProgress() const;
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayerInventorySlots() const;
	UFUNCTION(BlueprintPure)
	int32 GetTotalPlayerArmEquipmentSlots() const;
	/** Where dropped items appear. */
	UFUNCTION(BlueprintPure)
	FVector GetInventoryDropLocation() const;

	// Picking up (QPCharacterPickups.cpp).

	/** Server: whether a client may say that its player uses that. Allows for the way that either has gone since. */
	bool CanReach(const AActor* actor) const;
	bool CanReach(const FVector& location) const;
	/** Takes what there is room for. On a client this asks the server. */
	void PickUpItem(AQPItemPickup* itemPickup);
	/** From where somebody put it down. It stays there when there is no room for it. On a client this asks the server. */
	UFUNCTION(BlueprintCallable)
	void PickUpBoomBox(AQPBoomBoxPlayer* boomBox);
	/** Stands in for the plant that the player looks at. Known to the server and on the player's own machine; null for none. */
	UFUNCTION(BlueprintPure)
	AQPFoliagePickup* GetFoliagePickup() const { return mFoliagePickupProxy; }
	/** Whether that is a plant that gives something. */
	UFUNCTION(BlueprintPure)
	bool CanBePickedUp(const FHitResult& hitResult) const;
	/** The player has taken something, wherever it lay: others see it. */
	void OnPickUpItem();
	/** The one that the player is about to collect, while the key is held. */
	void SetPickupToCollect(AQPItemPickup* itemPickup);
	AQPItemPickup* GetPickupToCollect() const { return mPickupToCollect; }
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetPickupProgress() const;
	UFUNCTION(BlueprintImplementableEvent, BlueprintCosmetic)
	void PlayPickupEffects();

	UPROPERTY(BlueprintAssignable)
	FPickupToCollectStateUpdated mOnPickupToCollectStateUpdated;

	// Health (QPCharacterHealth.cpp).

	UFUNCTION(BlueprintPure)
	float GetHealthPercentage() const;
	/** On the player's own machine, when something struck. */
	UFUNCTION(BlueprintCallable)
	void ApplyDamagePostProcess();
	UPROPERTY(BlueprintAssignable)
	FOnDeathGameUI mOnDeathGameUIDelegate;

	// What the body leaves behind (QPCharacterDeathCrate.cpp).

	/**
	 * Server: empties inventory and equipment. What the player does not keep lies in a crate then, on the last safe ground.
	 *
	 * @return    what the player gets back
	 */
	FInventoryToRespawnWith SpawnDeathCrate(EPlayerKeepInventoryMode keepMode, UQPInventoryComponent* inventory);
	/** Server: the dead player has left. Nobody can revive the body any more, and it goes when nobody looks. */
	void LeaveBehind();
	/** Before the crate is made. Listeners may move things between what is kept and what is dropped. */
	TMulticastDelegate<void(EPlayerKeepInventoryMode, FInventoryToRespawnWith&, TArray<FInventoryStack>&)> mOnDeathCrateSpawned;
	/** Takes the place down if a crate could stand there. */
	void CheckAndAddPositionToSafeList(const FVector& location);
	const FVector& GetLastSafeGroundPosition() const { return mLastSafeGroundPositions[mLastSafeGroundPositionLoopHead]; }

	// Revival: another player holds the use key (QPCharacterRevive.cpp).

	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetReviveProgress() const;
	/** Server. */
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

	// Gestures (QPCharacterEmotes.cpp).

	/** On the player's own machine; everybody sees it. */
	UFUNCTION(BlueprintCallable)
	void PlayEmote(TSubclassOf<UQPEmote> emote);
	/** The wheel to choose one from, while it is open. */
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* GetEmoteMenu() const { return mEmoteMenuWidget; }
	/** Lamps around the player go on or off, that many seconds later. */
	UFUNCTION(Server, Reliable, BlueprintCallable)
	void Server_ToggleLightsInRadius(float radius, float delay);
	/** In place of the sound of the gesture before. */
	void PlayEmoteSFX(UAkAudioEvent* event);
	/** What the player holds for a gesture: content puts it there, and has it taken away after so many seconds. */
	UFUNCTION(BlueprintPure)
	USkeletalMeshComponent* GetEmoteSkelMeshComp() const { return mEmoteSkelMeshComp; }
	UFUNCTION(BlueprintCallable)
	void ClearEmoteSkelMeshComp(float delay);

	// Hazards (QPCharacterHazards.cpp).

	bool CanReceiveRadiation_Implementation() const override;
	void ReceiveRadiation_Implementation(
		float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType) override;
	UFUNCTION(BlueprintPure)
	float GetRadiationIntensity() const { return mRadiationIntensity; }
	/** Degrees, seen from the way that the character looks. */
	UFUNCTION(BlueprintPure)
	float GetRadiationDamageAngle() const { return mRadiationDamageAngle; }
	/** From 0 to 1. Whoever has some hardly notices radiation, but is hurt all the same. */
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

	/** For each frame in which the player has no air. */
	UFUNCTION(BlueprintCallable)
	void TickDrownDamage(float deltaSeconds);
	/** The body at this place. */
	bool IsPlayerInOrAboveWater(const FVector& location) const;

	/** Whoever is in the air that long has earned an achievement, in seconds. */
	float GetFloorIsLavaAchievementTimerDuration() const { return mFloorIsLavaAchievementTimerDuration; }

	bool ShouldTakeDamage(
		float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) const override;

protected:
	UFUNCTION(BlueprintNativeEvent)
	void OnDisabledInputGateChanged(FDisabledInputGate newGate);
	virtual void OnDisabledInputGateChanged_Implementation(FDisabledInputGate newGate);
	/** Content opens what the player asks for. */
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
	/** The gun's menu ends; or begins, while something is about to be built. */
	void Input_CloseBuildGunMenu(const FInputActionValue& actionValue);
	/** Takes out the gun to build once more what the player looks at. */
	void Input_SampleBuilding(const FInputActionValue& actionValue);
	/** The wheel of gestures is open while the key is held. */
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
	/** The player's own machine has loaded the world around the exit. */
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
	// What the subjects have to themselves, in headers beside their sources (PlayerCamera.h).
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

	/** The body itself, or where it sits. */
	const APawn& GetPlayedPawn() const;
	void ReturnToSeatOfSave();
	UFUNCTION()
	void OnRep_DrivenVehicle(AQPDriveablePawn* previous);

	void LeaveDeadBodyOfSave();
	// Of older saves.
	void MigrateNumSavedSlots();
	void CheckItemPickedUp();

	/** Also after the capsule has got lower or higher. */
	void KeepMesh3POnGround();
	void TickSliding();

	UFUNCTION()
	void OnRep_PendingHyperJunctionOutputConnection();

	void RemoveHUD();
	UFUNCTION()
	void OnUserSettingsUpdated(FString option);

	/** Also of whoever has left. */
	FString GetShownName() const;
	FLinearColor GetShownColor() const;
	void UpdatePlayerCustomizationData();
	/** Server: what new players look like. */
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
	/** Whether there is one, and nothing forbids it. */
	bool MayTakeBuildGun(bool isForDismantling) const;
	/** Unless the player holds it already. */
	void TakeBuildGun(EBuildGunState state);
	void OpenBuildGunMenu(EMenuStateSection section);

	void UpdateBestUsableActor();
	AActor* FindUsableActor(const FVector& from, const FVector& direction, FHitResult& out_hit) const;
	void SetBestUsableActor(AActor* actor);
	/** The player has left the body. */
	void ClearBestUsableActor();

	void SetUpInventories();
	bool FilterInventoryClasses(TSubclassOf<UObject> itemClass, int32 index) const;
	void UpdateShoppingList();
	/** As soon as the central storage is there. */
	void ConnectToCentralStorage();
	void AttemptToConnectCentralStorageDelegate();
	void TickUploadTimer(float deltaSeconds);

	void TickHealthGeneration(float deltaSeconds);
	void UpdateDamageIndicator(float deltaSeconds);

	void TickSafeGround(float deltaSeconds);

	void PlayEmoteHere(TSubclassOf<UQPEmote> emote, int32 seed);

	// The body.

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mMesh3P;
	/** In the way of the player's own eyes. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mHelmetMesh;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPrimitiveComponent> mHat;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mAnimInstanceClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UAnimInstance> mAnimInstanceClass1P;

	/** Saved: whoever sat there when the game was saved does so again. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_DrivenVehicle)
	TObjectPtr<AQPDriveablePawn> mDrivenVehicle;

	// The player's keys.

	UPROPERTY(EditDefaultsOnly)
	TArray<FPlayerMappingContext> mMappingContexts;
	UPROPERTY()
	TObjectPtr<UQPInteractWidget> mEmoteMenuWidget;
	/** Degrees a second, for a stick at its end. */
	UPROPERTY(EditDefaultsOnly)
	float mBaseTurnRate = 45.f;
	UPROPERTY(EditDefaultsOnly)
	float mBaseLookUpRate = 45.f;
	/** Who presses jump twice within these seconds wants to fly, or to land. */
	UPROPERTY(EditDefaultsOnly)
	float mFlyToggleTime = 0.2f;

	// Movement.

	/** In first person, in the place of the character's others. */
	UPROPERTY(EditDefaultsOnly)
	FFootstepEffect m1PDefaultFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<FFootstepEffectSurface> m1PFootstepEffect;
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UAkAudioEvent>> m1PFootstepEvent;
	/** What creatures hear of a slide, and how often, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mSlideNoise;
	UPROPERTY(EditDefaultsOnly)
	float mSlideNoiseFrequency = 0.2f;
	UPROPERTY(ReplicatedUsing = OnRep_IsSliding)
	bool mReplicatedIsSliding = false;
	/** Content has heard of the slide, and not yet of its end. */
	bool mIsSlideShown = false;
	/** Seconds of the world. */
	double mNextSlideNoiseTime = 0;
	/** Those very classes of buildings. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<AQPBuildable>> mBonkClasses;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mBonkSound;
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMinTimeBetweenBonk = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mMinBonkVelocity = 10.f;
	/** Seconds of the world. */
	double mNextBonkTime = 0;
	/** As the body was left. */
	UPROPERTY(SaveGame, Replicated)
	bool mIsCheatFlyingSaved = false;

	// Tubes.

	UPROPERTY(ReplicatedUsing = OnRep_PendingHyperJunctionOutputConnection)
	FQPPipeHyperConnectionHistoryEntry mPendingHyperJunctionOutputConnection;
	/** Where it was in a tube when it was saved, or when its player came back. */
	UPROPERTY(SaveGame)
	FPlayerPipeHyperData mSavedTrip;

	// Portals.

	/** Changes travel with Multicast_UpdatePortalState. */
	UPROPERTY(SaveGame, Replicated)
	FQPPlayerPortalData mPortalData;

	// Camera.

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USpringArmComponent> mSpringArmComponent;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UCameraComponent> mCameraComponent;
	UPROPERTY(EditDefaultsOnly)
	bool mAllowCameraToggling = false;
	/** Of the camera behind the head: how much of its way it goes in a second. */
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
	/** Beyond the shoulder. */
	UPROPERTY(EditDefaultsOnly)
	FVector mCameraOffset3P = FVector(0, 40, 0);
	/** Nearer than these, the body would be in the way. */
	UPROPERTY(EditDefaultsOnly)
	float mStartCameraDistance3PTransition = 20.f;
	UPROPERTY(EditDefaultsOnly)
	float mCutoffCameraDistance1PTransition = 20.f;

	/** How often in a second the eyes could go from one height to another: now, to crouch and stand, and to crouch after a slide. */
	UPROPERTY(EditDefaultsOnly)
	float mCameraOffsetBlendSpeed = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mCrouchSpeed = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mSlideToCrouchSpeed = 1.f;
	UPROPERTY()
	TObjectPtr<UCameraAnimationSequence> mDefaultWalkHeadBobCameraAnim;
	UPROPERTY()
	TObjectPtr<UCameraAnimationSequence> mDefaultSprintHeadBobCameraAnim;

	// Cut scenes.

	/** For those that content places in a scene. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mCinematicControlled = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FQPCinematicPlayerSettings mCinematicPlayerSettings;
	UPROPERTY(Transient)
	TObjectPtr<UQPPlayerCinematicDriver> mCinematicDriver;
	UPROPERTY(Transient)
	TObjectPtr<AActor> mIntroSequenceStartingPod;

	// Looks.

	/** In front of the world, while the player has the body. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UUserWidget> mPlayerHUDClass;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UWidgetComponent> mPlayerNameWidgetComponent;
	FTimerHandle mNameTagTimerHandle;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CachedPlayerName)
	FString mCachedPlayerName;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CachedPlayerCustomizationData)
	FPlayerCustomizationData mCachedPlayerCustomizationData;
	/** For bodies that nobody has ever played. */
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

	// Who is after the player, map and compass.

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

	// Equipment.

	/** Hands, back, legs, head and body. */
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

	/** What is in use now. */
	UPROPERTY(ReplicatedUsing = OnRep_ActiveEquipments)
	TArray<TObjectPtr<AQPEquipment>> mActiveEquipments;
	/** The active tools as this machine has shown them last. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mClientActiveEquipments;
	TArray<EEquipmentSlot> mSlotsWithNewEquipment;
	/** What the hands hold again when the tool is taken out; -1 for nothing. */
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

	// Using, carrying and picking up.

	UPROPERTY(EditDefaultsOnly)
	float mUseDistance = 450.f;
	UPROPERTY()
	TObjectPtr<AActor> mBestUsableActor;
	UPROPERTY(BlueprintReadOnly)
	FUseState mCachedUseState;
	/** Of the frame before. */
	UPROPERTY(BlueprintReadOnly)
	FUseState mPreviousCachedUseState;
	FText mCachedLookAtDescription;
	/** What listeners heard last. */
	bool mHasBestUsableActor = false;

	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mInventory;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPInventoryComponentTrash> mTrashSlot;
	UPROPERTY(VisibleAnywhere, SaveGame)
	TObjectPtr<UQPInventoryComponent> mUploadInventory;
	/** Seconds towards the next item; -1 while nothing is uploaded. */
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
	/** Changes with each, so that others see it. */
	UPROPERTY(ReplicatedUsing = OnRep_PickupCounter)
	int8 mPickupCounter = 0;

	// Health, death and revival.

	/** Seconds after the last wound in which nothing heals. */
	UPROPERTY(EditDefaultsOnly)
	float mHealthGenerationWaitTime = 3.f;
	/** Health that comes back in a second, by the health that is left. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHealthGenerationRateOverHealthAmount;
	/** Seconds of the world. */
	UPROPERTY()
	float mLastDamageTime = -1.f;
	float mCurrentDamageIndicator = 0.f;
	float mDesiredDamageIndicator = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mDamageIndicatorSpeed = 5.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxDamageIndicator = 2.f;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UPostProcessComponent> mTakeDamagePostProcess;

	/** It keeps radiation away, as long as there are filters for it. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPEquipmentDescriptor> mHazmatSuitClass;
	/** The last ones, in a ring. */
	UPROPERTY(SaveGame)
	FVector mLastSafeGroundPositions[3];
	UPROPERTY(SaveGame)
	int32 mLastSafeGroundPositionLoopHead = 0;
	float mSafeGroundTimer = 0.f;

	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mReviveDuration = 5.f;
	/** On the machine of whoever revives: who does it to this one. */
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mReviver;
	/** There too: whom this one revives, for the display to ask how far it is. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPCharacterPlayer> mPlayerToRevive;

	// Gestures.

	UPROPERTY(Transient)
	TObjectPtr<UQPEmote> mCurrentEmote;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mEmoteSkelMeshComp;
	FTimerHandle mClearEmoteMeshTimerHandle;
	uint32 mEmoteSound = 0;

	// Hazards.

	UPROPERTY(ReplicatedUsing = OnRep_RadiationIntensity)
	float mRadiationIntensity = 0.f;
	UPROPERTY(Replicated)
	float mRadiationDamageAngle = 0.f;
	UPROPERTY(Replicated)
	float mRadiationImmunity = 0.f;
	UPROPERTY(ReplicatedUsing = OnRep_InRadioActiveZone)
	bool mInRadioactiveZone = false;
	/** Over the player's view. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UMaterialInstanceDynamic> mRadiationNoise;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDrownDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	float mDrownDamageInterval = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mFloorIsLavaAchievementTimerDuration = 60.f;
};
