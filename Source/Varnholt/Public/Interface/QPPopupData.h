#pragma once

#include "Internationalization/Text.h"
#include "Templates/SharedPointer.h"
#include "Templates/SubclassOf.h"
#include "UObject/ScriptDelegates.h"
#include "QPPopupData.generated.h"

class SWidget;
class UQPPopupWidgetContent;
class UUserWidget;

/** The buttons of a popup. */
UENUM(BlueprintType)
enum class EPopupId : uint8
{
	PID_OK,
	PID_OK_CANCEL,
	/** Its content has its own. */
	PID_NONE
};

DECLARE_DYNAMIC_DELEGATE(FPopupConfirmClicked);
DECLARE_DYNAMIC_DELEGATE_OneParam(FPopupClosed, bool, ConfirmClicked);

/** A popup that waits for its turn. */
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
	/** Null for the usual one. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UUserWidget> PopupClass;
	/** Who asked for it. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UObject> Instigator;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPPopupWidgetContent> PopupContent;
	UPROPERTY()
	FPopupConfirmClicked PopupConfirmClickedDelegate;
	UPROPERTY()
	FPopupClosed PopupClosedDelegate;
	/** Gets the focus back. */
	TWeakPtr<SWidget> WidgetToFocusOnClose;
};
