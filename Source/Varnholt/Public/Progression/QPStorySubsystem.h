#pragma once

#include "Framework/QPSubsystem.h"
#include "QPStorySubsystem.generated.h"

class AQPPlayerController;
class UQPMessage;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnMessageFinishedForPlayer, AQPPlayerController*, playerController, UQPMessage*, message);

/** Plays the messages that tell the story, one after the other. */
UCLASS()
class VARNHOLT_API AQPStorySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPStorySubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPStorySubsystem* Get(const UObject* worldContext);

	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnMessageFinishedForPlayer mOnMessageFinishedForPlayerDelegate;
};
