#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPPopupData.h"
#include "Misc/Optional.h"
#include "QPBaseUI.generated.h"

class UQPPopupWidget;
class UQPPopupWidgetContent;

/**
 * The root of everything that a player sees in front of the world, in menus and in the game.
 *
 * It shows popups one after the other, oldest first. UQPBlueprintFunctionLibrary::AddPopup and its kin reach it through the HUD. Content
 * makes the popups, and closes them with SetPopup(null).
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
	/** The oldest that waits. */
	void ShowPopup();
	/** Drops the oldest that waits; it counts as closed without a yes. */
	UFUNCTION(BlueprintCallable)
	void PopPopupQueue();

	// These take popups back, and nobody is told.

	/** Only from those that wait. */
	UFUNCTION(BlueprintCallable)
	void ClearPopupQueueOfClass(TSubclassOf<UUserWidget> popupClass);
	/** Also the one that is open. */
	UFUNCTION(BlueprintCallable)
	void ClearPopupQueueAndPopupOfContentClass(TSubclassOf<UQPPopupWidgetContent> contentClass);

	/** The one that is open. */
	UFUNCTION(BlueprintPure)
	UQPPopupWidget* GetPopup() const { return mActivePopup; }
	UFUNCTION(BlueprintCallable)
	virtual void SetPopup(UQPPopupWidget* popup) { mActivePopup = popup; }
	UFUNCTION(BlueprintImplementableEvent)
	UQPPopupWidget* CreatePopupWidget(FPopupData popupData);
	UFUNCTION(BlueprintImplementableEvent, BlueprintCallable)
	void ClosePopup();

protected:
	/** Shows the next popup when there is room for it. */
	void ShowPendingPopup();

private:
	UPROPERTY()
	TObjectPtr<UQPPopupWidget> mActivePopup;
	UPROPERTY()
	TArray<FPopupData> mPopupDataQueue;
	/** Content is just making its widget. */
	TOptional<FPopupData> mPendingPopupData;
};
