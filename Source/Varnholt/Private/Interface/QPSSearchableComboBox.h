#pragma once

#include "Styling/AppStyle.h"
#include "Widgets/Input/SComboButton.h"
#include "Widgets/Views/SListView.h"

class SEditableTextBox;

/**
 * A combo box whose list has a search field. Options that do not contain the typed text are hidden.
 *
 * Moving through the list does not select an option yet. A click or the accept key selects it and closes the list.
 */
class QPSSearchableComboBox : public SComboButton
{
public:
	using FOption = TSharedPtr<FString>;
	using SComboListType = SListView<FOption>;
	using FOnGenerateWidget = TDelegate<TSharedRef<SWidget>(FOption)>;
	using FOnSelectionChanged = TDelegate<void(FOption, ESelectInfo::Type)>;

	SLATE_BEGIN_ARGS(QPSSearchableComboBox)
		: _ComboBoxStyle(&FAppStyle::Get().GetWidgetStyle<FComboBoxStyle>("ComboBox"))
		, _ItemStyle(&FAppStyle::Get().GetWidgetStyle<FTableRowStyle>("TableView.Row"))
		, _ContentPadding(FMargin(4.f, 2.f))
		, _ForegroundColor(FAppStyle::Get().GetSlateColor("InvertedForeground"))
		, _MaxListHeight(450.f)
		, _HasDownArrow(true)
	{
	}
	/** Content of the button. */
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(const FComboBoxStyle*, ComboBoxStyle)
	/** Overrides the button style inside ComboBoxStyle. */
	SLATE_ARGUMENT(const FButtonStyle*, ButtonStyle)
	SLATE_ARGUMENT(const FTableRowStyle*, ItemStyle)
	SLATE_ARGUMENT(FMargin, ContentPadding)
	SLATE_ATTRIBUTE(FSlateColor, ForegroundColor)
	/** Options that the list shows. The caller owns this array, and has to call RefreshOptions after each change. */
	SLATE_ARGUMENT(const TArray<FOption>*, OptionsSource)
	SLATE_EVENT(FOnSelectionChanged, OnSelectionChanged)
	SLATE_EVENT(FOnGenerateWidget, OnGenerateWidget)
	SLATE_EVENT(FSimpleDelegate, OnComboBoxOpening)
	SLATE_ARGUMENT(TSharedPtr<SScrollBar>, CustomScrollbar)
	SLATE_ARGUMENT(FOption, InitiallySelectedItem)
	SLATE_ARGUMENT(TOptional<EPopupMethod>, Method)
	SLATE_ARGUMENT(float, MaxListHeight)
	SLATE_ARGUMENT(bool, HasDownArrow)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments);

	void SetSelectedItem(const FOption& option);
	/** Deselects the selected option. Calls OnSelectionChanged only if an option was selected. */
	void ClearSelection();
	void RefreshOptions();

protected:
	FReply OnButtonClicked() override;

private:
	TSharedRef<ITableRow> GenerateOptionRow(FOption option, const TSharedRef<STableViewBase>& table);
	EVisibility GetVisibilityFor(const FString& option) const;
	void OnSearchTextChanged(const FText& text);
	void OnListSelectionChanged(FOption option, ESelectInfo::Type how);
	void OnMenuOpenChanged(bool isOpen);

	const FTableRowStyle* ItemStyle = nullptr;
	const TArray<FOption>* OptionsSource = nullptr;
	FOnSelectionChanged OnSelectionChanged;
	FOnGenerateWidget OnGenerateWidget;
	FSimpleDelegate OnComboBoxOpening;
	/** The chosen option. The selection inside OptionList changes while the player moves through the list. */
	FOption SelectedItem;
	TSharedPtr<SEditableTextBox> SearchField;
	TSharedPtr<SComboListType> OptionList;
};
