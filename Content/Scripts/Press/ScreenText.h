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
	/** Makes the next call show everything again, and long lists completely. */
	void StartOver()
	{
		Entries.Empty();
		ShowsWholeLists = true;
	}

	/** How texts of one kind appear in the terminal. */
	struct FKind
	{
		/** Name of the texts of this kind. A kind for all other texts of a window has the beginning of the window's name instead. */
		const TCHAR* Name;
		const TCHAR* Heading;
		/** Separates the items of a text that is a list. Each item is shown once. Null for other texts. */
		const TCHAR* Separator = nullptr;
		/** Number of list items after which the rest is only counted. 0 for no limit. */
		int32 MaxItems = 0;
		/** Seconds that a text has to stay before it is shown. */
		float Delay = 0.f;
		/** Seconds for which a text that has left the screen is remembered. Until then, it is not shown again. */
		float Memory = 0.f;
		/**
		 * True if numbers in the text can change all the time. A text in which only numbers have changed is shown again only after a while.
		 */
		bool IsCounting = false;
	};

private:
	/** A paragraph in the terminal. */
	struct FEntry
	{
		const FKind* Kind = nullptr;
		FString Text;
		bool IsCounting = false;
		/** Text with which the entry was last shown. Empty if it was not shown yet. */
		FString Shown;
		float SecondsSinceShown = 0.f;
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
	/** True until a list with MaxItems is shown. */
	bool ShowsWholeLists = false;
};
