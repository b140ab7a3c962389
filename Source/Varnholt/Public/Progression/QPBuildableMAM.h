#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Progression/QPResearchManager.h"
#include "QPBuildableMAM.generated.h"

/** Where players do research. All of them show the same: the research belongs to the world. */
UCLASS()
class VARNHOLT_API AQPBuildableMAM : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Also once at the beginning. */
	UFUNCTION(BlueprintImplementableEvent)
	void ResearchStateChanged(EResearchState state);
	UFUNCTION(BlueprintImplementableEvent)
	void OnResearchClaimed(TSubclassOf<UQPSchematic> schematic);

	UFUNCTION(BlueprintPure)
	bool IsSignificant() const { return mIsSignificant; }
	float GetSignificanceRange() override { return mSignificanceRange; }
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 18000.f;

private:
	UFUNCTION()
	void OnResearchStateChanged(EResearchState state) { ResearchStateChanged(state); }

	bool mIsSignificant = false;
};
