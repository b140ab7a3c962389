#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPKeybinding.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPButtonHintBar.generated.h"

class UEnhancedInputLocalPlayerSubsystem;
class UInputAction;

/** Source of the hints that a hint bar shows. */
UENUM(BlueprintType)
enum class EQPButtonHintBarMode : uint8
{
	/** The focused widget and all widgets that contain it. */
	FocusPath,
	/** Hints for the actions that were passed to UpdateButtonHints. */
	EnhancedInput,
	/** Hints of the widgets that contain the bar. */
	WidgetPath
};

/** An action that the bar shows a hint for. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPButtonHintDescription
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UInputAction> InputAction;
	/** If valid, this key is shown instead of the key that is mapped to the action. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FKey Key;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FKey ComboKey;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTag OverrideHintTag;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText HintText;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EQPKeyHintVariant Variant = EQPKeyHintVariant::Default;
};

/** Hints for keys that are pressed while GroupKey is held. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPKeyHintGroup
{
	GENERATED_BODY()

	/** The combo key, which is held while another key is pressed. Invalid if the keys of this group are pressed alone. */
	UPROPERTY(BlueprintReadOnly)
	FKey GroupKey;
	UPROPERTY(BlueprintReadOnly)
	TArray<FQPKeyHint> KeyHints;
};

/** Shows which keys the player can press now, and what they do. The widget's Blueprint draws the hints in OnKeyHintsUpdated. */
UCLASS(Abstract)
class VARNHOLT_API UQPButtonHintBar : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	/** Replaces the list of actions for which the bar shows hints. */
	UFUNCTION(BlueprintCallable)
	void UpdateButtonHints(const TArray<FQPButtonHintDescription>& buttonHints);
	/** Updates the hints if mMode is WidgetPath. Call this when the widgets around the bar have changed their hints. */
	UFUNCTION(BlueprintCallable)
	void UpdateKeyHintsFromWidgetPath();

	UFUNCTION(BlueprintImplementableEvent)
	void OnKeyHintsUpdated();

	const TArray<FQPKeyHint>& GetCurrentKeyHints() const { return mCurrentKeyHints; }

protected:
	UFUNCTION()
	void HandleKeyHintsChanged();
	UFUNCTION()
	void HandleEnhancedInputMappingsRebuilt();

	UPROPERTY(EditAnywhere)
	TArray<FQPButtonHintDescription> mButtonHints;
	UPROPERTY(BlueprintReadOnly, Transient)
	TArray<FQPKeyHint> mCurrentKeyHints;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	EQPButtonHintBarMode mMode = EQPButtonHintBarMode::FocusPath;
	/** Passed to UQPUserWidget::GetKeyHints, which returns only hints with this tag. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName mHintTag;

private:
	/** Updates the hints in the next tick, because the focused widgets may not have received their own focus events yet. */
	void UpdateNextTick();
	void UpdateFromPathTo(const TSharedPtr<SWidget>& widget);
	void SetKeyHints(TArray<FQPKeyHint> hints);
	UEnhancedInputLocalPlayerSubsystem* GetEnhancedInputSubsystem() const;

	FDelegateHandle mFocusChangingHandle;
};

UCLASS()
class VARNHOLT_API UQPButtonHintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Groups the hints by their ComboKey. In spite of the function's name, groups and hints stay in the order of KeyHints. */
	UFUNCTION(BlueprintCallable)
	static void GroupAndSortKeyHints(const TArray<FQPKeyHint>& KeyHints, TArray<FQPKeyHintGroup>& out_Groups);
};
