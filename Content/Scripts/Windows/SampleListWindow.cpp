#include "SampleListWindow.h"

#include "Blueprint/WidgetTree.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/TextBlock.h"
#include "Components/VerticalBox.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "SampleChoice.h"
#include "SampleGrid.h"
#include "SampleWidgets.h"

static constexpr float UntilItLooksAgain = 0.2f;

void USampleListWindow::NativeConstruct()
{
	Super::NativeConstruct();
	Unfolded.Empty();
	Noted.Empty();
	Refresh();
	// Needed even if the entries are the same, because a window that is opened again has new buttons.
	LayOutWindow(*this);
}

void USampleListWindow::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	SecondsShown += deltaTime;
	if (SecondsShown >= UntilItLooksAgain || Entries.IsEmpty())
	{
		Refresh();
	}
}

AQPCharacterPlayer* USampleListWindow::GetBody() const
{
	// Finds the character also while the player sits in a vehicle.
	return AQPCharacterPlayer::FindBody(GetOwningPlayerPawn());
}

void USampleListWindow::Add(const FString& text, TArray<FButton> buttons)
{
	Entries.Add({text, MoveTemp(buttons), {}, {}});
}

void USampleListWindow::AddChoice(const FString& text, FChoice choice)
{
	Entries.Add({text, {}, MoveTemp(choice), {}});
}

int32 USampleListWindow::AddIndex(const FString& text, const FString& caption, const TArray<FString>& options)
{
	const int32 chosen = options.Find(Unfolded);
	AddChoice(text, {caption, options, chosen, [=, this](int32 index) { Unfolded = options[index]; }});
	return chosen;
}

void USampleListWindow::AddLine(const FString& text, FLine line)
{
	Entries.Add({text, {}, {}, MoveTemp(line)});
}

USampleListWindow::FButton USampleListWindow::MakeFold(const FString& subject)
{
	const bool isUnfolded = IsUnfolded(subject);
	return {(isUnfolded ? TEXT("Less about ") : TEXT("More about ")) + subject,
		[=, this] { Unfolded = isUnfolded ? FString() : subject; }};
}

void USampleListWindow::Confirm(const FString& question, const TFunction<void()>& whenConfirmed)
{
	WhenConfirmed = whenConfirmed;
	FPopupClosed whenAnswered;
	whenAnswered.BindDynamic(this, &USampleListWindow::HearAnswer);
	UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(
		GetOwningPlayer(), FText(), FText::FromString(question), whenAnswered, EPopupId::PID_OK_CANCEL, nullptr, this, true);
}

void USampleListWindow::HearAnswer(bool isConfirmed)
{
	const TFunction<void()> answer = Exchange(WhenConfirmed, {});
	if (isConfirmed && answer && IsOpen())
	{
		answer();
	}
}

bool USampleListWindow::FEntry::LooksLike(const FEntry& other) const
{
	// Case-sensitive, because a name may change in its case alone.
	bool isSame = Text.Equals(other.Text) && Buttons.Num() == other.Buttons.Num() &&
				  Choice.Options.Num() == other.Choice.Options.Num() && Choice.Chosen == other.Choice.Chosen &&
				  Line.Caption.Equals(other.Line.Caption) && Line.Text.Equals(other.Line.Text);
	for (int32 index = 0; isSame && index < Buttons.Num(); ++index)
	{
		isSame = Buttons[index].Caption.Equals(other.Buttons[index].Caption);
	}
	for (int32 index = 0; isSame && index < Choice.Options.Num(); ++index)
	{
		isSame = Choice.Options[index].Equals(other.Choice.Options[index]);
	}
	return isSame;
}

/** Returns the caption of a button, choice or text field. Empty for other widgets. */
static FString GetCaption(const UWidget* part)
{
	const USampleEntryButton* const button = Cast<USampleEntryButton>(part);
	const USampleChoice* const choice = Cast<USampleChoice>(part);
	const USampleEntryLine* const line = Cast<USampleEntryLine>(part);
	return button ? button->GetCaption() : choice ? choice->GetCaption() : line ? line->GetCaption() : FString();
}

const UWidget* USampleListWindow::FindFocused() const
{
	const UWidget* focused = nullptr;
	WidgetTree->ForEachWidget(
		[&focused](const UWidget* part) { focused = part->HasKeyboardFocus() && !GetCaption(part).IsEmpty() ? part : focused; });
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

USampleEntryLine* USampleListWindow::FindLineInUse() const
{
	USampleEntryLine* inUse = nullptr;
	WidgetTree->ForEachWidget(
		[&inUse](UWidget* part)
		{
			USampleEntryLine* const line = Cast<USampleEntryLine>(part);
			inUse = line && line->HasKeyboardFocus() ? line : inUse;
		});
	return inUse;
}

FReply USampleListWindow::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	USampleEntryLine* const line = FindLineInUse();
	if (line && line->OpenKeyboard(event))
	{
		return FReply::Handled();
	}
	const FReply reply = Super::NativeOnKeyDown(geometry, event);
	// Refreshes the list, because the window's own keys may have changed something.
	SecondsShown = reply.IsEventHandled() ? UntilItLooksAgain : SecondsShown;
	return line && IsForTyping(event) ? FReply::Handled() : reply;
}

TArray<USampleListWindow::FEntry> USampleListWindow::ListNow()
{
	TArray<FEntry> shown = MoveTemp(Entries);
	Entries.Reset();
	ListedInventories.Reset();
	if (IsOpen() && GetBody())
	{
		ListEntries();
		if (Entries.IsEmpty())
		{
			Add(TEXT("There is nothing here"));
		}
	}
	return Exchange(Entries, MoveTemp(shown));
}

const USampleListWindow::FButton* USampleListWindow::FindButton(const TArray<FEntry>& entries, const FString& caption)
{
	for (const FEntry& entry : entries)
	{
		if (const FButton* const button =
				entry.Buttons.FindByPredicate([&caption](const FButton& each) { return each.Caption == caption; }))
		{
			return button;
		}
	}
	return nullptr;
}

void USampleListWindow::Refresh()
{
	if (IsChoosing())
	{
		return;
	}
	SecondsShown = 0.f;
	UPanelWidget* const place = Cast<UPanelWidget>(GetWidgetFromName(TEXT("Entries")));
	const TArray<FEntry> shown = Exchange(Entries, ListNow());
	bool isSame = shown.Num() == Entries.Num();
	for (int32 index = 0; isSame && index < shown.Num(); ++index)
	{
		isSame = Entries[index].LooksLike(shown[index]);
	}
	if (isSame || !place)
	{
		return;
	}
	// Remembers the focus, so that it can be restored in the new list.
	const auto getRow = [place](const UWidget* part) { return place->GetChildIndex(part->GetParent()); };
	const auto getColumn = [](const UWidget* part) { return part->GetParent()->GetChildIndex(part); };
	const UWidget* const focusedPart = FindFocused();
	const FString focused = focusedPart ? GetCaption(focusedPart) : FString();
	const int32 focusedRow = focusedPart ? getRow(focusedPart) : INDEX_NONE;
	const int32 focusedColumn = focusedPart ? getColumn(focusedPart) : INDEX_NONE;
	TSet<FString> oldCaptions;
	TMap<FString, const USampleEntryLine*> written;
	WidgetTree->ForEachWidget(
		[&](const UWidget* part)
		{
			oldCaptions.Add(GetCaption(part));
			if (const USampleEntryLine* const line = Cast<USampleEntryLine>(part); line && line->IsInUse())
			{
				written.Add(line->GetCaption(), line);
			}
		});
	place->ClearChildren();
	for (int32 index = 0; index < Entries.Num(); ++index)
	{
		Show(*place, index);
	}
	WidgetTree->ForEachWidget(
		[&written](UWidget* part)
		{
			USampleEntryLine* const line = Cast<USampleEntryLine>(part);
			if (const USampleEntryLine* const replaced = line ? written.FindRef(line->GetCaption()) : nullptr)
			{
				line->Continue(*replaced);
			}
		});
	LayOutWindow(*this);
	if (shown.IsEmpty() && HasFocusedDescendants())
	{
		// The entries arrived after the window had opened, so the first button gets the focus only now.
		OnPushedToGameUI();
	}
	else if (!focused.IsEmpty())
	{
		// If the focused part is gone, focuses the one in its place. The first button would be risky, because it may stop a machine.
		UWidget* next = nullptr;
		WidgetTree->ForEachWidget(
			[&](UWidget* part)
			{
				const FString caption = GetCaption(part);
				const auto isNearer = [&]
				{
					// Leaves out text fields, because they would take the key that closes the window.
					const bool isInRow =
						getRow(next) == focusedRow && getRow(part) == focusedRow && !part->IsA<USampleEntryLine>();
					return getRow(next) < FMath::Min(focusedRow, getRow(part)) || (isInRow && getColumn(next) < focusedColumn);
				};
				const bool isBetter = !next || caption == focused || (GetCaption(next) != focused && isNearer());
				next = !caption.IsEmpty() && isBetter ? part : next;
			});
		const FString caption = GetCaption(next);
		const bool isOther = caption != focused;
		const FButton* const before = FindButton(shown, focused);
		const FButton* const now = FindButton(Entries, caption);
		const bool goesOn = before && now && !before->Verb.IsEmpty() && before->Verb == now->Verb;
		const bool hasMovedUp = isOther && oldCaptions.Contains(caption) && !goesOn;
		// True if the button has changed without a press of this player, who may be about to press it.
		const bool isPressedByOther = isOther && before && !goesOn && !Exchange(Pressed, FString()).Equals(focused);
		next = next && !hasMovedUp && !isPressedByOther ? next : GetWidgetFromName(TEXT("Close"));
		USampleEntryLine* const line = Cast<USampleEntryLine>(next);
		if (line && !line->IsInUse())
		{
			line->SetKeyboardFocusAndSelectAllText();
		}
		else if (next)
		{
			next->SetUserFocus(GetOwningPlayer());
		}
	}
}

void USampleListWindow::Show(UPanelWidget& place, int32 index)
{
	const FEntry& entry = Entries[index];
	UVerticalBox* const row = WidgetTree->ConstructWidget<UVerticalBox>();
	AddText(*WidgetTree, *row, FText::FromString(entry.Text));
	for (const FButton& each : entry.Buttons)
	{
		USampleEntryButton* const button = WidgetTree->ConstructWidget<USampleEntryButton>();
		button->Init(each.Caption, [this, index, caption = each.Caption] { Press(index, caption); });
		row->AddChild(button);
	}
	if (!entry.Choice.Options.IsEmpty())
	{
		USampleChoice* const choice = WidgetTree->ConstructWidget<USampleChoice>();
		choice->SetCaption(entry.Choice.Caption);
		choice->Offer(entry.Choice.Options,
			[this, index, caption = entry.Choice.Caption](int32 option) { Choose(index, caption, option); });
		choice->Show(entry.Choice.Chosen);
		row->AddChild(choice);
	}
	if (!entry.Line.Caption.IsEmpty())
	{
		USampleEntryLine* const line = WidgetTree->ConstructWidget<USampleEntryLine>();
		line->Init(
			entry.Line, [this, index, caption = entry.Line.Caption](const FString& words) { Take(index, caption, words); });
		USampleEntryButton* const button = WidgetTree->ConstructWidget<USampleEntryButton>();
		button->Init(entry.Line.Caption, [line] { line->IsInUse() ? line->Take() : line->BeginToWrite(); });
		// The button comes first, because the first widget gets the focus. A focused text field would take the key that closes the window.
		row->AddChild(button);
		row->AddChild(line);
	}
	place.AddChild(row);
}

/** Searches from `index` on, because the entry may have moved. Returns null if it is gone. */
template <typename EntryType>
static const EntryType* FindEntry(const TArray<EntryType>& entries, int32 index, TFunctionRef<bool(const EntryType&)> isIt)
{
	for (int32 step = 0; step < entries.Num(); ++step)
	{
		const EntryType& entry = entries[(index + step) % entries.Num()];
		if (isIt(entry))
		{
			return &entry;
		}
	}
	return nullptr;
}

void USampleListWindow::Press(int32 index, const FString& caption)
{
	SecondsShown = UntilItLooksAgain;
	const auto isIt = [&caption](const FButton& button) { return button.Caption == caption; };
	const TArray<FEntry> entries = ListNow();
	if (const FEntry* const entry =
			FindEntry<FEntry>(entries, index, [&](const FEntry& each) { return each.Buttons.ContainsByPredicate(isIt); }))
	{
		const FButton& button = *entry->Buttons.FindByPredicate(isIt);
		Pressed = caption;
		button.Press();
		UWidget* const close = button.Focus == EFocus::Closes ? GetWidgetFromName(TEXT("Close")) : nullptr;
		if (close)
		{
			close->SetUserFocus(GetOwningPlayer());
		}
	}
}

void USampleListWindow::Choose(int32 index, const FString& caption, int32 option)
{
	SecondsShown = UntilItLooksAgain;
	const FString wanted = Entries[index].Choice.Options[option];
	const TArray<FEntry> entries = ListNow();
	const FEntry* const entry =
		FindEntry<FEntry>(entries, index, [&](const FEntry& each) { return each.Choice.Caption == caption; });
	if (!entry)
	{
		return;
	}
	// Prefers the index that the player chose, because several options may have the same name.
	const TArray<FString>& options = entry->Choice.Options;
	const int32 place = options.IsValidIndex(option) && options[option] == wanted ? option : options.Find(wanted);
	place == INDEX_NONE ? Tell(wanted + TEXT(" is no longer available.")) : entry->Choice.Choose(place);
}

void USampleListWindow::Take(int32 index, const FString& caption, const FString& words)
{
	const TArray<FEntry> entries = ListNow();
	if (const FEntry* const entry =
			FindEntry<FEntry>(entries, index, [&](const FEntry& each) { return each.Line.Caption == caption; }))
	{
		const int32 most = entry->Line.MaxLength;
		words.Len() > most ? Tell(FString::Printf(TEXT("The text is too long. The maximum is %d letters."), most))
						   : entry->Line.Take(words);
	}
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
	// Copies the function, because it may rebuild the list and destroy this button.
	const TFunction<void()> press = OnPress;
	press();
}

void USampleEntryLine::Init(const USampleListWindow::FLine& line, const TFunction<void(const FString&)>& take)
{
	Caption = line.Caption;
	Before = line.Text;
	bIsShared = line.IsShared;
	OnTake = take;
	SetText(FText::FromString(Before));
	OnTextCommitted.AddUniqueDynamic(this, &USampleEntryLine::HearLine);
}

void USampleEntryLine::HearLine(const FText&, ETextCommit::Type CommitMethod)
{
	if (CommitMethod == ETextCommit::OnEnter)
	{
		Take();
	}
}

void USampleEntryLine::Continue(const USampleEntryLine& replaced)
{
	SetText(replaced.GetText());
	bIsOutdated = bIsShared && (replaced.bIsOutdated || !Before.Equals(replaced.Before));
}

void USampleEntryLine::Take()
{
	if (Exchange(bIsOutdated, false))
	{
		constexpr int32 MostToRead = 200;
		GetTypedOuter<USampleListWindow>()->Tell(
			FString::Printf(TEXT("Somebody else has written: \"%s\". To replace that with your text, press \"%s\" again."),
				*Before.Left(MostToRead), *Caption));
		return;
	}
	const FString text = GetText().ToString();
	const TFunction<void(const FString&)> take = OnTake;
	// Restores the old text. The new one is shown once the server has answered.
	SetText(FText::FromString(Before));
	if (HasKeyboardFocus())
	{
		// Moves the focus away, so that keys no longer write text.
		GetParent()->GetChildAt(GetParent()->GetChildIndex(this) - 1)->SetUserFocus(GetOwningPlayer());
	}
	take(text);
}
