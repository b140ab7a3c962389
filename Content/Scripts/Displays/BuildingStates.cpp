// What buildings tell whoever looks at them.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableJumppad.h"

namespace
{
	// How many charges a pad has, only the server knows.
	const FScriptBodyRegistration SpringPad(TEXT("SpringPad.TellState"),
		MakeScriptBody(
			[](const AQPBuildableJumppad* pad)
			{
				return FString(pad->HasPowerForLaunch() ? TEXT("throws whoever steps on it")
							   : pad->HasPower()        ? TEXT("gathers power for the next throw")
														: TEXT("has no power"));
			}));
}
