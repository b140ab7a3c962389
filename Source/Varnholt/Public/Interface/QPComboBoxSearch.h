#pragma once

#include "Components/Widget.h"
#include "Layout/Margin.h"
#include "Styling/SlateTypes.h"
#include "QPComboBoxSearch.generated.h"

class QPSSearchableComboBox;
class SBox;

DECLARE_DYNAMIC_DELEGATE_RetVal_OneParam(UWidget*, FGenerateWidgetForString, FString, Item);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnSelectionChangedEvent, FString, SelectedItem, ESelectInfo::Type, SelectionType);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnOpeningEvent);

/** A drop-down list of texts with a search field. The list shows only options that contain the typed text. */
UCLASS()
class VARNHOLT_API UQPComboBoxSearch : public UWidget
{
	GENERATED_BODY()
public:
	UQPComboBoxSearch();

	void PostInitProperties() override;
	void PostLoad() override;
	void Serialize(FArchive& archive) override;
	void Serialize(FStructuredArchiveRecord record) override;
	void ReleaseSlateResources(bool releaseChildren) override;

	// Options. Several options can have the same text. Searches ignore case.

	UFUNCTION(BlueprintCallable)
	void AddOption(const FString& Option);
	/** Removes the first option with this text. */
	UFUNCTION(BlueprintCallable)
	bool RemoveOption(const FString& Option);
	UFUNCTION(BlueprintPure)
	int32 FindOptionIndex(const FString& Option) const;
	/** Empty for an index out of range. */
	UFUNCTION(BlueprintPure)
	FString GetOptionAtIndex(int32 Index) const;
	UFUNCTION(BlueprintPure)
	int32 GetOptionCount() const { return OptionItems.Num(); }
	UFUNCTION(BlueprintCallable)
	void ClearOptions();
	UFUNCTION(BlueprintCallable)
	void RefreshOptions();

	// Selection

	UFUNCTION(BlueprintCallable)
	void ClearSelection();
	/** -1 if nothing is selected. */
	UFUNCTION(BlueprintPure)
	int32 GetSelectedIndex() const;
	UFUNCTION(BlueprintPure)
	FString GetSelectedOption() const;
	UFUNCTION(BlueprintCallable)
	void SetSelectedIndex(int32 Index);
	UFUNCTION(BlueprintCallable)
	void SetSelectedOption(const FString& Option);

	UFUNCTION(BlueprintPure)
	bool IsOpen() const;

	/** Creates the widget for an option. Without a delegate or widget, the option is shown as plain text. */
	UPROPERTY(EditAnywhere)
	FGenerateWidgetForString OnGenerateWidgetEvent;
	UPROPERTY(BlueprintAssignable)
	FOnSelectionChangedEvent OnSelectionChanged;
	/** Called before the list opens, so that the options can still be updated. */
	UPROPERTY(BlueprintAssignable)
	FOnOpeningEvent OnOpening;

protected:
	virtual TSharedRef<SWidget> HandleGenerateWidget(TSharedPtr<FString> Item) const;
	virtual void HandleSelectionChanged(TSharedPtr<FString> Item, ESelectInfo::Type SelectionType);
	virtual void HandleOpening();
	TSharedRef<SWidget> RebuildWidget() override;

	UPROPERTY(EditAnywhere)
	TArray<FString> DefaultOptions;
	UPROPERTY(EditAnywhere)
	FString SelectedOption;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FComboBoxStyle WidgetStyle;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FTableRowStyle ItemStyle;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FMargin ContentPadding = FMargin(4.f, 2.f);
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float MaxListHeight = 450.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool HasDownArrow = true;
	/** Used only by widget Blueprints. The list itself always supports gamepads. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool EnableGamepadNavigationMode = true;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateFontInfo Font;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateColor ForegroundColor = FLinearColor::Black;
	/** Has no effect: the widget can always get the focus. Only exists because widget Blueprints may read it. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bIsFocusable = true;

private:
	void AddDefaultOptions();
	/** Shows the selected option on the button. */
	void FillContentBox();

	/** Options are compared by pointer, because several may have the same text. */
	TArray<TSharedPtr<FString>> OptionItems;
	TSharedPtr<FString> CurrentOptionItem;
	TSharedPtr<QPSSearchableComboBox> SlateComboBox;
	TSharedPtr<SBox> SelectedContentBox;
};
