#pragma once

#include "Power/QPBuildableCircuitBridge.h"
#include "QPBuildableControlPanelHost.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnControlledBuildablesChanged);

/** Connects the power grid to a separate circuit, and controls the buildings of one type in that circuit. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableControlPanelHost : public AQPBuildableCircuitBridge
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void OnCircuitsRebuilt() override;

	/** Returns the buildings that this panel controls. Server only. `outputType` has to be mControlledBuildableType or a parent class. */
	UFUNCTION(BlueprintPure, Meta = (DeterminesOutputType = "outputType"))
	const TArray<AQPBuildable*>& GetControlledBuildables(TSubclassOf<AQPBuildable> outputType) const;

	/** Server: broadcast when the list of controlled buildings may have changed. */
	UPROPERTY(BlueprintAssignable)
	FOnControlledBuildablesChanged mOnControlledBuildablesChanged;

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void ControlledBuildablesChanged();

private:
	void SearchDownstreamCircuit() const;

	/** Connection with the name "DownstreamConnection". Null on clients. */
	UPROPERTY()
	TObjectPtr<UQPCircuitConnectionComponent> mDownstreamConnection;
	/** If this is null, the panel controls nothing. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildable> mControlledBuildableType;
	/** Empty until GetControlledBuildables is called. */
	UPROPERTY()
	mutable TArray<AQPBuildable*> mControlledBuildables;
	mutable bool mIsSearchNeeded = false;
};
