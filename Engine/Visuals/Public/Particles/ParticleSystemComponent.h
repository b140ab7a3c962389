#pragma once

#include "Components/FXSystemComponent.h"
#include "Particles/ParticleSystem.h"
#include "ParticleSystemComponent.generated.h"

UCLASS()
class ENGINE_API UParticleSystemComponent : public UFXSystemComponent
{
	GENERATED_BODY()

public:
	void SetTemplate(UParticleSystem* system);
	UFXSystemAsset* GetFXSystemAsset() const override { return Template; }
	void ActivateSystem(bool flagAsJustAttached = false) { Activate(flagAsJustAttached); }
	void DeactivateSystem() { Deactivate(); }

	/** Sets the minimum significance that emitters need to be shown. Any thread, while no other thread uses the component. */
	void SetRequiredSignificance(EParticleSignificanceLevel level) { RequiredSignificance = level; }
	virtual bool ShouldManageSignificance() const { return bManageSignificance; }

	UPROPERTY()
	TObjectPtr<UParticleSystem> Template;
	UPROPERTY()
	uint8 bManageSignificance : 1 = false;
	uint8 bIsManagingSignificance : 1 = false;
	uint8 bWasManagingSignificance : 1 = false;

private:
	EParticleSignificanceLevel RequiredSignificance = EParticleSignificanceLevel::Low;
};
