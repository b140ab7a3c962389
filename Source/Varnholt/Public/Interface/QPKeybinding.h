#pragma once

#include "Components/SlateWrapperTypes.h"
#include "GameplayTagContainer.h"
#include "InputCoreTypes.h"
#include "Interface/QPWidgetChild.h"
#include "QPKeybinding.generated.h"

// Key bindings of widgets, and the hints that describe them

/** How a key is pressed. */
UENUM(BlueprintType)
enum class EQPKeyHintVariant : uint8
{
	Default,
	Hold,
	LongPress
};

/** Flags that change how a widget receives a key. */
UENUM(BlueprintType, meta = (Bitflags))
enum class EKeybindingEvaluationMethod : uint8
{
	/** The widget receives the key before the widgets inside it do. */
	UsePreviewEvent = 1,
	/** The binding's FocusWidget does not need the focus, as long as it is visible. */
	UseFocusWidgetVisibility = 2,
	/** The function is called repeatedly while the key is held. */
	AllowKeyRepeat = 4
};
ENUM_CLASS_FLAGS(EKeybindingEvaluationMethod);

/** Event for which a binding is evaluated. With Preview, a widget handles a key press before the widgets that it contains. */
UENUM(BlueprintType)
enum class EQPKeyHintDelegateType : uint8
{
	Preview,
	KeyDown,
	KeyUp,
	Details
};

/** Flags that say how a widget shows that it has the focus. */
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

/** Binds a key to a function of a widget. The function has no parameters, and returns an FEventReply or nothing. */
USTRUCT()
struct VARNHOLT_API FQPKeybinding
{
	GENERATED_BODY()

	bool HasMethod(EKeybindingEvaluationMethod method) const { return (EvaluationMethod & int32(method)) != 0; }

	UPROPERTY(EditDefaultsOnly)
	FKey Key;
	/** If valid, this key has to be held as well. */
	UPROPERTY(EditDefaultsOnly)
	FKey ComboKey;
	UPROPERTY(EditDefaultsOnly)
	EQPKeyHintVariant Variant = EQPKeyHintVariant::Default;

	UPROPERTY(EditDefaultsOnly)
	FText HintText;
	UPROPERTY(EditDefaultsOnly)
	FName HintTag;
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag OverrideHintImageTag;

	/** If set, the binding is only active while this widget or a widget inside it has the focus. */
	UPROPERTY(EditDefaultsOnly)
	FQPWidgetChild FocusWidget;
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = "EKeybindingEvaluationMethod"))
	int32 EvaluationMethod = 0;
	UPROPERTY(EditDefaultsOnly)
	FName Callback;
	UPROPERTY(EditDefaultsOnly)
	FName OnKeyUpCallback;
	/** Not called at present. */
	UPROPERTY(EditDefaultsOnly)
	FName DetailsCallback;
};

/** Names a widget that is highlighted while another widget has the focus. Used only by widget Blueprints. */
USTRUCT()
struct VARNHOLT_API FQPFocusHighlight
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FQPWidgetChild FocusWidget;
	UPROPERTY(EditAnywhere)
	FQPWidgetChild HighlightWidget;
	UPROPERTY(EditAnywhere, meta = (Bitmask, BitmaskEnum = "EFocusHighlightMethod"))
	int32 HighlightMethod = 0;
};

/** A key that the player can press now, and what it does. */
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
