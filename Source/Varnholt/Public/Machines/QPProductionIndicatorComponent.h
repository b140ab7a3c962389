#pragma once

#include "Components/ActorComponent.h"
#include "QPProductionIndicatorComponent.generated.h"

class AQPBuildableFactory;
class UMeshComponent;
enum class EProductionStatus : uint8;

/**
 * The oldest form of the light: the main meshes of a machine show its status themselves. Classes that want it turn its tick on;
 * UQPProductionIndicatorInstanceComponent needs none.
 */
UCLASS()
class VARNHOLT_API UQPProductionIndicatorComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	void OnRegister() override;
	void OnUnregister() override;
	void TickComponent(float dt, ELevelTick tickType, FActorComponentTickFunction* tickFunction) override;
	void ResetIndicatorStatus() { mLastStatus = {}; }

private:
	/** Null in a preview. */
	UPROPERTY()
	TObjectPtr<AQPBuildableFactory> mOuterFactory;
	UPROPERTY()
	TArray<TObjectPtr<UMeshComponent>> mMeshes;
	// As last shown.
	EProductionStatus mLastStatus{};
	bool mLastHasPower = false;
};
