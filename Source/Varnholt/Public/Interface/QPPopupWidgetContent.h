#pragma once

#include "Interface/QPUserWidget.h"
#include "QPPopupWidgetContent.generated.h"

class UQPPopupWidget;

/** Additional content of a popup, besides title and text. The popup widget calls these events. */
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
	/** Can replace the title and the text of the popup. */
	UFUNCTION(BlueprintImplementableEvent)
	void SetOptionalTextElements(FText& title, FText& desc);

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UObject> mInstigator;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPPopupWidget> mPopupWidget;
};
