#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "QPSignificanceServerManager.generated.h"

/** Keeps significance going on a dedicated server, where no window does it once a frame. */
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
