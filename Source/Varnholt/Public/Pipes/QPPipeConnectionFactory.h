#pragma once

#include "Pipes/QPPipeConnectionComponent.h"
#include "QPPipeConnectionFactory.generated.h"

/** A machine's port. It has a box of its own, which stands in the network between the pipe and the machine. */
UCLASS()
class VARNHOLT_API UQPPipeConnectionFactory : public UQPPipeConnectionComponent, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return {const_cast<UQPPipeConnectionFactory*>(this)}; }
	/** The pipe has gone, and with it the fluid. */
	virtual void OnDisconnectedFrom();

protected:
	UQPPipeConnectionComponent* FindSource(EPipeConnectionType own) override { return this; }

	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	/** Cubic metres. */
	UPROPERTY(EditDefaultsOnly)
	float mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	/** An output presses the fluid into the pipe. */
	UPROPERTY(EditDefaultsOnly)
	bool mApplyAdditionalPressure = true;
};
