#pragma once

#include "Internationalization/Text.h"
#include "Templates/SharedPointer.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "QPPopupData.generated.h"

class SWidget;
class UQPPopupWidgetContent;
class UUserWidget;

/** Buttons that a popup shows. */
UENUM(BlueprintType)
enum class EPopupId : uint8
{
	PID_OK,
	PID_OK_CANCEL,
	/** No buttons, because the popup's content has its own. */
	PID_NONE
};

DECLARE_DYNAMIC_DELEGATE(FPopupConfirmClicked);
DECLARE_DYNAMIC_DELEGATE_OneParam(FPopupClosed, bool, ConfirmClicked);

/** A popup in the queue. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPopupData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText Title;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText Body;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EPopupId ID = EPopupId::PID_NONE;
	/** Null for the default popup class. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UUserWidget> PopupClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UObject> Instigator;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPPopupWidgetContent> PopupContent;
	UPROPERTY()
	FPopupConfirmClicked PopupConfirmClickedDelegate;
	UPROPERTY()
	FPopupClosed PopupClosedDelegate;
	TWeakPtr<SWidget> WidgetToFocusOnClose;
};
