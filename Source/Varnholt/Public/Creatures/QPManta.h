#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPManta.generated.h"

/** A large animal high in the sky, out of reach. Its Blueprint class moves it while a player is near enough to see it. */
UCLASS(Blueprintable)
class VARNHOLT_API AQPManta : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	void GainedSignificance_Implementation() override { mIsSignificant = true; }
	void LostSignificance_Implementation() override { mIsSignificant = false; }
	float GetSignificanceRange() override { return mSignificanceRange; }

protected:
	UPROPERTY(BlueprintReadOnly, Transient)
	bool mIsSignificant = false;

private:
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 100000.f;
};
