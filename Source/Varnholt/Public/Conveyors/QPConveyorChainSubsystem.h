#pragma once

#include "Common/QPSubsystem.h"
#include "QPConveyorChainSubsystem.generated.h"

/**
 * Clock of all conveyor chains. FQPConveyorLines manages the chains themselves.
 *
 * The server replicates its factory time. Clients run their own clock a little faster or pause it, so that items are at the same locations
 * as on the server.
 */
UCLASS()
class VARNHOLT_API AQPConveyorChainSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPConveyorChainSubsystem* Get(const UWorld* world);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// Clock. Only changed on the game thread, while no factory worker is running.

	/** Seconds of factory time that the server has simulated. */
	double GetServerFactoryTickTime() const { return mServerFactoryTickTime; }
	void AddServerTickTime(float seconds) { mServerFactoryTickTime += seconds; }

	/** Seconds of factory time that this client has simulated. */
	double GetClientFactoryTickTime() const { return mClientTime; }
	void SetClientFactoryTickTime(double seconds) { mClientTime = seconds; }
	/** Client: returns by how many seconds conveyor belts advance in this step. More than `dt` to catch up with the server, 0 to wait. */
	float AdvanceClientTime(float dt, bool hasChains);

	/** Returns the seconds to add to a step to approach the server's time. Negative if the client is ahead. */
	float GetAndConsumeClientTimeDebt(float dt);
	/** Average number of simulated seconds between two updates from the server. */
	float GetAverageServerTickDeltaTime() const;
	/** Returns true if the client is further ahead of the server than network delays can explain. */
	bool IsUnusuallyLargeTickDelta() const { return mClientTime - mServerFactoryTickTime > 0.5; }

protected:
	UFUNCTION()
	void OnRep_ServerFactoryTickTime(double previous);

private:
	static constexpr int32 NumDeltas = 255;

	UPROPERTY(ReplicatedUsing = OnRep_ServerFactoryTickTime)
	double mServerFactoryTickTime = 0.;
	double mClientTime = 0.;
	/** Seconds that the client is behind the server; negative if it is ahead. */
	float mClientTickDebt = 0.f;
	/** True if AdvanceClientTime was called since the last server update. */
	bool mIsFrameInDebt = true;
	/** Ring buffer with the number of simulated seconds between successive server updates. */
	float mServerFactoryTickDeltas[NumDeltas] = {};
	int32 mNumServerTimesTold = 0;
};
