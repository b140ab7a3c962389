#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "FoliageInstancedStaticMeshComponent.h"
#include "QPFoliageInstancedSMC.generated.h"

/** Foliage with collision. Physics bodies exist only while a player is near, because a whole world would have too many. */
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
