#pragma once

#include "Interface/QPCompassEntry.h"
#include "Interface/QPHUDBase.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPHUD.generated.h"

class APlayerState;
class AQPActorRepresentationManager;
class AQPCharacterBase;
class AQPCharacterPlayer;
class FViewport;
class SQPCheatBoardWidget;
class UInputComponent;
class UQPGameUI;
class UQPInteractWidget;
class UTexture2D;
class UUserWidget;
enum class EEquipmentSlot : uint8;
enum class ERepresentationType : uint8;

/** Crosshair, depending on what the player looks at or holds. */
UENUM(BlueprintType)
enum class ECrosshairState : uint8
{
	ECS_Default,
	ECS_GeneralUse,
	ECS_PickUp,
	ECS_Vehicle,
	ECS_Weapon,
	ECS_Workbench,
	ECS_Dismantle,
	ECS_Build,
	ECS_Custom,
	ECS_Hidden
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSelvoModeChanged, bool, hideHUD);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPartialSelvoModeChanged, bool, hideHUD);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnHiddenHUDModeChanged, bool, hideHUD);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnHUDVisibilityChanged, bool, hudVisibility);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnPlayerHitFeedback, AQPCharacterBase*, hitCharacter, AActor*, damageCauser);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(FOnCrosshairUpdated, bool, visible, UTexture2D*, texture, FLinearColor, color);

/** HUD of the local player. Creates the root widget of all screens (UQPGameUI) and its windows, and selects the crosshair. */
UCLASS()
class VARNHOLT_API AQPHUD : public AQPHUDBase
{
	GENERATED_BODY()
public:
	void PostInitializeComponents() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void ShowDebugInfo(float& yl, float& yPos) override;

	/** Root widget of all screens. Null before BeginPlay, or if no widget class is set for it. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const { return mGameUI; }

	// Windows

	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OpenInteractUI(TSubclassOf<UQPInteractWidget> widgetClass, UObject* interactObject);
	/** Returns a window without opening it. Classes that support caching reuse one instance. Null if it cannot be created. */
	UFUNCTION(BlueprintCallable)
	UQPInteractWidget* RequestInteractWidget(TSubclassOf<UQPInteractWidget> widgetClass, UObject* interactObject);
	/** Returns a widget from the pool of the game UI. Null if there is no game UI. */
	UFUNCTION(BlueprintCallable)
	UUserWidget* RequestWidget(TSubclassOf<UUserWidget> widgetClass);
	UFUNCTION(BlueprintCallable)
	void ReleaseWidget(UUserWidget* widgetToRelease);

	// HUD of the pawn that the player controls

	/** Shows the widget as soon as the player controls this pawn, or immediately if pawn is null. */
	UFUNCTION(BlueprintCallable)
	void AddPawnHUD(TSubclassOf<UUserWidget> widgetClass, APawn* pawn);
	UFUNCTION(BlueprintPure)
	UUserWidget* GetPawnHUD() const { return mPawnHUD; }
	UFUNCTION(BlueprintImplementableEvent)
	void AddEquipmentHUD(TSubclassOf<UUserWidget> widgetClass, EEquipmentSlot slot);
	UFUNCTION(BlueprintImplementableEvent)
	void RemoveEquipmentHUD(EEquipmentSlot slot);

	// Respawn screen. It blocks all keys.

	UFUNCTION(BlueprintCallable)
	void ShowRespawnUI();
	UFUNCTION(BlueprintCallable)
	void CloseRespawnUI();

	/** Does nothing for players who are not allowed to cheat. */
	UFUNCTION(BlueprintCallable)
	void ToggleCheatBoard();
	bool IsCheatBoardOpen() const { return mCheatBoard.IsValid(); }
	void OnCheatBoardClosed() { mCheatBoard.Reset(); }

	// Crosshair

	UFUNCTION(BlueprintPure)
	ECrosshairState GetCrosshairState() const { return mCrosshairState; }
	UFUNCTION(BlueprintCallable)
	void SetCrosshairState(ECrosshairState crosshairState);
	UFUNCTION(BlueprintPure)
	bool GetShowCrosshair() const { return mShowCrosshair && !mForceHideCrosshair; }
	UFUNCTION(BlueprintCallable)
	void SetShowCrossHair(bool showCrosshair);
	UFUNCTION(BlueprintCallable)
	void SetForceHideCrossHair(bool forceHide);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void SetCrustomCrosshairTexture(UTexture2D* newTexture);
	virtual void SetCrustomCrosshairTexture_Implementation(UTexture2D* newTexture);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateCrosshairColorState(const FLinearColor& newColor);
	virtual void UpdateCrosshairColorState_Implementation(const FLinearColor& newColor);
	/** Called by the player's character when its crosshair has changed. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateCrosshairState(AQPCharacterPlayer* player);
	virtual void UpdateCrosshairState_Implementation(AQPCharacterPlayer* player);
	UPROPERTY(BlueprintAssignable)
	FOnCrosshairUpdated mOnCrosshairUpdated;

	// These functions hide or show the crosshair. Blueprints are notified, and do the same with other widgets.

	/** Hides the whole HUD. Used by photo mode and cheats. */
	UFUNCTION(BlueprintCallable)
	void SetSelvoMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetSelvoMode() const { return mSelvoMode; }
	UPROPERTY(BlueprintAssignable)
	FOnSelvoModeChanged mOnSelvoModeChanged;
	/** Hides a part of the HUD while the player arrives in the starting pod. */
	UFUNCTION(BlueprintCallable)
	void SetPartialSelvoMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetPartialSelvoMode() const { return mPartialSelvoMode; }
	UPROPERTY(BlueprintAssignable)
	FOnPartialSelvoModeChanged mOnPartialSelvoModeChanged;
	/** Hides the HUD and the name tags of players. */
	void SetHiddenHUDMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetHiddenHUDMode() const { return mHiddenHUDMode; }
	UPROPERTY(BlueprintAssignable)
	FOnHiddenHUDModeChanged mOnHiddenHUDModeChanged;
	UFUNCTION(BlueprintCallable)
	void SetHUDVisibility(bool hudVisibility);
	UFUNCTION(BlueprintPure)
	bool GetHUDVisibility() const { return mHUDVisibility; }
	UPROPERTY(BlueprintAssignable)
	FOnHUDVisibilityChanged mOnHUDVisibilityChanged;

	// Compass (QPHUDCompass.cpp). It shows markers for the actors that are registered with AQPActorRepresentationManager.

	const TArray<FCompassEntry>& GetCompassEntries() const { return mCompassEntries; }
	/** Used by the compass widget, which stores the measured text sizes in the entries. */
	TArray<FCompassEntry>& GetCompassEntries() { return mCompassEntries; }
	UFUNCTION(BlueprintCallable)
	void SetCompassEntryVisibility(UQPActorRepresentation* representation, bool visible);

	// Feedback when the player hits a character, depending on the body part

	UFUNCTION(BlueprintImplementableEvent)
	void NotifyHitFeedbackNormal(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyHitFeedbackWeakSpot(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyNotifyHitFeedbackArmor(AQPCharacterBase* hitCharacter, AActor* damageCauser);
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackNormal;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackWeakSpot;
	UPROPERTY(BlueprintAssignable)
	FOnPlayerHitFeedback mOnHitFeedbackArmor;

	UFUNCTION(BlueprintNativeEvent)
	void OnViewportResizedEvent();
	virtual void OnViewportResizedEvent_Implementation() {}

protected:
	/** Used only by the Blueprint that draws the compass. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TMap<ERepresentationType, TObjectPtr<UTexture2D>> mCompassTextureOverrides;

	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPGameUI> mGameUIClass;
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UUserWidget> mRespawnUIClass;

	// Crosshair textures. mDefaultCrosshair replaces those that are null.

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mDefaultCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mPickupCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mVehicleCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mWeaponCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mWorkbenchCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mBuildCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mDismantleCrosshair;
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UTexture2D> mCustomCrosshair;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mGeneralCrosshair;

private:
	void AddHUDOfFirstPawn();
	void UpdateCrosshair();
	UTexture2D* GetCrosshairTexture() const;
	void OnViewportResized(FViewport* viewport, uint32 unused);

	void RegisterCardinalCompassDirections();
	/** Binds to the representation manager as soon as it exists. A client receives the manager some time after it has joined. */
	void OnSetupBinds();
	UFUNCTION()
	void OnActorRepresentationAdded(UQPActorRepresentation* representation);
	UFUNCTION()
	void OnActorRepresentationUpdated(UQPActorRepresentation* representation);
	UFUNCTION()
	void OnActorRepresentationRemoved(UQPActorRepresentation* representation);
	UFUNCTION()
	void OnActorRepresentationFiltered(ERepresentationType type, bool visible);
	void UpdateCompassData(float deltaSeconds);
	FCompassEntry* FindCompassEntry(const UQPActorRepresentation* representation);

	TSharedPtr<SQPCheatBoardWidget> mCheatBoard;

	UPROPERTY()
	TArray<FCompassEntry> mCompassEntries;
	TWeakObjectPtr<AQPActorRepresentationManager> mCompassSource;
	/** Player whose map filters decide which entries are hidden. Null while the player has no pawn. */
	TWeakObjectPtr<const APlayerState> mCompassPlayer;

	ECrosshairState mCrosshairState = ECrosshairState::ECS_Default;
	FLinearColor mCrosshairColor = FLinearColor::White;
	bool mShowCrosshair = true;
	bool mForceHideCrosshair = false;
	bool mSelvoMode = false;
	bool mPartialSelvoMode = false;
	bool mHUDVisibility = true;
	bool mHiddenHUDMode = false;

	/** Blocks the keys of the game while the player respawns. */
	UPROPERTY()
	TObjectPtr<UInputComponent> mRespawnInputComponent;
	UPROPERTY(Transient)
	TObjectPtr<UUserWidget> mRespawnUI;
	UPROPERTY(Transient)
	TObjectPtr<UQPGameUI> mGameUI;
	UPROPERTY()
	TObjectPtr<UUserWidget> mPawnHUD;
	UPROPERTY(Transient)
	TMap<TSubclassOf<UUserWidget>, TObjectPtr<UUserWidget>> mCachedWidgets;
	FDelegateHandle mViewportResizedHandle;
};
