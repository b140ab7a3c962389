#pragma once

#include "Power/QPBuildableCircuitBridge.h"
#include "QPBuildableControlPanelHost.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnControlledBuildablesChanged);

/** Stands between the grid and some buildings, like a switch, and controls those of them that are of its kind. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableControlPanelHost : public AQPBuildableCircuitBridge
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void OnCircuitsRebuilt() override;

	/** Server. Those of the last time that circuits changed; the type must be one that the controlled type belongs to. */
	UFUNCTION(BlueprintPure, Meta = (DeterminesOutputType = "outputType"))
	const TArray<AQPBuildable*>& GetControlledBuildables(TSubclassOf<AQPBuildable> outputType) const;

	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnControlledBuildablesChanged mOnControlledBuildablesChanged;

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void ControlledBuildablesChanged();

private:
	void SearchDownstreamCircuit();

	/** That named "DownstreamConnection". */
	UPROPERTY()
	TObjectPtr<UQPCircuitConnectionComponent> mDownstreamConnection;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mControlledBuildableType;
	UPROPERTY()
	TArray<AQPBuildable*> mControlledBuildables;
};
