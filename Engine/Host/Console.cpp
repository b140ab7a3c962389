#include "Console.h"

#include "Containers/StringConv.h"
#include "Logging/LogOutputs.h"
#include "PlayerConsole.h"
#include "StandardInput.h"

#include <cstdio>

namespace
{
	/** Console that prints the log, for scripts, services and everybody who wants to read it. */
	class FLogConsole final : public FConsole
	{
	public:
		FLogConsole() { UE::Logging::StartOutputs(); }

		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName&) override
		{
			printf("%s\n", TCHAR_TO_UTF8(text));
			fflush(stdout);
		}
		bool ReadLine(FString& outLine) override { return Input.ReadLine(outLine); }
		bool HasEnded() override { return Input.HasEnded(); }

	private:
		FStandardInput Input;
	};
}

TUniquePtr<FConsole> FConsole::Start(bool isServer)
{
	if (isServer || UE::Logging::IsFileRequested() || !FTerminal::IsAvailable())
	{
		return MakeUnique<FLogConsole>();
	}
	return MakeUnique<FPlayerConsole>();
}
