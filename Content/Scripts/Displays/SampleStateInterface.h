#pragma once

#include "UObject/Interface.h"
#include "SampleStateInterface.generated.h"

UINTERFACE(Blueprintable)
class SAMPLESCRIPTS_API USampleStateInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * Provides the state text of a tool, piece of equipment, vehicle or building. The screen shows it to the user, and for a building to
 * players who look at it. A new object only has to name a function:
 *
 *	"BP_Lantern": {
 *		"parent": "QPEquipment",
 *		"interfaces": ["SampleStateInterface"],
 *		"events": { "TellState": "Lantern.TellState" }
 *	}
 *
 *	const FScriptBodyRegistration TellState(
 *		TEXT("Lantern.TellState"), MakeScriptBody([](const AQPLantern* lantern) { return FString(TEXT("oil for 5 minutes")); }));
 */
class SAMPLESCRIPTS_API ISampleStateInterface
{
	GENERATED_BODY()
public:
	/** Returns the text after the object's name, such as "Round 3 of 5, 20 more". Called several times per second on the client. */
	UFUNCTION(BlueprintImplementableEvent)
	FString TellState() const;
};
