#pragma once

#include "Styling/AppStyle.h"
#include "Widgets/Input/SComboButton.h"
#include "Widgets/Views/SListView.h"

class SEditableTextBox;

/**
 * A button that opens a list with a field to search in. What does not contain the text in the field is hidden.
 *
 * Walking through the list chooses nothing yet; a click or a key that means "yes" does, and closes it.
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
	/** Stands on the button. */
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(const FComboBoxStyle*, ComboBoxStyle)
	/** In the place of the one that belongs to the style above. */
	SLATE_ARGUMENT(const FButtonStyle*, ButtonStyle)
	SLATE_ARGUMENT(const FTableRowStyle*, ItemStyle)
	SLATE_ARGUMENT(FMargin, ContentPadding)
	SLATE_ATTRIBUTE(FSlateColor, ForegroundColor)
	/** The caller keeps it, and tells of changes by RefreshOptions. */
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
	/** Told like a choice of the player, if there was one. */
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
	/** What was decided for. The list's own selection is where somebody walks. */
	FOption SelectedItem;
	TSharedPtr<SEditableTextBox> SearchField;
	TSharedPtr<SComboListType> OptionList;
};
