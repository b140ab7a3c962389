#include "QPSSearchableComboBox.h"

#include "Internationalization/Text.h"
#include "Widgets/Input/SEditableTextBox.h"
#include "Widgets/Layout/SBox.h"
#include "Widgets/SBoxPanel.h"
#include "Widgets/Text/STextBlock.h"

void QPSSearchableComboBox::Construct(const FArguments& arguments)
{
	check(arguments._ComboBoxStyle);
	ItemStyle = arguments._ItemStyle;
	OptionsSource = arguments._OptionsSource;
	OnSelectionChanged = arguments._OnSelectionChanged;
	OnGenerateWidget = arguments._OnGenerateWidget;
	OnComboBoxOpening = arguments._OnComboBoxOpening;

	const TSharedRef<SWidget> menu =
		SNew(SBox).MaxDesiredHeight(arguments._MaxListHeight)
			[SNew(SVerticalBox) +
				SVerticalBox::Slot().AutoHeight()[SAssignNew(SearchField, SEditableTextBox)
													  .HintText(INVTEXT("Search"))
													  .OnTextChanged(this, &QPSSearchableComboBox::OnSearchTextChanged)] +
				SVerticalBox::Slot()[SAssignNew(OptionList, SComboListType)
										 .ListItemsSource(OptionsSource)
										 .SelectionMode(ESelectionMode::Single)
										 .OnGenerateRow(this, &QPSSearchableComboBox::GenerateOptionRow)
										 .OnSelectionChanged(this, &QPSSearchableComboBox::OnListSelectionChanged)
										 .ExternalScrollbar(arguments._CustomScrollbar)]];
	TSharedRef<SWidget> content = arguments._Content.Widget;
	if (content == SNullWidget::NullWidget)
	{
		content = SNew(STextBlock)
					  .Text(NSLOCTEXT("SSearchableComboBox", "ContentWarning", "No Content Provided"))
					  .ColorAndOpacity(FSlateColor(FLinearColor::Red));
	}
	const FComboButtonStyle& style = arguments._ComboBoxStyle->ComboButtonStyle;
	SComboButton::Construct(SComboButton::FArguments()
								.ComboButtonStyle(&style)
								.ButtonStyle(arguments._ButtonStyle ? arguments._ButtonStyle : &style.ButtonStyle)
								.Method(arguments._Method)
								.HasDownArrow(arguments._HasDownArrow)
								.ContentPadding(arguments._ContentPadding)
								.ForegroundColor(arguments._ForegroundColor)
								.IsFocusable(true)
								.OnMenuOpenChanged(this, &QPSSearchableComboBox::OnMenuOpenChanged)
								.ButtonContent()[content]
								.MenuContent()[menu]);
	SetMenuContentWidgetToFocus(OptionList);
	SelectedItem = arguments._InitiallySelectedItem;
	if (SelectedItem)
	{
		OptionList->SetSelection(SelectedItem, ESelectInfo::OnNavigation);
	}
}

// Options

TSharedRef<ITableRow> QPSSearchableComboBox::GenerateOptionRow(FOption option, const TSharedRef<STableViewBase>& table)
{
	if (!OnGenerateWidget.IsBound())
	{
		return SNew(SComboRow<FOption>, table)[SNew(STextBlock)
												   .Text(NSLOCTEXT("SlateCore", "ComboBoxMissingOnGenerateWidgetMethod",
													   "Please provide a .OnGenerateWidget() handler."))];
	}
	return SNew(SComboRow<TSharedPtr<FString>>, table)
		.Style(ItemStyle)
		.Visibility(GetVisibilityFor(*option))[OnGenerateWidget.Execute(option)];
}

EVisibility QPSSearchableComboBox::GetVisibilityFor(const FString& option) const
{
	const FString wanted = SearchField->GetText().ToString();
	return wanted.IsEmpty() || option.Contains(wanted, ESearchCase::IgnoreCase) ? EVisibility::Visible : EVisibility::Collapsed;
}

void QPSSearchableComboBox::OnSearchTextChanged(const FText&)
{
	for (const FOption& option : OptionsSource ? *OptionsSource : TArray<FOption>())
	{
		if (const TSharedPtr<ITableRow> row = OptionList->WidgetFromItem(option))
		{
			row->AsWidget()->SetVisibility(GetVisibilityFor(*option));
		}
	}
	RefreshOptions();
	// Resets the option, so that OnSelectionChanged is called even if the player selects the same option again after the search.
	SelectedItem.Reset();
}

void QPSSearchableComboBox::RefreshOptions()
{
	if (!OptionList->IsPendingRefresh())
	{
		OptionList->RequestListRefresh();
	}
}

// Selection

void QPSSearchableComboBox::SetSelectedItem(const FOption& option)
{
	OptionList->SetSelection(option, ESelectInfo::Direct);
}

void QPSSearchableComboBox::ClearSelection()
{
	OptionList->ClearSelection();
	SelectedItem.Reset();
}

void QPSSearchableComboBox::OnListSelectionChanged(FOption option, ESelectInfo::Type how)
{
	if (how == ESelectInfo::OnNavigation)
	{
		return;
	}
	if (option != SelectedItem)
	{
		SelectedItem = option;
		OnSelectionChanged.ExecuteIfBound(option, how);
	}
	SetIsOpen(false);
}

FReply QPSSearchableComboBox::OnButtonClicked()
{
	if (IsOpen())
	{
		const TArray<FOption> selected = OptionList->GetSelectedItems();
		if (!selected.IsEmpty())
		{
			// This also closes the list.
			OnListSelectionChanged(selected[0], ESelectInfo::Direct);
			return FReply::Handled();
		}
	}
	else
	{
		SearchField->SetText(FText());
		OnComboBoxOpening.ExecuteIfBound();
	}
	return SComboButton::OnButtonClicked();
}

void QPSSearchableComboBox::OnMenuOpenChanged(bool isOpen)
{
	if (!isOpen && SelectedItem)
	{
		OptionList->SetSelection(SelectedItem, ESelectInfo::OnNavigation);
		OptionList->RequestScrollIntoView(SelectedItem);
	}
}
