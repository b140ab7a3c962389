#pragma once

#include "Blueprint/UserWidgetPool.h"
#include "Interface/QPBaseUI.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPGameUI.generated.h"

class AQPCharacterPlayer;
class AQPPlayerState;
class UNamedSlot;
class UQPAudioMessage;
class UQPControllerDragWidget;
class UQPFactoryClipboardSettings;
class UQPInteractWidget;
class UQPInventoryComponent;
class UQPMessage;
class UQPOnboardingStep;
class UQPPushNotificationWidget;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnControllerDragWidgetChanged, UQPControllerDragWidget*, widget);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnMouseButtonDown, const FGeometry&, MyGeometry, const FPointerEvent&, MouseEvent);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnMessageFinished, UQPMessage*, message);

/** A story message that waits to be played. */
USTRUCT()
struct VARNHOLT_API FQueuedMessage
{
	GENERATED_BODY()

	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> Message;
	/** Remaining seconds until the message may start. */
	UPROPERTY(Transient)
	float TriggerDelay = 0.f;
};

/**
 * Root widget of all screens in the game, created by the HUD of the local player. Also plays the story messages.
 *
 * The Blueprint opens windows with PushWidget and closes them with PopWidget. It reports each change with AddInteractWidget or
 * RemoveInteractWidget, which update the player's input.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPGameUI : public UQPBaseUI
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	FReply NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	void ReleaseSlateResources(bool releaseChildren) override;
	/** Sets the open popup, which blocks the player's input in the same way as a window. */
	void SetPopup(UQPPopupWidget* popup) override;

	// Windows, shown and removed by the widget's Blueprint

	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void PushWidget(UQPInteractWidget* Widget);
	/** Returns false if the widget was not open. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	bool PopWidget(UQPInteractWidget* WidgetToRemove);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void PopAllWidgets();
	virtual void PopAllWidgets_Implementation() {}
	/** Opens a window of this class for the object, or closes it if it is open. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnToggleInteractWidget(TSubclassOf<UQPInteractWidget> widgetToToogle, UObject* interactObject);

	// Stack of open windows, oldest first

	/** Called by the Blueprint when it has shown the window. Closes all others if this window does not support stacking. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void AddInteractWidget(UQPInteractWidget* widgetToAdd);
	virtual void AddInteractWidget_Implementation(UQPInteractWidget* widgetToAdd);
	UFUNCTION(BlueprintCallable)
	void RemoveInteractWidget(UQPInteractWidget* widgetToRemove);
	UFUNCTION(BlueprintPure)
	TArray<UQPInteractWidget*> GetInteractWidgetStack() const;
	/** Returns the window stack, and the open popup as its last element if there is one. */
	TArray<UQPInteractWidget*> GetOpenWidgets() const;
	UFUNCTION(BlueprintPure)
	bool HasActiveInteractWidget() const { return !mInteractWidgetStack.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	bool ContainsInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const;
	/** Returns the oldest open window of this class or a subclass, or null. */
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* GetInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const;
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* FindWidgetByClass(TSubclassOf<UQPInteractWidget> widgetClass) const;
	/** Appends the windows that are open for this object. */
	UFUNCTION(BlueprintCallable)
	void GetInteractWidgetsOfInteractObject(const UObject* InteractObject, TArray<UQPInteractWidget*>& OutInteractWidgets) const;

	// Pool of widgets that are shown and removed often

	UFUNCTION(BlueprintCallable)
	UUserWidget* RequestWidget(TSubclassOf<UUserWidget> widgetClass);
	UFUNCTION(BlueprintCallable)
	void ReleaseWidget(UUserWidget* widgetToRelease);

	// Pause menu

	/** Handles the pause key: closes the open window or popup, or opens the pause menu. */
	UFUNCTION(BlueprintCallable)
	void Native_HandlePauseGamePressed();
	UFUNCTION(BlueprintCallable)
	void ResumeGame();
	UFUNCTION(BlueprintCallable)
	void SetPauseMenuOpen(bool isOpen) { mIsPauseMenuOpen = isOpen; }
	UFUNCTION(BlueprintPure)
	bool IsPauseMenuOpen() const { return mIsPauseMenuOpen; }
	/** Returns true if the Blueprint has handled the key. Native_HandlePauseGamePressed then does nothing else. */
	UFUNCTION(BlueprintImplementableEvent)
	bool HandlePauseGamePressed();
	UFUNCTION(BlueprintImplementableEvent)
	void OnPauseGame();
	UFUNCTION(BlueprintImplementableEvent)
	void OnResumeGame();

	// Inventory beside a window. Used only by widget Blueprints.

	UFUNCTION(BlueprintCallable)
	void SetShowInventory(bool doShow) { mShowInventory = doShow; }
	UFUNCTION(BlueprintPure)
	bool GetShowInventory() const { return mShowInventory; }
	UFUNCTION(BlueprintCallable)
	void SetWindowWantsInventoryAddon(bool doWantAddon) { mWindowWantsInventoryAddon = doWantAddon; }
	UFUNCTION(BlueprintPure)
	bool GetWindowWantsInventoryAddon() const { return mWindowWantsInventoryAddon; }

	// Dragging with a gamepad

	/** Starts dragging the widget, and ends the previous drag. If widget is null, only ends the previous drag. */
	UFUNCTION(BlueprintCallable)
	void SetControllerDragWidget(UQPControllerDragWidget* widget);
	UFUNCTION(BlueprintPure)
	UQPControllerDragWidget* GetControllerDragWidget() const { return mControllerDragWidget; }
	UPROPERTY(BlueprintAssignable)
	FQPOnControllerDragWidgetChanged mControllerDragWidgetChanged;

	// Story messages (QPGameUIMessages.cpp)

	/** Adds the messages to the queue. Messages that ShouldSuppressMessage() rejects are not played, but count as played. */
	void AddPendingMessages(const TArray<UQPMessage*>& messages);
	/** Plays the message immediately and cancels the current one. Uses the default widget class if messageClass is null. */
	UFUNCTION(BlueprintCallable)
	void PlayAudioMessage(UQPMessage* message, TSubclassOf<UQPAudioMessage> messageClass);
	UFUNCTION(BlueprintPure)
	UQPAudioMessage* GetActiveAudioMessage() const { return mActiveAudioMessage; }
	/** World time at which each message ended, in seconds. */
	const TMap<TObjectPtr<UQPMessage>, double>& GetPlayedMessages() const { return mPlayedMessages; }
	/** Remaining seconds during which messages with mBlockedByCooldown are dropped. */
	float GetMessageCooldown() const { return mMessageCooldown; }
	void ClearMessageCooldown() { mMessageCooldown = 0.f; }
	UPROPERTY(BlueprintAssignable)
	FOnMessageFinished mOnMessageFinishedDelegate;

	/** Returns the player's character, also while the character drives a vehicle. */
	AQPCharacterPlayer* GetQPCharacter() const;
	UFUNCTION(BlueprintPure)
	bool ShouldShowTarnexSplashWidget() const { return true; }

	// Game events that the widget's Blueprint shows

	void Native_OnFactoryClipboardCopied(UObject* interactObject, UQPFactoryClipboardSettings* settings);
	void Native_OnFactoryClipboardPasted(UObject* interactObject, UQPFactoryClipboardSettings* settings);
	UFUNCTION()
	void Native_OnOnboardingStepUpdated(UQPOnboardingStep* currentOnboardingStep);

	UFUNCTION(BlueprintImplementableEvent)
	void AddPawnHUD(UUserWidget* newContent);
	UFUNCTION(BlueprintImplementableEvent)
	void RemovePawnHUD();
	UFUNCTION(BlueprintImplementableEvent)
	UQPPopupWidget* AddCheatWidget(FPopupData popupData);
	/** Slot that shows the story messages. */
	UFUNCTION(BlueprintImplementableEvent)
	UNamedSlot* GetAudioMessageSlot();
	UFUNCTION(BlueprintImplementableEvent)
	UNamedSlot* GetTutorialInfoSlot();
	UFUNCTION(BlueprintImplementableEvent)
	void HandleFocusLost();
	UFUNCTION(BlueprintImplementableEvent)
	void OnFactoryClipboardCopied(UObject* interactObject, UQPFactoryClipboardSettings* factoryClipboardSettings);
	UFUNCTION(BlueprintImplementableEvent)
	void OnFactoryClipboardPasted(UObject* interactObject, UQPFactoryClipboardSettings* factoryClipboardSettings);
	UFUNCTION(BlueprintImplementableEvent)
	void OnOnboardingStepUpdated(UQPOnboardingStep* newOnboardingStep);
	UFUNCTION(BlueprintImplementableEvent)
	void OnHoverPackConnectionStatusUpdated(bool HasConnection);
	UFUNCTION(BlueprintImplementableEvent)
	void OnRadiationIntensityUpdated(float radiationIntensity, float radiationImmunity);
	UFUNCTION(BlueprintImplementableEvent)
	void OnReceiveRadiationStart();
	UFUNCTION(BlueprintImplementableEvent)
	void OnReceiveRadiationStop();
	/** Returns true if the Blueprint has handled the key. */
	UFUNCTION(BlueprintImplementableEvent)
	bool OnShortcutPressed(int32 shortcutIndex);
	UFUNCTION(BlueprintImplementableEvent)
	void PushNotificationWidget(UQPPushNotificationWidget* Widget);
	UFUNCTION(BlueprintImplementableEvent)
	void PushInventoryNotification(UQPInventoryComponent* source, UQPInventoryComponent* destination, FItemAmount ItemAmount);
	UFUNCTION(BlueprintImplementableEvent)
	void ShowAttentionPing(AQPPlayerState* playerState, FVector worldLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void ShowDirectionalSubtitle(const FText& Subtitle, AActor* Instigator, float Duration, bool bUseDuration);
	UFUNCTION(BlueprintImplementableEvent)
	void StopSubtitle(AActor* Instigator);
	UFUNCTION(BlueprintImplementableEvent)
	void ShowQuickSearch();
	UFUNCTION(BlueprintImplementableEvent)
	void ShowTextNotification(const FText& Text);

	/** Called for every mouse button press, wherever the cursor is. */
	UPROPERTY(BlueprintAssignable)
	FOnMouseButtonDown mOnMouseButtonDown;

protected:
	virtual bool ShouldSuppressMessage(UQPMessage* message) const;

private:
	/** Binds to the tutorial manager. Tries again in each tick, because clients receive the manager later. */
	void SetupDelegates();
	void NotifyController(UQPInteractWidget* widget, bool wasAdded) const;

	/** Returns true if the message was queued. out_complaint may receive a message in which the interrupted speaker complains. */
	bool AddPendingMessage(UQPMessage& message, UQPMessage*& out_complaint);
	/** Returns the reason why the message cannot be queued now, as a text for the log, or null. */
	const TCHAR* FindBlock(const UQPMessage& message) const;
	/** Removes queued messages that have a lower priority than `message`. Also cancels the current message if its priority is lower. */
	void InterruptFor(const UQPMessage& message, UQPMessage*& out_complaint);
	void HandlePendingMessages(float deltaSeconds);
	void Play(UQPMessage* message, TSubclassOf<UQPAudioMessage> type, const TCHAR* caller);
	void Internal_PlayAudioMessage(UQPAudioMessage* audioMessage);
	UFUNCTION()
	void AudioMessageFinishedPlayback();
	/** Tells the server and listeners that the message has been played. Suppressed messages count as played, too. */
	void NoteMessageHeard(UQPMessage* message);

	/** Message in which a speaker complains about being interrupted by a more important message. Played before all queued messages. */
	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> mPendingInterruptMessage;
	/** Queued messages, the most important first. */
	UPROPERTY(Transient)
	TArray<FQueuedMessage> mMessageQueue;
	bool mShowInventory = false;
	bool mWindowWantsInventoryAddon = false;
	UPROPERTY()
	TArray<TObjectPtr<UQPInteractWidget>> mInteractWidgetStack;
	UPROPERTY()
	TObjectPtr<UQPAudioMessage> mActiveAudioMessage;
	UPROPERTY(Transient)
	TMap<TObjectPtr<UQPMessage>, double> mPlayedMessages;
	float mMessageCooldown = 0.f;
	bool mIsPauseMenuOpen = false;
	UPROPERTY(Transient)
	FUserWidgetPool mUserWidgetPool{*this};
	UPROPERTY()
	TObjectPtr<UQPControllerDragWidget> mControllerDragWidget;
};
