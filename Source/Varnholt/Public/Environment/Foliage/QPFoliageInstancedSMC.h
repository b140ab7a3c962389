#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "FoliageInstancedStaticMeshComponent.h"
#include "QPFoliageInstancedSMC.generated.h"

/** Plants that can be hit, with bodies only while a player is near: all of a world's would be too many. */
UCLASS()
class VARNHOLT_API UQPFoliageInstancedSMC : public UFoliageInstancedStaticMeshComponent, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GainedNetSignificance_Implementation() override;
	void LostNetSignificance_Implementation() override;

protected:
	void OnRegister() override;
	void OnUnregister() override;
	bool ShouldCreatePhysicsState() const override;

private:
	void WaitForPlayers();
	virtual bool ShouldRegisterToSignificanceManager() const;

	bool mIsNetSignificant = false;
};
