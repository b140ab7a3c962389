#include "Interface/QPComboBoxSearch.h"

#include "QPSSearchableComboBox.h"
#include "Serialization/Archive.h"
#include "Serialization/StructuredArchive.h"
#include "UObject/ObjectVersions.h"
#include "Widgets/Layout/SBox.h"
#include "Widgets/Text/STextBlock.h"

/** Default widget style with its own copy of the colors, so that later changes to the color table do not affect it. */
template <typename StyleType>
static const StyleType& GetDefaultStyle(const TCHAR* name)
{
	static const StyleType style = [name]
	{
		StyleType copy = FAppStyle::Get().GetWidgetStyle<StyleType>(name);
		copy.UnlinkColors();
		return copy;
	}();
	return style;
}

UQPComboBoxSearch::UQPComboBoxSearch()
	: WidgetStyle(GetDefaultStyle<FComboBoxStyle>(TEXT("ComboBox")))
	, ItemStyle(GetDefaultStyle<FTableRowStyle>(TEXT("TableView.Row")))
	, Font(static_cast<const UObject*>(nullptr), 16.f, TEXT("Bold"))
{
}

// Initialization

void UQPComboBoxSearch::PostInitProperties()
{
	Super::PostInitProperties();
	AddDefaultOptions();
}

void UQPComboBoxSearch::PostLoad()
{
	Super::PostLoad();
	// Fills the list again, because PostInitProperties has filled it before the DefaultOptions of this object were loaded.
	OptionItems.Empty();
	AddDefaultOptions();
	if (GetLinkerCustomVersion(FEditorObjectVersion::GUID) < FEditorObjectVersion::ComboBoxGamepadNavigation)
	{
		EnableGamepadNavigationMode = false;
	}
}

void UQPComboBoxSearch::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	archive.UsingCustomVersion(FEditorObjectVersion::GUID);
}

void UQPComboBoxSearch::Serialize(FStructuredArchiveRecord record)
{
	Super::Serialize(record);
	record.GetUnderlyingArchive().UsingCustomVersion(FEditorObjectVersion::GUID);
}

void UQPComboBoxSearch::AddDefaultOptions()
{
	for (const FString& option : DefaultOptions)
	{
		AddOption(option);
	}
}

// Options

void UQPComboBoxSearch::AddOption(const FString& Option)
{
	OptionItems.Add(MakeShared<FString>(Option));
	RefreshOptions();
}

bool UQPComboBoxSearch::RemoveOption(const FString& Option)
{
	const int32 index = FindOptionIndex(Option);
	if (index == INDEX_NONE)
	{
		return false;
	}
	if (OptionItems[index] == CurrentOptionItem)
	{
		ClearSelection();
	}
	OptionItems.RemoveAt(index);
	RefreshOptions();
	return true;
}

int32 UQPComboBoxSearch::FindOptionIndex(const FString& Option) const
{
	return OptionItems.IndexOfByPredicate(
		[&Option](const TSharedPtr<FString>& item) { return item->Equals(Option, ESearchCase::IgnoreCase); });
}

FString UQPComboBoxSearch::GetOptionAtIndex(int32 Index) const
{
	return OptionItems.IsValidIndex(Index) ? *OptionItems[Index] : FString();
}

void UQPComboBoxSearch::ClearOptions()
{
	ClearSelection();
	OptionItems.Empty();
	RefreshOptions();
}

void UQPComboBoxSearch::RefreshOptions()
{
	if (SlateComboBox)
	{
		SlateComboBox->RefreshOptions();
	}
}

// Selection

void UQPComboBoxSearch::ClearSelection()
{
	CurrentOptionItem.Reset();
	if (SlateComboBox)
	{
		SlateComboBox->ClearSelection();
	}
	// Also resets SelectedOption, because SlateComboBox may not report that the selection was cleared.
	SelectedOption.Empty();
	if (SelectedContentBox)
	{
		SelectedContentBox->SetContent(SNullWidget::NullWidget);
	}
}

int32 UQPComboBoxSearch::GetSelectedIndex() const
{
	return CurrentOptionItem ? OptionItems.IndexOfByKey(CurrentOptionItem) : INDEX_NONE;
}

FString UQPComboBoxSearch::GetSelectedOption() const
{
	return CurrentOptionItem ? *CurrentOptionItem : FString();
}

void UQPComboBoxSearch::SetSelectedIndex(int32 Index)
{
	if (!OptionItems.IsValidIndex(Index))
	{
		return;
	}
	CurrentOptionItem = OptionItems[Index];
	if (SelectedOption.Equals(*CurrentOptionItem, ESearchCase::IgnoreCase))
	{
		return;
	}
	SelectedOption = *CurrentOptionItem;
	if (!SelectedContentBox)
	{
		HandleSelectionChanged(CurrentOptionItem, ESelectInfo::Direct);
		return;
	}
	SlateComboBox->SetSelectedItem(CurrentOptionItem);
	FillContentBox();
}

void UQPComboBoxSearch::SetSelectedOption(const FString& Option)
{
	SetSelectedIndex(FindOptionIndex(Option));
}

bool UQPComboBoxSearch::IsOpen() const
{
	return SlateComboBox && SlateComboBox->IsOpen();
}

// Slate widget

TSharedRef<SWidget> UQPComboBoxSearch::RebuildWidget()
{
	const int32 selected = FindOptionIndex(SelectedOption);
	if (selected != INDEX_NONE)
	{
		CurrentOptionItem = OptionItems[selected];
	}
	SlateComboBox = SNew(QPSSearchableComboBox)
						.ComboBoxStyle(&WidgetStyle)
						.ItemStyle(&ItemStyle)
						.ForegroundColor(ForegroundColor)
						.OptionsSource(&OptionItems)
						.InitiallySelectedItem(CurrentOptionItem)
						.ContentPadding(ContentPadding)
						.MaxListHeight(MaxListHeight)
						.HasDownArrow(HasDownArrow)
						.OnGenerateWidget_UObject(this, &UQPComboBoxSearch::HandleGenerateWidget)
						.OnSelectionChanged_UObject(this, &UQPComboBoxSearch::HandleSelectionChanged)
						.OnComboBoxOpening_UObject(this, &UQPComboBoxSearch::HandleOpening)[SAssignNew(SelectedContentBox, SBox)];
	if (selected != INDEX_NONE)
	{
		FillContentBox();
	}
	return SlateComboBox.ToSharedRef();
}

void UQPComboBoxSearch::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	SlateComboBox.Reset();
	SelectedContentBox.Reset();
}

void UQPComboBoxSearch::FillContentBox()
{
	SelectedContentBox->SetContent(HandleGenerateWidget(CurrentOptionItem));
}

TSharedRef<SWidget> UQPComboBoxSearch::HandleGenerateWidget(TSharedPtr<FString> Item) const
{
	const FString text = Item ? *Item : FString();
	UWidget* const widget = OnGenerateWidgetEvent.IsBound() ? OnGenerateWidgetEvent.Execute(text) : nullptr;
	return widget ? widget->TakeWidget() : TSharedRef<SWidget>(SNew(STextBlock).Text(FText::FromString(text)).Font(Font));
}

void UQPComboBoxSearch::HandleSelectionChanged(TSharedPtr<FString> Item, ESelectInfo::Type SelectionType)
{
	CurrentOptionItem = Item;
	SelectedOption = GetSelectedOption();
	if (SelectedContentBox)
	{
		FillContentBox();
	}
	OnSelectionChanged.Broadcast(SelectedOption, SelectionType);
}

void UQPComboBoxSearch::HandleOpening()
{
	OnOpening.Broadcast();
}
