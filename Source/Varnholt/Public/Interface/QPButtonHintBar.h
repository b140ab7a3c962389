#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPKeybinding.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPButtonHintBar.generated.h"

class UEnhancedInputLocalPlayerSubsystem;
class UInputAction;

/** Where a bar takes its hints from. */
UENUM(BlueprintType)
enum class EQPButtonHintBarMode : uint8
{
	/** The widgets around whatever has the focus. */
	FocusPath,
	/** A list of actions, and the gamepad's keys for them. */
	EnhancedInput,
	/** The widgets around the bar. */
	WidgetPath
};

/** An action to tell of. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPButtonHintDescription
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UInputAction> InputAction;
	/** In the place of the action's own one. */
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

/** Hints whose keys are pressed together with the same other one. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPKeyHintGroup
{
	GENERATED_BODY()

	/** Invalid for keys that are pressed alone. */
	UPROPERTY(BlueprintReadOnly)
	FKey GroupKey;
	UPROPERTY(BlueprintReadOnly)
	TArray<FQPKeyHint> KeyHints;
};

/** Tells which keys do what at the moment. Content draws the hints whenever they change. */
UCLASS(Abstract)
class VARNHOLT_API UQPButtonHintBar : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	/** Other actions to tell of. */
	UFUNCTION(BlueprintCallable)
	void UpdateButtonHints(const TArray<FQPButtonHintDescription>& buttonHints);
	/** For bars that tell of what is around them: nobody else notices when that changes. */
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
	/** Which group of hints the widgets are asked for. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FName mHintTag;

private:
	/** Once the focus has settled. */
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
	/** Adds the hints to the groups of the keys that are held with them, in the order in which they come. */
	UFUNCTION(BlueprintCallable)
	static void GroupAndSortKeyHints(const TArray<FQPKeyHint>& KeyHints, TArray<FQPKeyHintGroup>& out_Groups);
};
