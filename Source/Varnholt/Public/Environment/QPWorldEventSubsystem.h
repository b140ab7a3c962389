#pragma once

#include "Framework/QPSubsystem.h"
#include "QPWorldEventSubsystem.generated.h"

class AQPWorldEventActor;

/** Starts the events that maps have placed in the world. */
UCLASS()
class VARNHOLT_API AQPWorldEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPWorldEventSubsystem* Get(const UWorld* world);
	void BeginPlay() override;

	/**
	 * Server: one of those that rest.
	 * @param bIncludeManual   also one that never begins by chance
	 * @return null when there is none
	 */
	UFUNCTION(BlueprintCallable)
	AQPWorldEventActor* TriggerRandomWorldEvent(bool bIncludeManual);
	/** Whether they also begin by themselves. */
	UFUNCTION(BlueprintPure)
	bool IsAutomaticWorldEventsEnabled() const { return mAllowAutomaticWorldEvents; }

private:
	UPROPERTY(EditDefaultsOnly)
	bool mAllowAutomaticWorldEvents = false;
	/** Seconds from one that began by itself to the next. */
	UPROPERTY(EditDefaultsOnly)
	float mAutomaticInterval = 1800.f;
};
