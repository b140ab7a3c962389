#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Progression/QPResearchManager.h"
#include "QPBuildableMAM.generated.h"

/** Building where players do research. All buildings of this class show the same research, because players share it. */
UCLASS()
class VARNHOLT_API AQPBuildableMAM : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/** Called when the research state changes, and once in BeginPlay(). */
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
