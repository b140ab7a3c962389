#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "QPVertexAnimationNotifySubsystem.generated.h"

class UQPAnimatedMachineMesh;

/** Updates the sounds and effects of machines near the player at this computer, less often for distant machines. */
UCLASS()
class VARNHOLT_API UVertexAnimationNotifySubsystem : public UTickableWorldSubsystem
{
	GENERATED_BODY()
public:
	void AddRelevantComponent(UQPAnimatedMachineMesh* mesh) { mRelevantProxies.AddUnique(mesh); }
	void RemoveRelevantComponent(UQPAnimatedMachineMesh* mesh) { mRelevantProxies.RemoveSwap(mesh); }

	void Tick(float deltaTime) override;
	TStatId GetStatId() const override { return TStatId(); }

private:
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPAnimatedMachineMesh>> mRelevantProxies;
};
