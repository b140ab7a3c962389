#pragma once

#include "Engine/TimerHandle.h"
#include "GameFramework/InputMode.h"
#include "Interface/QPUserWidget.h"
#include "Types/SlateEnums.h"
#include "QPInteractWidget.generated.h"

class UQPFactoryClipboardSettings;

/**
 * A window that players open at something in the world, or from the HUD.
 *
 * It says what its player can do meanwhile: who hears mouse and keys, and which actions still reach the game. What it took from the
 * player it gives back when it leaves the screen, however that comes. AQPHUD::OpenInteractUI opens one, UQPGameUI holds those that are
 * open.
 */
UCLASS(Abstract, Config = Game)
class VARNHOLT_API UQPInteractWidget : public UQPUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	/** Content makes itself ready. Once each time the window was shown, some frames later. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void Init();
	virtual void Init_Implementation() {}
	/** Init waits until this is true. */
	virtual bool NativeCanCallInit() const { return true; }

	// Input.

	/** Takes mouse and keys, as the settings below have it. For whoever shows the window. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void SetInputMode();
	virtual void SetInputMode_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateIgnoreLookInput();
	virtual void UpdateIgnoreLookInput_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateIgnoreMoveInput();
	virtual void UpdateIgnoreMoveInput_Implementation();
	/** After its player has begun anew, which gives back whatever was taken. */
	void IgnoreInputAgain();
	/** The pause key, when this is the oldest window. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnEscapePressed();
	virtual void OnEscapePressed_Implementation();

	// Focus.

	/** Looks for the widget that shall have it first. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void SetupDefaultFocus();
	virtual void SetupDefaultFocus_Implementation();
	UFUNCTION(BlueprintCallable)
	void SetDefaultFocusWidget(UWidget* widget);
	UFUNCTION(BlueprintPure)
	UWidget* GetDefaultFocusWidget() const { return mDefaultFocusWidget; }
	/** Gives the focus to whatever in the window takes it. */
	UFUNCTION(BlueprintCallable)
	void OnPushedToGameUI();
	UFUNCTION()
	void ClearRestoreFocusGate() { mRestoreFocusGate = false; }

	// Settings of the building that the window is for.

	UFUNCTION(BlueprintCallable)
	void CopyFactoryClipboard();
	UFUNCTION(BlueprintCallable)
	void PasteFactoryClipboard();

	// What the player does elsewhere. Those with an answer say whether the window has taken it.

	UFUNCTION(BlueprintImplementableEvent)
	void OnCustomTick(float UpdateTime);
	UFUNCTION(BlueprintImplementableEvent)
	bool OnShortcutPressed(int32 index);
	UFUNCTION(BlueprintImplementableEvent)
	bool OnAttentionPingPressed();
	UFUNCTION(BlueprintImplementableEvent)
	void ClearRadialMenuSelection();
	UFUNCTION(BlueprintImplementableEvent)
	void RefreshRadialMenuItems();
	UFUNCTION(BlueprintImplementableEvent)
	void OnFactoryClipboardCopied(UObject* interactObject, UQPFactoryClipboardSettings* factoryClipboardSettings);
	UFUNCTION(BlueprintImplementableEvent)
	void OnFactoryClipboardPasted(UObject* interactObject, UQPFactoryClipboardSettings* factoryClipboardSettings);

	UFUNCTION(BlueprintPure)
	float GetCustomTickRate() const { return mCustomTickRate; }
	UFUNCTION(BlueprintPure)
	bool GetSupportsStacking() const { return mSupportsStacking; }
	UFUNCTION(BlueprintPure)
	bool GetSupportsCaching() const { return mSupportsCaching; }
	UFUNCTION(BlueprintPure)
	bool GetUseGamepadCursor() const { return mUseGamepadCursor; }

	// Where it wants to lie, for the content that shows it.

	UFUNCTION(BlueprintPure)
	TEnumAsByte<EHorizontalAlignment> GetDesiredHorizontalAlignment() const { return mDesiredHorizontalAlignment; }
	UFUNCTION(BlueprintCallable)
	void SetDesiredHorizontalAlignment(TEnumAsByte<EHorizontalAlignment> alignment) { mDesiredHorizontalAlignment = alignment; }
	UFUNCTION(BlueprintPure)
	TEnumAsByte<EVerticalAlignment> GetDesiredVerticalAlignment() const { return mDesiredVerticalAlignment; }
	UFUNCTION(BlueprintCallable)
	void SetDesiredVerticalAlignment(TEnumAsByte<EVerticalAlignment> alignment) { mDesiredVerticalAlignment = alignment; }
	UFUNCTION(BlueprintPure)
	FSlateChildSize GetDesiredAlignmentSize() const { return mDesiredAlignmentSize; }
	UFUNCTION(BlueprintCallable)
	void SetDesiredAlignmentSize(FSlateChildSize size) { mDesiredAlignmentSize = size; }

	/** Its player does not walk while it is open. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mUseKeyboard = false;
	/** Its player does not look around while it is open. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mUseMouse = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EMouseLockMode mMouseLockMode = EMouseLockMode::DoNotLock;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mHideCursorDuringCapture = true;
	/** Names of actions that still reach the game. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FName> mInputToPassThrough;
	/** So do the shortcuts. */
	UPROPERTY(EditAnywhere)
	bool mListenForShortcutPressed = false;
	/** For content. */
	UPROPERTY(EditAnywhere)
	bool mRestoreFocusWhenLost = true;

	// What its player cannot do while it is open.

	UPROPERTY(EditAnywhere)
	bool mDisablePlayerActions = true;
	UPROPERTY(EditAnywhere)
	bool mDisableBuildGunActions = true;
	UPROPERTY(EditAnywhere)
	bool mDisablePlayerEquipmentManagement = true;
	/** A button that is held when it opens or closes is let go. */
	UPROPERTY(EditAnywhere)
	bool mFlushMouseKeysOnOpen = false;

	/** What it was opened for. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UObject> mInteractObject;

protected:
	/** Nothing that the player does calls it any more once it has left the screen. */
	UPROPERTY(EditAnywhere)
	bool mClearBindingsOnDestruct = true;
	/** For content. */
	UPROPERTY(EditAnywhere)
	bool mCaptureInput = false;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EHorizontalAlignment> mDesiredHorizontalAlignment = HAlign_Fill;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EVerticalAlignment> mDesiredVerticalAlignment = VAlign_Fill;
	UPROPERTY(EditAnywhere)
	FSlateChildSize mDesiredAlignmentSize;
	/** The first one of it gets the focus; a title button without a class. */
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UUserWidget> mDefaultFocusWidgetClass;
	UPROPERTY(EditAnywhere)
	bool mUseGamepadCursor = false;
	/** Seconds between two OnCustomTick; 0 for none. */
	UPROPERTY(EditAnywhere)
	float mCustomTickRate = 0.f;
	UPROPERTY(EditAnywhere)
	bool mCallCustomTickOnConstruct = true;
	/** The window opens beside others. Off: the others close. */
	UPROPERTY(EditAnywhere)
	bool mSupportsStacking = false;
	/** The HUD keeps one and shows it again. */
	UPROPERTY(EditAnywhere)
	bool mSupportsCaching = false;

private:
	void NativeTestAndQueueInit();
	void Native_Init();
	void PassThroughKeybindings();
	UFUNCTION()
	void OnConsume();
	/** The widget that shall get the focus among those of a class; null for none. */
	UWidget* FindFocusAmong(TSubclassOf<UUserWidget> type, const TCHAR* whenRejected) const;

	UPROPERTY()
	TObjectPtr<UWidget> mDefaultFocusWidget;
	FTimerHandle mCustomTickTimer;
	/** Actions that the window hears already. */
	TSet<FName> mHeardActions;
	bool mRestoreFocusGate = false;
	// What it has taken from its player, and given.
	bool mIgnoresLookInput = false;
	bool mIgnoresMoveInput = false;
	bool mHasGamepadCursor = false;
};
