#include "ScreenText.h"

#include "Misc/PlayerTerminal.h"
#include "PressLine.h"
#include "ScreenReader.h"

#include <algorithm>
#include <iterator>

void LogScreenText(const TCHAR* heading, const FString& text, const FString& logLine)
{
	if (text.IsEmpty())
	{
		return;
	}
	if (IPlayerTerminal* const terminal = IPlayerTerminal::Get())
	{
		terminal->Show(heading, text);
	}
	const FScopedLogOnly scope;
	UE_LOG(LogScreen, Display, TEXT("%s"), *logLine);
}

bool HasOnlyCounted(const FString& before, const FString& after)
{
	const auto isDigit = [](const FString& text, int32 index)
	{ return index < text.Len() && text[index] >= '0' && text[index] <= '9'; };
	const auto getNext = [&isDigit](const FString& text, int32& index)
	{
		// Skips digits and decimal points, because only the text around the numbers is compared.
		while (isDigit(text, index) || (index < text.Len() && text[index] == '.' && isDigit(text, index + 1)))
		{
			++index;
		}
		return index < text.Len() ? text[index++] : TCHAR(0);
	};
	int32 indexBefore = 0, indexAfter = 0;
	TCHAR letter = 1;
	while (letter != 0)
	{
		letter = getNext(before, indexBefore);
		if (letter != getNext(after, indexAfter))
		{
			return false;
		}
	}
	return true;
}

/** Kinds of texts, in the order in which the terminal prints them. The most important ones come last. */
static const FScreenText::FKind Kinds[] = {
	{.Name = TEXT("Keys"), .Heading = TEXT("Keys"), .MaxItems = 2, .Delay = 0.3f, .Memory = 1e9f},
	{.Name = TEXT("Compass"), .Heading = TEXT("Compass"), .Separator = TEXT(", "), .Delay = 0.3f, .Memory = 3.f},
	{.Name = TEXT("Health"), .Heading = TEXT("Health"), .Delay = 0.3f},
	{.Name = TEXT("Radiation"), .Heading = TEXT("Danger")},
	{.Name = TEXT("Gained"), .Heading = TEXT("Got"), .Separator = TEXT("; ")},
	{.Name = TEXT("News"), .Heading = TEXT("News"), .Separator = TEXT(" / ")},
	{.Name = TEXT("Chat"), .Heading = TEXT("Chat"), .Separator = TEXT(" / ")},
	{.Name = TEXT("Subtitle"), .Heading = TEXT("Voice")},
	{.Name = TEXT("Display_State"), .Heading = TEXT("Status"), .Delay = 0.6f, .Memory = 3.f, .IsCounting = true},
	{.Name = TEXT("LookedAt"), .Heading = TEXT("Ahead"), .Delay = 0.3f, .Memory = 3.f},
	{.Name = TEXT("Window"), .Heading = TEXT("Window"), .IsCounting = true},
	{.Name = TEXT("CheatBoard"), .Heading = TEXT("Cheats"), .IsCounting = true},
	// Belts that end at the delivery tower change the numbers of the goal all the time.
	{.Name = TEXT("Display_Goal"), .Heading = TEXT("Goal"), .Delay = 0.3f, .IsCounting = true, .Pause = 60.f},
	{.Name = TEXT("Dead"), .Heading = TEXT("Dead")},
	{.Name = TEXT("Popup"), .Heading = TEXT("Message")},
	// All other windows
	{.Name = TEXT(""), .Heading = TEXT("Menu")},
};

/** Returns the entry in Kinds with this name, or null if there is none. */
static const FScreenText::FKind* FindKindOfText(const FString& name)
{
	const auto* const kind =
		std::find_if(std::begin(Kinds), std::end(Kinds), [&name](const auto& each) { return name == each.Name; });
	return name.IsEmpty() || kind == std::end(Kinds) ? nullptr : kind;
}

static const FScreenText::FKind& FindKindOfWindow(const FString& window)
{
	return *std::find_if(
		std::begin(Kinds), std::end(Kinds), [&window](const auto& each) { return window.StartsWith(each.Name); });
}

void FScreenText::RepeatStatus()
{
	const FKind& status = FindKindOfWindow(TEXT("Display_State"));
	// Show() then adds the status as a new entry, and shows it after the usual delay.
	Entries.RemoveAll([&status](const FEntry& entry) { return entry.Kind == &status; });
}

/** Adds a full stop if the text does not end with a punctuation mark. */
static FString EndSentence(const FString& text)
{
	return text.IsEmpty() || FString(TEXT(".!?:")).Contains(text.Right(1)) ? text : text + TEXT(".");
}

/** Converts texts and buttons on the screen to paragraphs, for players who play in a text terminal. */
class FScreenText::FReader
{
public:
	static TArray<FEntry> Read(const TArray<FScreenLine>& screen)
	{
		FReader reader;
		for (const FScreenLine& line : screen)
		{
			reader.ReadLine(line);
		}
		reader.Entries.StableSort([](const FEntry& a, const FEntry& b) { return a.Kind < b.Kind; });
		return reader.Entries;
	}

private:
	void ReadLine(const FScreenLine& line);
	/** Adds a text. If `kind` has a separator, adds each item of the text separately. */
	void ReadText(const FKind& kind, const FString& text);
	/** Adds the names of the options, and the selected option. */
	void ReadChoice(const FKind& kind, const FScreenPart& choice);

	void Add(const FKind& kind, const FString& text, bool isCounting)
	{
		if (!text.IsEmpty())
		{
			Entries.Add({.Kind = &kind, .Text = text, .IsCounting = isCounting});
		}
	}

	TArray<FEntry> Entries;
};

void FScreenText::FReader::ReadLine(const FScreenLine& line)
{
	using EKind = FScreenPart::EKind;
	const FKind& kind = FindKindOfWindow(line.Window);
	// Changed numbers appear in the terminal only every few seconds, but immediately if the player typed them into a text field.
	const bool hasField = line.Parts.ContainsByPredicate([](const FScreenPart& part) { return part.Kind == EKind::Field; });
	FString words;
	const auto finish = [&] { Add(kind, Exchange(words, FString()).TrimEnd(), kind.IsCounting && !hasField); };
	for (int32 index = 0; index < line.Parts.Num(); ++index)
	{
		const FScreenPart& part = line.Parts[index];
		const FKind* const kindOfText = part.Kind == EKind::Text ? FindKindOfText(part.Name) : nullptr;
		if (kindOfText)
		{
			ReadText(*kindOfText, part.Text);
		}
		else if (part.Kind == EKind::Choice)
		{
			finish();
			ReadChoice(kind, part);
		}
		else if (part.Kind == EKind::Button)
		{
			// A field without a name belongs to the button before it.
			const FScreenPart* const next = line.Parts.IsValidIndex(index + 1) ? &line.Parts[index + 1] : nullptr;
			const bool takesText = next && next->Kind == EKind::Field && next->Name.IsEmpty();
			words += FString::Printf(TEXT("[%s%s] "), *part.Name, takesText ? TEXT(" ...") : TEXT(""));
		}
		else if (part.Kind == EKind::Field)
		{
			// Leaves out the name "Line", which most text fields have. It would tell the player nothing.
			const bool hasName = !part.Name.IsEmpty() && part.Name != TEXT("Line");
			words += hasName ? FString::Printf(TEXT("[%s ...] "), *part.Name) : FString();
			words += part.Text.IsEmpty() ? FString() : FString::Printf(TEXT("\"%s\" "), *part.Text);
		}
		else if (part.Name == TEXT("Objectives") || part.Name == TEXT("Hints"))
		{
			TArray<FString> paragraphs;
			part.Text.ParseIntoArray(paragraphs, TEXT("\n"));
			for (const FString& paragraph : paragraphs)
			{
				words += EndSentence(paragraph);
				finish();
			}
		}
		else
		{
			words += part.Text + (part.Name == TEXT("Title") ? TEXT(": ") : TEXT(" "));
		}
	}
	finish();
}

void FScreenText::FReader::ReadText(const FKind& kind, const FString& text)
{
	TArray<FString> items = {text};
	if (kind.Separator)
	{
		text.ParseIntoArray(items, kind.Separator);
	}
	for (const FString& item : items)
	{
		Add(kind, item, false);
	}
}

void FScreenText::FReader::ReadChoice(const FKind& kind, const FScreenPart& choice)
{
	constexpr int32 FewOptions = 12;
	TArray<FString> names;
	bool hasDetails = false;
	for (const FString& option : choice.Options)
	{
		// An option may have details after a colon.
		int32 end = INDEX_NONE;
		hasDetails |= option.FindChar(':', end);
		names.Add(end == INDEX_NONE ? option : option.Left(end));
	}
	if (hasDetails && names.Num() <= FewOptions)
	{
		for (const FString& option : choice.Options)
		{
			Add(kind, FString::Printf(TEXT("[%s %s]"), *choice.Name, *option), kind.IsCounting);
		}
	}
	else if (!names.IsEmpty())
	{
		const FString more = choice.NumMoreOptions > 0 ? FString::Printf(TEXT(" and %d more"), choice.NumMoreOptions) : FString();
		Add(kind, FString::Printf(TEXT("[%s ...] %s%s"), *choice.Name, *FString::Join(names, TEXT(", ")), *more),
			kind.IsCounting);
	}
	Add(kind, choice.Text.IsEmpty() ? FString() : TEXT("Chosen: ") + choice.Text, false);
}

/** Shows the first items, which are separated by semicolons, and the number of the others. */
static FString ShortenList(const FString& text, int32 maxItems)
{
	TArray<FString> items;
	text.ParseIntoArray(items, TEXT("; "));
	const int32 numHidden = items.Num() - maxItems;
	if (numHidden < 2)
	{
		return text;
	}
	items.SetNum(maxItems);
	items.Add(FString::Printf(TEXT("\"Press\" lists %d more"), numHidden));
	return FString::Join(items, TEXT("; "));
}

void FScreenText::Show(const TArray<FScreenLine>& screen, float realSeconds)
{
	IPlayerTerminal* const terminal = IPlayerTerminal::Get();
	if (!terminal)
	{
		return;
	}
	Compare(FReader::Read(screen), realSeconds);
	if (Exchange(IsCompassKnown, false))
	{
		const FKind* const compass = FindKindOfText(TEXT("Compass"));
		for (FEntry& entry : Entries)
		{
			entry.Shown = entry.Kind == compass ? entry.Text : entry.Shown;
		}
	}
	const FKind& window = FindKindOfWindow(TEXT("Window"));
	const bool hadWindow =
		Exchange(HasWindow, Entries.ContainsByPredicate([&window](const FEntry& entry) { return entry.Kind == &window; }));
	if (hadWindow && !HasWindow)
	{
		terminal->Show(window.Heading, TEXT("Closed"));
	}
	struct FParagraph
	{
		const FKind* Kind;
		FString Text;
	};
	TArray<FParagraph> paragraphs;
	for (FEntry& entry : Entries)
	{
		const bool isDue = entry.Shown.IsEmpty() ? entry.Age >= entry.Kind->Delay : entry.SecondsSinceShown >= entry.Pause;
		if (!entry.IsOnScreen || !isDue || entry.Text.Equals(entry.Shown))
		{
			continue;
		}
		if (entry.Kind->Separator && !paragraphs.IsEmpty() && paragraphs.Last().Kind == entry.Kind)
		{
			paragraphs.Last().Text += entry.Kind->Separator + entry.Text;
		}
		else
		{
			const bool isShort = entry.Kind->MaxItems > 0 && !Exchange(ShowsWholeLists, false);
			paragraphs.Add({entry.Kind, isShort ? ShortenList(entry.Text, entry.Kind->MaxItems) : entry.Text});
		}
		// A player who only waits in a window does not need each step of its numbers.
		entry.Pause = entry.Kind == &window && !entry.Shown.IsEmpty() ? 2 * entry.Pause : entry.Kind->Pause;
		entry.Shown = entry.Text;
		entry.SecondsSinceShown = 0.f;
	}
	const FKind* last = nullptr;
	for (const FParagraph& paragraph : paragraphs)
	{
		terminal->Show(paragraph.Kind == last ? TEXT("") : paragraph.Kind->Heading, paragraph.Text);
		last = paragraph.Kind;
	}
}

void FScreenText::Compare(const TArray<FEntry>& screen, float realSeconds)
{
	for (FEntry& entry : Entries)
	{
		entry.IsOnScreen = false;
		entry.SecondsSinceShown += realSeconds;
	}
	TArray<FEntry> entries;
	for (const FEntry& found : screen)
	{
		const auto isSame = [&found](const FEntry& old)
		{ return !old.IsOnScreen && old.Kind == found.Kind && old.Text.Equals(found.Text); };
		const auto hasCounted = [&found](const FEntry& old)
		{ return !old.IsOnScreen && old.Kind == found.Kind && found.IsCounting && HasOnlyCounted(old.Text, found.Text); };
		FEntry* known = Entries.FindByPredicate(isSame);
		known = known ? known : Entries.FindByPredicate(hasCounted);
		FEntry& entry = entries.Add_GetRef(known ? *known : found);
		entry.Text = found.Text;
		entry.Age += realSeconds;
		entry.Absence = 0.f;
		if (known)
		{
			known->IsOnScreen = true;
		}
		entry.IsOnScreen = true;
	}
	for (FEntry& old : Entries)
	{
		old.Absence += realSeconds;
		if (!old.IsOnScreen && old.Absence < old.Kind->Memory)
		{
			entries.Add(old);
		}
	}
	Entries = MoveTemp(entries);
}
