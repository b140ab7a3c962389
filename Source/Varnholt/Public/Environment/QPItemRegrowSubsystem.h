#pragma once

#include "Common/QPSubsystem.h"
#include "QPItemRegrowSubsystem.generated.h"

class AQPItemPickup;

/** Lets picked-up items grow back. Runs on the server, and checks a limited number of items once per second. */
UCLASS()
class VARNHOLT_API AQPItemRegrowSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPItemRegrowSubsystem();

	/** Null on clients. */
	static AQPItemRegrowSubsystem* Get(const UObject* worldContext);

	void AddPickup(AQPItemPickup* pickup) { mPickups.Add(pickup); }
	void RemovePickup(AQPItemPickup* pickup) { mPickups.Remove(pickup); }

	void Tick(float dt) override;

private:
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPItemPickup>> mPickups;
	/** Maximum number of pickups that are checked in one tick. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxPerTick = 200;
	int32 mNextPickupIndex = 0;
};
