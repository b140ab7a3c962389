#pragma once

#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "QPVehicleSubsystem.generated.h"

class AQPVehicle;

/**
 * Knows all vehicles of the world, and gives physics only to those near a player.
 *
 * The server works with it; clients know the vehicles that they have.
 */
UCLASS()
class VARNHOLT_API AQPVehicleSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPVehicleSubsystem();
	void Tick(float deltaSeconds) override;
	bool ShouldSave_Implementation() const override { return true; }

	static AQPVehicleSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPVehicleSubsystem* Get(const UObject* worldContext);

	/** Vehicles come by themselves when they begin to play, and go when they are destroyed. */
	void AddVehicle(AQPVehicle* vehicle);
	void RemoveVehicle(AQPVehicle* vehicle);
	const TArray<TObjectPtr<AQPVehicle>>& GetVehicles() const { return mVehicles; }

	/** Beyond that distance from all players, the vehicle loses its physics. It has to come nearer to get them back. */
	float GetEffectiveSimulationDistance(const AQPVehicle* vehicle) const;
	/** Squared; very large while nobody plays. */
	float FindClosestPlayerSq(const AQPVehicle* vehicle) const;

private:
	void TickVehicleSimulation();

	/** How many vehicles get a look in one frame. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxVehicleIterationsPerTick = 10;
	/** The one that had the last look. */
	int32 mVehicleSimulationIndex = 0;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPVehicle>> mVehicles;
};
