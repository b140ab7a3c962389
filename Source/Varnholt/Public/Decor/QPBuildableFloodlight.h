#pragma once

#include "Decor/QPBuildableLightSource.h"
#include "QPBuildableFloodlight.generated.h"

/** A lamp that tilts: who builds it says how far. */
UCLASS()
class VARNHOLT_API AQPBuildableFloodlight : public AQPBuildableLightSource
{
	GENERATED_BODY()
public:
	/** The component that tilts. */
	static const FName FIXTURE_COMPONENT_NAME;
	static constexpr int32 MostFixtureAngle = 60;

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Degrees. Before it begins to play. */
	void SetFixtureAngle(int32 angle) { mFixtureAngle = FMath::Clamp(angle, 0, MostFixtureAngle); }
	int32 GetFixtureAngle() const { return mFixtureAngle; }
	/** Tilts the fixture of a building or of its preview, if it has one. */
	static void TiltFixture(const AActor& actor, int32 angle);

protected:
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	int32 mFixtureAngle = 30;
};
