// What buildings tell whoever looks at them.

#include "Buildables/QPBuildable.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableJumppad.h"
#include "Power/QPCircuitConnectionComponent.h"

namespace
{
	/** "3 more wires fit", or a number for each of its ends. */
	FString TellFreeWires(const AQPBuildable* pole)
	{
		TArray<FString> numbers;
		pole->ForEachComponent<UQPCircuitConnectionComponent>(false, [&numbers](const UQPCircuitConnectionComponent* end)
			{ numbers.Add(FString::FromInt(end->GetNumFreeConnections())); });
		const FString text = FString::Join(numbers, TEXT(" and "));
		return text + (text == TEXT("1") ? TEXT(" more wire fits") : TEXT(" more wires fit"));
	}
	const FScriptBodyRegistration Pole(TEXT("Pole.TellState"), MakeScriptBody(&TellFreeWires));

	// How many charges a pad has, only the server knows.
	const FScriptBodyRegistration SpringPad(
		TEXT("SpringPad.TellState"), MakeScriptBody(
										 [](const AQPBuildableJumppad* pad)
										 {
											 return FString(pad->HasPowerForLaunch() ? TEXT("throws whoever steps on it")
															: pad->HasPower()        ? TEXT("gathers power for the next throw")
																					 : TEXT("has no power"));
										 }));
}
