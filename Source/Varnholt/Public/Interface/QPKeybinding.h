#pragma once

#include "Components/SlateWrapperTypes.h"
#include "GameplayTagContainer.h"
#include "InputCoreTypes.h"
#include "Interface/QPWidgetChild.h"
#include "QPKeybinding.generated.h"

// Keys that a widget listens to, and what it tells players about them.

/** How a key is pressed. */
UENUM(BlueprintType)
enum class EQPKeyHintVariant : uint8
{
	Default,
	Hold,
	LongPress
};

/** How a widget hears a key; these add up. */
UENUM(BlueprintType, meta = (Bitflags))
enum class EKeybindingEvaluationMethod : uint8
{
	/** Before the widgets inside it do. */
	UsePreviewEvent = 1,
	/** A named widget need not have the focus, if it can be seen. */
	UseFocusWidgetVisibility = 2,
	/** Again and again while the key is held. */
	AllowKeyRepeat = 4
};
ENUM_CLASS_FLAGS(EKeybindingEvaluationMethod);

/** Which event of a key is being told. */
UENUM(BlueprintType)
enum class EQPKeyHintDelegateType : uint8
{
	Preview,
	KeyDown,
	KeyUp,
	Details
};

/** How a widget shows that it has the focus; these add up. */
UENUM(BlueprintType, meta = (Bitflags))
enum class EFocusHighlightMethod : uint8
{
	SetVisibility = 1,
	SetColorAndOpacity = 2,
	SetBorderColor = 4,
	SetTextColor = 8
};
ENUM_CLASS_FLAGS(EFocusHighlightMethod);

DECLARE_DYNAMIC_DELEGATE_RetVal(FEventReply, FQPKeyHintDelegate);

/** A function of a widget, and the key that calls it. It has no parameters and returns an FEventReply. */
USTRUCT()
struct VARNHOLT_API FQPKeybinding
{
	GENERATED_BODY()

	bool HasMethod(EKeybindingEvaluationMethod method) const { return (EvaluationMethod & int32(method)) != 0; }

	UPROPERTY(EditDefaultsOnly)
	FKey Key;
	/** Must be held with it, if there is one. */
	UPROPERTY(EditDefaultsOnly)
	FKey ComboKey;
	UPROPERTY(EditDefaultsOnly)
	EQPKeyHintVariant Variant = EQPKeyHintVariant::Default;

	// For the content that shows hints.

	UPROPERTY(EditDefaultsOnly)
	FText HintText;
	UPROPERTY(EditDefaultsOnly)
	FName HintTag;
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag OverrideHintImageTag;

	/** Only while this has the focus, or something inside it. */
	UPROPERTY(EditDefaultsOnly)
	FQPWidgetChild FocusWidget;
	/** Of EKeybindingEvaluationMethod. */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = "EKeybindingEvaluationMethod"))
	int32 EvaluationMethod = 0;
	UPROPERTY(EditDefaultsOnly)
	FName Callback;
	UPROPERTY(EditDefaultsOnly)
	FName OnKeyUpCallback;
	/** Would tell more about it. */
	UPROPERTY(EditDefaultsOnly)
	FName DetailsCallback;
};

/** Which widget shows that another one has the focus. For content. */
USTRUCT()
struct VARNHOLT_API FQPFocusHighlight
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FQPWidgetChild FocusWidget;
	UPROPERTY(EditAnywhere)
	FQPWidgetChild HighlightWidget;
	/** Of EFocusHighlightMethod. */
	UPROPERTY(EditAnywhere, meta = (Bitmask, BitmaskEnum = "EFocusHighlightMethod"))
	int32 HighlightMethod = 0;
};

/** What a key does now. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPKeyHint
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FKey Key;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FKey ComboKey;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText HintText;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EQPKeyHintVariant Variant = EQPKeyHintVariant::Default;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTag OverrideHintTag;
};
