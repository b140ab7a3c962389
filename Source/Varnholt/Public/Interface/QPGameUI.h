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

/** A message of the story that waits to be heard. */
USTRUCT()
struct VARNHOLT_API FQueuedMessage
{
	GENERATED_BODY()

	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> Message;
	/** Seconds that are left before it may begin. */
	UPROPERTY(Transient)
	float TriggerDelay = 0.f;
};

/**
 * The root of all screens in the game, made by the HUD of the player at this machine.
 *
 * To open a window, call PushWidget, to close it PopWidget: content shows or removes it, and tells AddInteractWidget and
 * RemoveInteractWidget, from where the player's input follows. AQPHUD::OpenInteractUI does it for a class and a thing of the world.
 *
 * It also plays the messages of the story, one after the other (QPGameUIMessages.cpp).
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
	/** It forbids keys as windows do. */
	void SetPopup(UQPPopupWidget* popup) override;

	// Windows. Content shows and removes them.

	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void PushWidget(UQPInteractWidget* Widget);
	/** False when it was not open. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	bool PopWidget(UQPInteractWidget* WidgetToRemove);
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void PopAllWidgets();
	virtual void PopAllWidgets_Implementation() {}
	/** Opens a window of that class for the object, or closes it. */
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void OnToggleInteractWidget(TSubclassOf<UQPInteractWidget> widgetToToogle, UObject* interactObject);

	// Which of them are open, oldest first.

	/** It is on the screen now. One that does not stack closes all others first. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void AddInteractWidget(UQPInteractWidget* widgetToAdd);
	virtual void AddInteractWidget_Implementation(UQPInteractWidget* widgetToAdd);
	UFUNCTION(BlueprintCallable)
	void RemoveInteractWidget(UQPInteractWidget* widgetToRemove);
	UFUNCTION(BlueprintPure)
	TArray<UQPInteractWidget*> GetInteractWidgetStack() const;
	/** With the popup that stands above them, if there is one. */
	TArray<UQPInteractWidget*> GetOpenWidgets() const;
	UFUNCTION(BlueprintPure)
	bool HasActiveInteractWidget() const { return !mInteractWidgetStack.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	bool ContainsInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const;
	/** The oldest of that class or below it. */
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* GetInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const;
	UFUNCTION(BlueprintPure)
	UQPInteractWidget* FindWidgetByClass(TSubclassOf<UQPInteractWidget> widgetClass) const;
	/** Adds those that are open for the object. */
	UFUNCTION(BlueprintCallable)
	void GetInteractWidgetsOfInteractObject(const UObject* InteractObject, TArray<UQPInteractWidget*>& OutInteractWidgets) const;

	// Widgets that come and go often are kept and used again.

	UFUNCTION(BlueprintCallable)
	UUserWidget* RequestWidget(TSubclassOf<UUserWidget> widgetClass);
	UFUNCTION(BlueprintCallable)
	void ReleaseWidget(UUserWidget* widgetToRelease);

	// The pause menu.

	/** The pause key: it closes what is open, or opens the menu. */
	UFUNCTION(BlueprintCallable)
	void Native_HandlePauseGamePressed();
	UFUNCTION(BlueprintCallable)
	void ResumeGame();
	UFUNCTION(BlueprintCallable)
	void SetPauseMenuOpen(bool isOpen) { mIsPauseMenuOpen = isOpen; }
	UFUNCTION(BlueprintPure)
	bool IsPauseMenuOpen() const { return mIsPauseMenuOpen; }
	/** True when content has used the key for something else. */
	UFUNCTION(BlueprintImplementableEvent)
	bool HandlePauseGamePressed();
	UFUNCTION(BlueprintImplementableEvent)
	void OnPauseGame();
	UFUNCTION(BlueprintImplementableEvent)
	void OnResumeGame();

	// The inventory beside a window. For content.

	UFUNCTION(BlueprintCallable)
	void SetShowInventory(bool doShow) { mShowInventory = doShow; }
	UFUNCTION(BlueprintPure)
	bool GetShowInventory() const { return mShowInventory; }
	UFUNCTION(BlueprintCallable)
	void SetWindowWantsInventoryAddon(bool doWantAddon) { mWindowWantsInventoryAddon = doWantAddon; }
	UFUNCTION(BlueprintPure)
	bool GetWindowWantsInventoryAddon() const { return mWindowWantsInventoryAddon; }

	// What a player drags with a gamepad.

	/** Ends the drag of the one before; null for none. */
	UFUNCTION(BlueprintCallable)
	void SetControllerDragWidget(UQPControllerDragWidget* widget);
	UFUNCTION(BlueprintPure)
	UQPControllerDragWidget* GetControllerDragWidget() const { return mControllerDragWidget; }
	UPROPERTY(BlueprintAssignable)
	FQPOnControllerDragWidgetChanged mControllerDragWidgetChanged;

	// Messages of the story (QPGameUIMessages.cpp).

	/** Each is heard in its turn, or at once counted as heard where players want none. */
	void AddPendingMessages(const TArray<UQPMessage*>& messages);
	/** At once, instead of what plays now. Null for the usual widget. */
	UFUNCTION(BlueprintCallable)
	void PlayAudioMessage(UQPMessage* message, TSubclassOf<UQPAudioMessage> messageClass);
	UFUNCTION(BlueprintPure)
	UQPAudioMessage* GetActiveAudioMessage() const { return mActiveAudioMessage; }
	/** The world's time when each of them ended, in seconds. */
	const TMap<TObjectPtr<UQPMessage>, double>& GetPlayedMessages() const { return mPlayedMessages; }
	/** Seconds before those that can wait are heard again. */
	float GetMessageCooldown() const { return mMessageCooldown; }
	void ClearMessageCooldown() { mMessageCooldown = 0.f; }
	UPROPERTY(BlueprintAssignable)
	FOnMessageFinished mOnMessageFinishedDelegate;

	/** The player's body, also while it drives. */
	AQPCharacterPlayer* GetQPCharacter() const;
	UFUNCTION(BlueprintPure)
	bool ShouldShowTarnexSplashWidget() const { return true; }

	// What happens in the game, for content to show.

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
	/** Where messages of the story are shown. */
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
	/** True when content has used the key for something else. */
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

	/** Wherever it was pressed. */
	UPROPERTY(BlueprintAssignable)
	FOnMouseButtonDown mOnMouseButtonDown;

protected:
	/** Players do not want to hear it, or cannot now. */
	virtual bool ShouldSuppressMessage(UQPMessage* message) const;

private:
	/** Waits for the world's services, which come later on a client. */
	void SetupDelegates();
	void NotifyController(UQPInteractWidget* widget, bool wasAdded) const;

	/** Whether it waits now. If it cuts off somebody who minds, out_complaint is what they say. */
	bool AddPendingMessage(UQPMessage& message, UQPMessage*& out_complaint);
	/** Why it is not to be heard now, in words for the log; null if it may be. */
	const TCHAR* FindBlock(const UQPMessage& message) const;
	/** Ends whatever is less important: the message that plays, and those that wait. */
	void InterruptFor(const UQPMessage& message, UQPMessage*& out_complaint);
	void HandlePendingMessages(float deltaSeconds);
	void Play(UQPMessage* message, TSubclassOf<UQPAudioMessage> type, const TCHAR* caller);
	void Internal_PlayAudioMessage(UQPAudioMessage* audioMessage);
	UFUNCTION()
	void AudioMessageFinishedPlayback();
	/** Also one that players did not want to hear. */
	void NoteMessageHeard(UQPMessage* message);

	/** Heard next, before all others. */
	UPROPERTY(Transient)
	TObjectPtr<UQPMessage> mPendingInterruptMessage;
	/** Most important first. */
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
