#pragma once

#include "Environment/QPPlanet.h"
#include "SamplePlanet.generated.h"

/**
 * Crosses the sky from one side to the other, again and again. The server knows where it is; the others let it go on by themselves until
 * they hear of it again.
 */
UCLASS()
class SAMPLESCRIPTS_API ASamplePlanet : public AQPPlanet
{
	GENERATED_BODY()
public:
	ASamplePlanet();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void Tick(float dt) override;

	/** Along its way, from 0 to 1. */
	UPROPERTY(EditAnywhere, Replicated)
	float Share = 0.25f;
	UPROPERTY(Replicated)
	float Speed = 1.f;
	UPROPERTY(Replicated)
	bool IsMoving = true;

private:
	void MoveToPlace();

	/** Seconds for the whole way. */
	UPROPERTY(EditAnywhere)
	float Duration = 3600.f;
	/** From the middle of the world. */
	UPROPERTY(EditAnywhere)
	float Distance = 2'000'000.f;
};
