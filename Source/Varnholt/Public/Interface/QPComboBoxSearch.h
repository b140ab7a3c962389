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

/** One of many texts to choose. Opened, it has a field: whatever does not contain what is typed there is hidden. */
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

	// Options. The same text may be there more than once; it is found whatever its case.

	UFUNCTION(BlueprintCallable)
	void AddOption(const FString& Option);
	/** The first of that text. */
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

	// What is chosen.

	UFUNCTION(BlueprintCallable)
	void ClearSelection();
	/** -1 while nothing is. */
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

	/** Shows an option. Without it, or when it makes none, the text itself is shown. */
	UPROPERTY(EditAnywhere)
	FGenerateWidgetForString OnGenerateWidgetEvent;
	UPROPERTY(BlueprintAssignable)
	FOnSelectionChangedEvent OnSelectionChanged;
	/** The last moment to bring the options up to date. */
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
	/** For the content to ask: a gamepad can always open it and walk through the options. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool EnableGamepadNavigationMode = true;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateFontInfo Font;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FSlateColor ForegroundColor = FLinearColor::Black;
	/** For the content to ask: it always takes the focus. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool bIsFocusable = true;

private:
	void AddDefaultOptions();
	/** Shows the chosen option on the button. */
	void FillContentBox();

	/** Each lies by itself: two of the same text are two options. */
	TArray<TSharedPtr<FString>> OptionItems;
	TSharedPtr<FString> CurrentOptionItem;
	TSharedPtr<QPSSearchableComboBox> SlateComboBox;
	TSharedPtr<SBox> SelectedContentBox;
};
