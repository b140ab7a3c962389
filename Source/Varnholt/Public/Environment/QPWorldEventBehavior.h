#pragma once

#include "UObject/Object.h"
#include "QPWorldEventBehavior.generated.h"

class AQPWorldEventActor;

/** One of the things that happen during a world event. Content has a class for each. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPWorldEventBehavior : public UObject
{
	GENERATED_BODY()
public:
	// On each machine.

	UFUNCTION(BlueprintImplementableEvent)
	void OnEventStarted();
	UFUNCTION(BlueprintImplementableEvent)
	void OnEventEnded();

	/** The event that it belongs to. */
	UPROPERTY(BlueprintReadOnly, Transient)
	TObjectPtr<AQPWorldEventActor> mWorldEventActor;
};
