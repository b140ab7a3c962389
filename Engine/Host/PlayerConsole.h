#pragma once

#include "Console.h"
#include "Misc/PlayerTerminal.h"
#include "Terminal.h"

/** The console of somebody who plays in a terminal. Prints what is meant for players, and writes the complete log to a file. */
class FPlayerConsole final : public FConsole, public IPlayerTerminal
{
public:
	FPlayerConsole();
	~FPlayerConsole() override;

	bool ReadLine(FString& outLine) override { return Terminal.ReadLine(outLine); }
	bool HasEnded() override { return Terminal.HasEnded(); }
	void Show(const FString& heading, const FString& text) override { Terminal.Print(heading, text); }

	/** Called for each line of the log, and for answers of console commands, which have no category. */
	void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override;
	bool CanBeUsedOnAnyThread() const override { return true; }

private:
	FTerminal Terminal;
};
