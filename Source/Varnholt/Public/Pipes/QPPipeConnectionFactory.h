#pragma once

#include "Pipes/QPPipeConnectionComponent.h"
#include "QPPipeConnectionFactory.generated.h"

/** Port of a machine. It has its own fluid box, which lies between the pipe and the machine. */
UCLASS()
class VARNHOLT_API UQPPipeConnectionFactory : public UQPPipeConnectionComponent, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return {const_cast<UQPPipeConnectionFactory*>(this)}; }
	/** Empties the fluid box. */
	virtual void OnDisconnectedFrom();

protected:
	UQPPipeConnectionComponent* FindSource(EPipeConnectionType own) override { return this; }

	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	/** In cubic meters. */
	UPROPERTY(EditDefaultsOnly)
	float mFluidBoxVolume = FFluidBox::MINIMUM_VOLUME;
	/** True if this connection adds pressure, so that the fluid flows into the pipe. Only used for outputs. */
	UPROPERTY(EditDefaultsOnly)
	bool mApplyAdditionalPressure = true;
};
