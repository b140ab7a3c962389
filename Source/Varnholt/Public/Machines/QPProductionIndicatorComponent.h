#pragma once

#include "Components/ActorComponent.h"
#include "QPProductionIndicatorComponent.generated.h"

class AQPBuildableFactory;
class UMeshComponent;
enum class EProductionStatus : uint8;

/**
 * Old version of the status light, which colors the main meshes of a machine. Classes that use it have to enable its tick.
 * UQPProductionIndicatorInstanceComponent has replaced it and needs no tick.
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
	/** Null if this component belongs to a building preview. */
	UPROPERTY()
	TObjectPtr<AQPBuildableFactory> mOuterFactory;
	UPROPERTY()
	TArray<TObjectPtr<UMeshComponent>> mMeshes;
	EProductionStatus mLastStatus{};
	bool mLastHasPower = false;
};
