#pragma once

#include "Environment/QPEvents.h"
#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPEventSubsystem.generated.h"

class AQPBuildable;

/** Knows which seasonal events are on. */
UCLASS()
class VARNHOLT_API AQPEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPEventSubsystem* Get(const UWorld* world);

	UFUNCTION(BlueprintPure)
	TArray<EEvents> GetCurrentEvents() const { return mCurrentEvents; }

	/** What belongs to a season at the trading post; null where none has it. */
	TSubclassOf<AActor> GetCalendarClassForCurrentEvent() const;
	TSubclassOf<AQPBuildable> GetHubMiniGameClassForCurrentEvent() const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UPROPERTY(Replicated)
	TArray<EEvents> mCurrentEvents;
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, TSubclassOf<AActor>> mBuildableCalendarClass;
	/** That of no event counts whenever there is no other. */
	UPROPERTY(EditDefaultsOnly)
	TMap<EEvents, TSubclassOf<AQPBuildable>> mHubMiniGameClass;
};
