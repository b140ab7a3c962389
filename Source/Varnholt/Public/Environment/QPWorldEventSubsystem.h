#pragma once

#include "Common/QPSubsystem.h"
#include "QPWorldEventSubsystem.generated.h"

class AQPWorldEventActor;

/** Starts the events that are placed in the maps of the world. */
UCLASS()
class VARNHOLT_API AQPWorldEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPWorldEventSubsystem* Get(const UWorld* world);
	void BeginPlay() override;

	/**
	 * Server only. Starts a random inactive event.
	 * @param bIncludeManual   also allows events that never start automatically
	 * @return null if there is no such event
	 */
	UFUNCTION(BlueprintCallable)
	AQPWorldEventActor* TriggerRandomWorldEvent(bool bIncludeManual);
	/** True if a random event starts every mAutomaticInterval seconds. */
	UFUNCTION(BlueprintPure)
	bool IsAutomaticWorldEventsEnabled() const { return mAllowAutomaticWorldEvents; }

private:
	UPROPERTY(EditDefaultsOnly)
	bool mAllowAutomaticWorldEvents = false;
	/** Seconds between two automatic events. */
	UPROPERTY(EditDefaultsOnly)
	float mAutomaticInterval = 1800.f;
};
