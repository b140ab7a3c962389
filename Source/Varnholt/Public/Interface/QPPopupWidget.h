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

/** Whoever asked for a popup, and has a say in it. For content alone. */
class VARNHOLT_API IQPPopupInstigatorInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyPopupClosed(TSubclassOf<UUserWidget> popupClass, int32 exitCode);
	UFUNCTION(BlueprintImplementableEvent)
	void WidgetFactory(TSubclassOf<UUserWidget> popupClass, TArray<UUserWidget*>& out_widgets);
};

/** A message or question that stands before everything else. UQPBaseUI shows one after the other. */
UCLASS(Abstract)
class VARNHOLT_API UQPPopupWidget : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	// For its buttons. Whoever had the focus before gets it back; the popup itself stays until content closes it.

	UFUNCTION(BlueprintCallable)
	void CallPopupClosedClicked(bool confirm);
	UFUNCTION(BlueprintCallable)
	void CallPopupConfirmClicked();

	/** Takes over what concerns the popup once it is there. */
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
