#pragma once

#include "Environment/QPEvents.h"
#include "Framework/QPSubsystem.h"
#include "QPEventSubsystem.generated.h"

/** Knows which seasonal events are on. */
UCLASS()
class VARNHOLT_API AQPEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPEventSubsystem* Get(const UWorld* world);

	UFUNCTION(BlueprintPure)
	TArray<EEvents> GetCurrentEvents() const { return mCurrentEvents; }

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UPROPERTY(Replicated)
	TArray<EEvents> mCurrentEvents;
};
