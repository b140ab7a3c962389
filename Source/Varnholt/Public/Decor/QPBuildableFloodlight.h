#pragma once

#include "Decor/QPBuildableLightSource.h"
#include "QPBuildableFloodlight.generated.h"

/** A floodlight. Players choose its tilt when they build it. */
UCLASS()
class VARNHOLT_API AQPBuildableFloodlight : public AQPBuildableLightSource
{
	GENERATED_BODY()
public:
	/** Name of the component that tilts. */
	static const FName FIXTURE_COMPONENT_NAME;
	static constexpr int32 MostFixtureAngle = 60;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Sets the tilt in degrees. Has to be called before BeginPlay. */
	void SetFixtureAngle(int32 angle) { mFixtureAngle = FMath::Clamp(angle, 0, MostFixtureAngle); }
	int32 GetFixtureAngle() const { return mFixtureAngle; }
	/** Tilts the fixture of a building or of its preview. Does nothing if the actor has no fixture. */
	static void TiltFixture(const AActor& actor, int32 angle);

protected:
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	int32 mFixtureAngle = 30;
};
