#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "QPSignificanceServerManager.generated.h"

/** Updates significance on a dedicated server, which has no game window to do so once per frame. */
UCLASS()
class UQPSignificanceServerManager : public UTickableWorldSubsystem
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Tick(float deltaTime) override;
	TStatId GetStatId() const override { return TStatId(); }

private:
	float mTimeSinceUpdate = 0.f;
	float mUpdateInterval = 0.f;
};
