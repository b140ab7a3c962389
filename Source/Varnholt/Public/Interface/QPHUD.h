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

/** What the crosshair says about what the player looks at or holds. */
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

/**
 * What the person at this machine sees of the game in front of the world.
 *
 * It makes the root of all screens (UQPGameUI) and the windows that open there, and says which crosshair there is. Content draws.
 */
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

	/** The root of all screens. Null until it is there, or when content has none. */
	UFUNCTION(BlueprintPure)
	UQPGameUI* GetGameUI() const { return mGameUI; }

	// Windows.

	/** Opens one for something in the world. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OpenInteractUI(TSubclassOf<UQPInteractWidget> widgetClass, UObject* interactObject);
	/** One that is not open yet. Classes that support it have a single one, which comes back. Null for a class that cannot be shown. */
	UFUNCTION(BlueprintCallable)
	UQPInteractWidget* RequestInteractWidget(TSubclassOf<UQPInteractWidget> widgetClass, UObject* interactObject);
	/** A small widget of those that come and go often; null without a game UI. */
	UFUNCTION(BlueprintCallable)
	UUserWidget* RequestWidget(TSubclassOf<UUserWidget> widgetClass);
	UFUNCTION(BlueprintCallable)
	void ReleaseWidget(UUserWidget* widgetToRelease);

	// What belongs to the body that the player steers.

	/** As soon as the player has that body; null for whichever it is. */
	UFUNCTION(BlueprintCallable)
	void AddPawnHUD(TSubclassOf<UUserWidget> widgetClass, APawn* pawn);
	UFUNCTION(BlueprintPure)
	UUserWidget* GetPawnHUD() const { return mPawnHUD; }
	UFUNCTION(BlueprintImplementableEvent)
	void AddEquipmentHUD(TSubclassOf<UUserWidget> widgetClass, EEquipmentSlot slot);
	UFUNCTION(BlueprintImplementableEvent)
	void RemoveEquipmentHUD(EEquipmentSlot slot);

	// While the player comes back to life. No key works meanwhile.

	UFUNCTION(BlueprintCallable)
	void ShowRespawnUI();
	UFUNCTION(BlueprintCallable)
	void CloseRespawnUI();

	/** Only for players who may cheat. */
	UFUNCTION(BlueprintCallable)
	void ToggleCheatBoard();
	bool IsCheatBoardOpen() const { return mCheatBoard.IsValid(); }
	void OnCheatBoardClosed() { mCheatBoard.Reset(); }

	// The crosshair.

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
	/** The player's body tells when something has changed. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateCrosshairState(AQPCharacterPlayer* player);
	virtual void UpdateCrosshairState_Implementation(AQPCharacterPlayer* player);
	UPROPERTY(BlueprintAssignable)
	FOnCrosshairUpdated mOnCrosshairUpdated;

	// Hiding things. Content hides them; the last word on the crosshair has the mode that changed last.

	/** Nothing stands between the player and the picture: photo mode and cheats ask for it. */
	UFUNCTION(BlueprintCallable)
	void SetSelvoMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetSelvoMode() const { return mSelvoMode; }
	UPROPERTY(BlueprintAssignable)
	FOnSelvoModeChanged mOnSelvoModeChanged;
	/** A part of it, while somebody lands in the world. */
	UFUNCTION(BlueprintCallable)
	void SetPartialSelvoMode(bool hideHUD);
	UFUNCTION(BlueprintPure)
	bool GetPartialSelvoMode() const { return mPartialSelvoMode; }
	UPROPERTY(BlueprintAssignable)
	FOnPartialSelvoModeChanged mOnPartialSelvoModeChanged;
	/** Name tags hide as well. */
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

	// The compass (QPHUDCompass.cpp). Whatever AQPActorRepresentationManager has gets a mark on it.

	const TArray<FCompassEntry>& GetCompassEntries() const { return mCompassEntries; }
	/** For the widget that shows them: it measures the texts. */
	TArray<FCompassEntry>& GetCompassEntries() { return mCompassEntries; }
	UFUNCTION(BlueprintCallable)
	void SetCompassEntryVisibility(UQPActorRepresentation* representation, bool visible);

	// The player hit somebody, and where.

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

	/** The window has another size. */
	UFUNCTION(BlueprintNativeEvent)
	void OnViewportResizedEvent();
	virtual void OnViewportResizedEvent_Implementation() {}

protected:
	/** For content that shows the compass. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TMap<ERepresentationType, TObjectPtr<UTexture2D>> mCompassTextureOverrides;

	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPGameUI> mGameUIClass;
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UUserWidget> mRespawnUIClass;

	// Null for the default one.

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
	void AddHUDOfFirstBody();
	void UpdateCrosshair();
	UTexture2D* GetCrosshairTexture() const;
	void OnViewportResized(FViewport* viewport, uint32 unused);

	void RegisterCardinalCompassDirections();
	/** Listens to the world's marks as soon as they are there; on a client they come later. */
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
	/** Whose filters the entries follow; null while no body tells. */
	TWeakObjectPtr<const APlayerState> mCompassPlayer;

	ECrosshairState mCrosshairState = ECrosshairState::ECS_Default;
	/** Of the custom crosshair. */
	FLinearColor mCrosshairColor = FLinearColor::White;
	bool mShowCrosshair = true;
	bool mForceHideCrosshair = false;
	bool mSelvoMode = false;
	bool mPartialSelvoMode = false;
	bool mHUDVisibility = true;
	bool mHiddenHUDMode = false;

	/** Keeps keys from the game while the player comes back. */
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
