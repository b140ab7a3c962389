#include "SampleListWindow.h"

#include "Blueprint/WidgetTree.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Components/VerticalBox.h"
#include "SampleChoice.h"
#include "SampleGrid.h"

void USampleListWindow::NativeConstruct()
{
	Super::NativeConstruct();
	Refresh();
}

void USampleListWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	constexpr float UntilItLooksAgain = 0.2f;
	Super::NativeTick(geometry, deltaTime);
	SecondsShown += deltaTime;
	if (SecondsShown > UntilItLooksAgain)
	{
		Refresh();
	}
}

AQPCharacterPlayer* USampleListWindow::GetBody() const
{
	// Also of somebody who sits in a vehicle.
	return AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
}

void USampleListWindow::Add(const FString& text, TArray<FButton> buttons)
{
	Entries.Add({text, MoveTemp(buttons), {}});
}

void USampleListWindow::AddChoice(const FString& text, FChoice choice)
{
	Entries.Add({text, {}, MoveTemp(choice)});
}

bool USampleListWindow::FEntry::LooksLike(const FEntry& other) const
{
	bool isSame = Text == other.Text && Buttons.Num() == other.Buttons.Num() && Choice.Options == other.Choice.Options &&
				  Choice.Chosen == other.Choice.Chosen;
	for (int32 index = 0; isSame && index < Buttons.Num(); ++index)
	{
		isSame = Buttons[index].Caption == other.Buttons[index].Caption;
	}
	return isSame;
}

/** Empty for all that nobody presses. */
static FString GetCaption(const UWidget* part)
{
	const USampleEntryButton* const button = Cast<USampleEntryButton>(part);
	const USampleChoice* const choice = Cast<USampleChoice>(part);
	return button ? button->GetCaption() : choice ? choice->GetCaption() : FString();
}

FString USampleListWindow::FindFocused() const
{
	FString focused;
	WidgetTree->ForEachWidget([&focused](const UWidget* part)
		{ focused = part->HasKeyboardFocus() && !GetCaption(part).IsEmpty() ? GetCaption(part) : focused; });
	return focused;
}

bool USampleListWindow::IsChoosing() const
{
	bool isChoosing = false;
	WidgetTree->ForEachWidget(
		[&isChoosing](const UWidget* part)
		{
			const USampleChoice* const choice = Cast<USampleChoice>(part);
			isChoosing |= choice && choice->IsOpen();
		});
	return isChoosing;
}

void USampleListWindow::Refresh()
{
	if (IsChoosing())
	{
		return;
	}
	SecondsShown = 0.f;
	UPanelWidget* const place = Cast<UPanelWidget>(GetWidgetFromName(TEXT("Entries")));
	const TArray<FEntry> shown = MoveTemp(Entries);
	Entries.Reset();
	ListedInventories.Reset();
	if (place && GetBody())
	{
		ListEntries();
	}
	bool isSame = shown.Num() == Entries.Num();
	for (int32 index = 0; isSame && index < shown.Num(); ++index)
	{
		isSame = Entries[index].LooksLike(shown[index]);
	}
	if (isSame || !place)
	{
		return;
	}
	// Whoever is about to press one goes on from there.
	const FString focused = FindFocused();
	place->ClearChildren();
	for (const FEntry& entry : Entries)
	{
		Show(*place, entry);
	}
	LayOutWindow(*this);
	if (!focused.IsEmpty())
	{
		UWidget* next = nullptr;
		WidgetTree->ForEachWidget(
			[&](UWidget* part)
			{
				const FString caption = GetCaption(part);
				next = !caption.IsEmpty() && (!next || caption == focused) ? part : next;
			});
		next = next ? next : GetWidgetFromName(TEXT("Close"));
		if (next)
		{
			next->SetUserFocus(GetOwningPlayer());
		}
	}
}

void USampleListWindow::Show(UPanelWidget& place, const FEntry& entry) const
{
	UVerticalBox* const row = WidgetTree->ConstructWidget<UVerticalBox>();
	UTextBlock* const text = WidgetTree->ConstructWidget<UTextBlock>();
	text->SetText(FText::FromString(entry.Text));
	row->AddChild(text);
	for (const FButton& each : entry.Buttons)
	{
		USampleEntryButton* const button = WidgetTree->ConstructWidget<USampleEntryButton>();
		button->Init(each.Caption, each.Press);
		row->AddChild(button);
	}
	if (!entry.Choice.Options.IsEmpty())
	{
		USampleChoice* const choice = WidgetTree->ConstructWidget<USampleChoice>();
		choice->SetCaption(entry.Choice.Caption);
		choice->Offer(entry.Choice.Options, entry.Choice.Choose);
		choice->Show(entry.Choice.Chosen);
		row->AddChild(choice);
	}
	place.AddChild(row);
}

void USampleEntryButton::Init(const FString& caption, const TFunction<void()>& press)
{
	Caption = caption;
	OnPress = press;
	UTextBlock* const text = NewObject<UTextBlock>(GetOuter());
	text->SetText(FText::FromString(caption));
	SetContent(text);
	OnClicked.AddUniqueDynamic(this, &USampleEntryButton::Press);
}

void USampleEntryButton::Press()
{
	// The list may be a new one afterwards, without this button.
	const TFunction<void()> press = OnPress;
	press();
}
