#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

struct FScreenLine;

/** Logs a text, and shows it under its heading to somebody who plays in a terminal. Does nothing if the text is empty. */
void LogScreenText(const TCHAR* heading, const FString& text, const FString& logLine);

/** Returns true if the texts only differ in their numbers. */
bool HasOnlyCounted(const FString& before, const FString& after);

/** Shows the screen in the player's terminal: only what is new, and without the names of widgets. */
class FScreenText
{
public:
	/** Has to be called in each frame, with everything on the screen. Does nothing if nobody plays in a terminal. */
	void Show(const TArray<FScreenLine>& screen, float realSeconds);
	/** Makes the next call show everything again except the compass if it is known, and long lists completely. */
	void StartOver(bool isCompassKnown)
	{
		Entries.Empty();
		IsCompassKnown = isCompassKnown;
		ShowsWholeLists = true;
	}

	/**
	 * Makes the next change of each number appear immediately, because it may be the result of a command. Kinds with a longer pause than
	 * usual keep it.
	 */
	void ExpectChange()
	{
		for (FEntry& entry : Entries)
		{
			if (entry.Kind->Pause <= PauseOfNumbers)
			{
				entry.SecondsSinceShown = entry.Pause = PauseOfNumbers;
			}
		}
	}

	/** Shows the status again, even if it stays the same. After a turn, it tells whether there is room for the building. */
	void RepeatStatus();

	/** A kind of text, such as "Chat" or "Health", and how it appears in the terminal. */
	struct FKind
	{
		/** Name of a text widget, or beginning of a window's class name. */
		const TCHAR* Name;
		const TCHAR* Heading;
		/** Separator between the items of a list. Null if the text is not a list. */
		const TCHAR* Separator = nullptr;
		/** Maximum number of items in a text that is separated by semicolons. The rest is only counted. 0 for no limit. */
		int32 MaxItems = 0;
		/** Seconds that a text has to stay on the screen before the terminal shows it. */
		float Delay = 0.f;
		/** If a text returns to the screen within this number of seconds, the terminal does not repeat it. */
		float Memory = 0.f;
		/** True if the text contains numbers that change often. The terminal repeats such changes only every few seconds. */
		bool IsCounting = false;
		/** Seconds between two paragraphs that only differ in their numbers. */
		float Pause = PauseOfNumbers;
	};

private:
	/** Usual value of FKind::Pause. */
	static constexpr float PauseOfNumbers = 15.f;

	/** A paragraph in the terminal. */
	struct FEntry
	{
		const FKind* Kind = nullptr;
		FString Text;
		bool IsCounting = false;
		/** Text with which the entry was last shown. Empty if it was not shown yet. */
		FString Shown;
		float SecondsSinceShown = 0.f;
		/** Seconds until changed numbers are shown again. Doubles each time in a window, until the next command. */
		float Pause = PauseOfNumbers;
		float Age = 0.f;
		/** Seconds since the entry has left the screen. */
		float Absence = 0.f;
		bool IsOnScreen = true;
	};
	class FReader;

	/** Updates Entries from the texts that are on the screen now. */
	void Compare(const TArray<FEntry>& screen, float realSeconds);

	TArray<FEntry> Entries;
	bool HasWindow = false;
	/** If true, the next call of Show only remembers what the compass shows. */
	bool IsCompassKnown = false;
	/** If true, the next list ignores MaxItems. */
	bool ShowsWholeLists = false;
};
