#pragma once

#include "UObject/Object.h"
#include "QPWorldEventBehavior.generated.h"

class AQPWorldEventActor;

/** A part of what happens during a world event. Each behavior is a class in the game's `Content` folder. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPWorldEventBehavior : public UObject
{
	GENERATED_BODY()
public:
	// Called on the server when the event starts or ends, and on clients when they receive its new state

	UFUNCTION(BlueprintImplementableEvent)
	void OnEventStarted();
	UFUNCTION(BlueprintImplementableEvent)
	void OnEventEnded();

	UPROPERTY(BlueprintReadOnly, Transient)
	TObjectPtr<AQPWorldEventActor> mWorldEventActor;
};
