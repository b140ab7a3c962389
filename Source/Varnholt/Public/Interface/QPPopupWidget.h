#pragma once

#include "Interface/QPInteractWidget.h"
#include "Interface/QPPopupData.h"
#include "UObject/Interface.h"
#include "QPPopupWidget.generated.h"

class UQPPopupWidgetContent;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPPopupInstigatorInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by objects that request popups. Only widget Blueprints call these functions. */
class VARNHOLT_API IQPPopupInstigatorInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyPopupClosed(TSubclassOf<UUserWidget> popupClass, int32 exitCode);
	UFUNCTION(BlueprintImplementableEvent)
	void WidgetFactory(TSubclassOf<UUserWidget> popupClass, TArray<UUserWidget*>& out_widgets);
};

/** A message or question in front of everything else. UQPBaseUI shows popups one at a time. */
UCLASS(Abstract)
class VARNHOLT_API UQPPopupWidget : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	// Called by the popup's buttons. Return the focus to the previous widget. The Blueprint has to close the popup.

	UFUNCTION(BlueprintCallable)
	void CallPopupClosedClicked(bool confirm);
	UFUNCTION(BlueprintCallable)
	void CallPopupConfirmClicked();

	/** Stores the delegates, the content and WidgetToFocusOnClose of `data` in this widget. */
	void TakeData(const FPopupData& data);
	UQPPopupWidgetContent* GetContent() const { return mContent; }

protected:
	UPROPERTY()
	FPopupConfirmClicked mPopupConfirmClickedDelegate;
	UPROPERTY()
	FPopupClosed mPopupClosedDelegate;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UObject> mInstigator;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPPopupWidgetContent> mContent;

private:
	void GiveFocusBack() const;

	TWeakPtr<SWidget> mWidgetToFocusOnClose;
};
