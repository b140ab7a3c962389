#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPPopupData.h"
#include "Misc/Optional.h"
#include "QPBaseUI.generated.h"

class UQPPopupWidget;
class UQPPopupWidgetContent;

/**
 * Base class of the root widget, in menus and in the game.
 *
 * Shows popups one at a time, oldest first. UQPBlueprintFunctionLibrary::AddPopup and similar functions find this widget through the HUD.
 * The widget's Blueprint creates the popup widgets, and closes them with SetPopup(null).
 */
UCLASS(Abstract)
class VARNHOLT_API UQPBaseUI : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

	UFUNCTION(BlueprintCallable)
	void AddPopup(FText Title, FText Body, const FPopupConfirmClicked& ConfirmClickDelegate, EPopupId PopupID,
		TSubclassOf<UUserWidget> popupClass);
	void AddPopupToQueue(const FPopupData& popupData) { mPopupDataQueue.Add(popupData); }
	/** Removes the oldest popup from the queue and shows it. */
	void ShowPopup();
	/** Drops the oldest popup in the queue without showing it, and calls its PopupClosedDelegate with false (not confirmed). */
	UFUNCTION(BlueprintCallable)
	void PopPopupQueue();

	// Removing popups without calling their delegates

	/** Removes popups from the queue only. A popup that is open stays open. */
	UFUNCTION(BlueprintCallable)
	void ClearPopupQueueOfClass(TSubclassOf<UUserWidget> popupClass);
	/** Removes popups whose PopupContent is of this class from the queue, and closes the open popup if it has such content. */
	UFUNCTION(BlueprintCallable)
	void ClearPopupQueueAndPopupOfContentClass(TSubclassOf<UQPPopupWidgetContent> contentClass);

	/** Popup that is open now, or null. */
	UFUNCTION(BlueprintPure)
	UQPPopupWidget* GetPopup() const { return mActivePopup; }
	UFUNCTION(BlueprintCallable)
	virtual void SetPopup(UQPPopupWidget* popup) { mActivePopup = popup; }
	UFUNCTION(BlueprintImplementableEvent)
	UQPPopupWidget* CreatePopupWidget(FPopupData popupData);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void ClosePopup();

protected:
	/** Shows the next popup if none is open. */
	void ShowPendingPopup();

private:
	UPROPERTY()
	TObjectPtr<UQPPopupWidget> mActivePopup;
	UPROPERTY()
	TArray<FPopupData> mPopupDataQueue;
	/** Popup for which CreatePopupWidget is creating the widget. Otherwise unset. */
	TOptional<FPopupData> mPendingPopupData;
};
