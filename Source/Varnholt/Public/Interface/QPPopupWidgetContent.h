#pragma once

#include "Interface/QPUserWidget.h"
#include "QPPopupWidgetContent.generated.h"

class UQPPopupWidget;

/** What a popup shows besides title and text. The popup's own content calls these events. */
UCLASS(Abstract)
class VARNHOLT_API UQPPopupWidgetContent : public UQPUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	bool GetShouldOkayBeEnabled();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyPopupConfirmed();
	UFUNCTION(BlueprintImplementableEvent)
	void NotifyPopupCanceled();
	UFUNCTION(BlueprintImplementableEvent)
	void SetInstigatorAndInitialize(UObject* instigator);
	/** Gives the popup another title and text. */
	UFUNCTION(BlueprintImplementableEvent)
	void SetOptionalTextElements(FText& title, FText& desc);

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UObject> mInstigator;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPPopupWidget> mPopupWidget;
};
