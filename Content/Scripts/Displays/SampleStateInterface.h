#pragma once

#include "UObject/Interface.h"
#include "SampleStateInterface.generated.h"

UINTERFACE(Blueprintable)
class SAMPLESCRIPTS_API USampleStateInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * What a player holds, wears or drives says itself what the screen tells of it, and so does a building to whoever looks at it, also from
 * afar: a sign has its words. A new one needs nothing but a body for that:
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
	/** "Round 3 of 5, 20 more": the name stands before it. Asked several times a second, at the player's own machine. */
	UFUNCTION(BlueprintImplementableEvent)
	FString TellState() const;
};
