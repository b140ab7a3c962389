#pragma once

#include "Framework/QPSubsystem.h"
#include "QPItemRegrowSubsystem.generated.h"

class AQPItemPickup;

/** Lets picked-up items grow back, on the server: looks at a few of them once a second. */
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
	/** How many are looked at in a tick. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxPerTick = 200;
	int32 mNextPickupIndex = 0;
};
