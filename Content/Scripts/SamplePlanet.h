#pragma once

#include "Environment/QPPlanet.h"
#include "SamplePlanet.generated.h"

/**
 * Planet that crosses the sky from one side to the other, again and again.
 *
 * The server rarely sends the position. In between, clients move the planet themselves.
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

	/** Position on its path, from 0 to 1. */
	UPROPERTY(EditAnywhere, Replicated)
	float Share = 0.25f;
	UPROPERTY(Replicated)
	float Speed = 1.f;
	UPROPERTY(Replicated)
	bool IsMoving = true;

private:
	void MoveToPlace();

	/** Seconds for the whole path. */
	UPROPERTY(EditAnywhere)
	float Duration = 3600.f;
	/** Distance from the world's origin, in cm. */
	UPROPERTY(EditAnywhere)
	float Distance = 2'000'000.f;
};
