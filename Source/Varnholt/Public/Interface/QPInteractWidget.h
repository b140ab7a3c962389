#pragma once

#include "Engine/TimerHandle.h"
#include "GameFramework/InputMode.h"
#include "Interface/QPUserWidget.h"
#include "Types/SlateEnums.h"
#include "QPInteractWidget.generated.h"

class UQPFactoryClipboardSettings;

/**
 * Base class of windows that players open at an object in the world or from the HUD.
 *
 * Its settings decide whether the window takes mouse and keyboard from the player, and which actions still reach the game. When the
 * window leaves the screen, for whatever reason, the player gets the input back. AQPHUD::OpenInteractUI opens a window, and UQPGameUI
 * holds the open ones.
 */
UCLASS(Abstract, Config = Game)
class VARNHOLT_API UQPInteractWidget : public UQPUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	/** Prepares the window for mInteractObject. Called each time the window is opened, as soon as NativeCanCallInit returns true. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void Init();
	virtual void Init_Implementation() {}
	/** Init is delayed until this returns true. */
	virtual bool NativeCanCallInit() const { return true; }

	// Input

	/** Has to be called by the Blueprint that shows the window. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void SetInputMode();
	virtual void SetInputMode_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateIgnoreLookInput();
	virtual void UpdateIgnoreLookInput_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdateIgnoreMoveInput();
	virtual void UpdateIgnoreMoveInput_Implementation();
	/** Blocks the player's input again. Called after the player controller was reset, because the reset has removed all such blocks. */
	void IgnoreInputAgain();
	/** Returns true if the window keeps this input action from the game. */
	bool Consumes(FName action) const { return mConsumedActions.Contains(action); }
	/** Called when the player presses the pause key, but only for the window that was opened first. By default, closes all windows. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnEscapePressed();
	virtual void OnEscapePressed_Implementation();

	// Focus

	/** Finds the widget that gets the focus when the window opens. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void SetupDefaultFocus();
	virtual void SetupDefaultFocus_Implementation();
	UFUNCTION(BlueprintCallable)
	void SetDefaultFocusWidget(UWidget* widget);
	UFUNCTION(BlueprintPure)
	UWidget* GetDefaultFocusWidget() const { return mDefaultFocusWidget; }
	/** Gives the focus to the first widget in this window that can take the focus. */
	UFUNCTION(BlueprintCallable)
	void OnPushedToGameUI();
	UFUNCTION()
	void ClearRestoreFocusGate() { mRestoreFocusGate = false; }

	// Copying and pasting the settings of the building to which the window belongs

	UFUNCTION(BlueprintCallable)
	void CopyFactoryClipboard();
	UFUNCTION(BlueprintCallable)
	void PasteFactoryClipboard();

	// Input and events from outside the window. Functions with a return value return true if the window has handled the input.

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

	// Alignment of the window on the screen. Only Blueprints use these values.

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

	/** If true, the player cannot walk while the window is open. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mUseKeyboard = false;
	/** If true, the player cannot look around while the window is open. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mUseMouse = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EMouseLockMode mMouseLockMode = EMouseLockMode::DoNotLock;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mHideCursorDuringCapture = true;
	/** Names of the input actions that still reach the game while the window is open. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FName> mInputToPassThrough;
	/** True if the actions Shortcut1 to Shortcut10 also reach the game. */
	UPROPERTY(EditAnywhere)
	bool mListenForShortcutPressed = false;
	/** Used only by widget Blueprints. */
	UPROPERTY(EditAnywhere)
	bool mRestoreFocusWhenLost = true;

	// Actions that the player cannot use while the window is open

	UPROPERTY(EditAnywhere)
	bool mDisablePlayerActions = true;
	UPROPERTY(EditAnywhere)
	bool mDisableBuildGunActions = true;
	UPROPERTY(EditAnywhere)
	bool mDisablePlayerEquipmentManagement = true;
	/** True to release held mouse buttons when the window opens or closes. */
	UPROPERTY(EditAnywhere)
	bool mFlushMouseKeysOnOpen = false;

	/** Object that the window was opened for. */
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UObject> mInteractObject;

protected:
	/** True to remove the window's input bindings when it leaves the screen. */
	UPROPERTY(EditAnywhere)
	bool mClearBindingsOnDestruct = true;
	/** Used only by widget Blueprints. */
	UPROPERTY(EditAnywhere)
	bool mCaptureInput = false;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EHorizontalAlignment> mDesiredHorizontalAlignment = HAlign_Fill;
	UPROPERTY(EditAnywhere)
	TEnumAsByte<EVerticalAlignment> mDesiredVerticalAlignment = VAlign_Fill;
	UPROPERTY(EditAnywhere)
	FSlateChildSize mDesiredAlignmentSize;
	/** The first widget of this class gets the focus. Null stands for UQPTitleButton. */
	UPROPERTY(EditAnywhere, Config)
	TSubclassOf<UUserWidget> mDefaultFocusWidgetClass;
	UPROPERTY(EditAnywhere)
	bool mUseGamepadCursor = false;
	/** Interval of OnCustomTick in seconds. 0 disables it. */
	UPROPERTY(EditAnywhere)
	float mCustomTickRate = 0.f;
	UPROPERTY(EditAnywhere)
	bool mCallCustomTickOnConstruct = true;
	/** True if other windows can stay open when this window opens. Otherwise they are closed first. */
	UPROPERTY(EditAnywhere)
	bool mSupportsStacking = false;
	/** True if the HUD keeps the closed window, and shows the same instance when the window is opened again. */
	UPROPERTY(EditAnywhere)
	bool mSupportsCaching = false;

private:
	void NativeTestAndQueueInit();
	void Native_Init();
	void PassThroughKeybindings();
	UFUNCTION()
	void OnConsume();
	/**
	 * Returns the first widget of class `type` that can get the focus, or null. Logs rejected widgets on lines that begin with
	 * `whenRejected`.
	 */
	UWidget* FindFocusAmong(TSubclassOf<UUserWidget> type, const TCHAR* whenRejected) const;

	UPROPERTY()
	TObjectPtr<UWidget> mDefaultFocusWidget;
	FTimerHandle mCustomTickTimer;
	/** Actions that the window has bound already, so that none is bound twice. */
	TSet<FName> mBoundActions;
	/** Those of them that do not reach the game. */
	TSet<FName> mConsumedActions;
	bool mRestoreFocusGate = false;
	// Changes to the player's input that NativeDestruct has to undo
	bool mIgnoresLookInput = false;
	bool mIgnoresMoveInput = false;
	bool mHasGamepadCursor = false;
};
