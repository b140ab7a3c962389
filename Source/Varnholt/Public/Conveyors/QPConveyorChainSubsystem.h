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
	float GetServerFactoryTickTime() const { return mServerFactoryTickTime; }
	void AddServerTickTime(float seconds);

	/**
	 * Number of seconds of factory time that this client has simulated. Set to the server's time when the client receives its first
	 * conveyor chain.
	 */
	float GetClientFactoryTickTime() const { return float(mClientTime); }
	void SetClientFactoryTickTime(float seconds) { mClientTime = seconds; }
	/**
	 * Client: returns the time for which the conveyor chains move in a factory step. This is at least `dt`, or 0 if the client has to wait
	 * for the server.
	 */
	float AdvanceClientTime(float dt, bool hasChains);

	/**
	 * Returns the seconds to add to a step of length `dt` in order to get closer to the server's time. Negative if the client is ahead.
	 * Subtracts the returned time from mClientTickDebt.
	 */
	float GetAndConsumeClientTimeDebt(float dt);
	/** Average time between two updates from the server, in seconds of factory time. */
	float GetAverageServerTickDeltaTime() const;
	/** Returns true if the client is further ahead of the server than network delays can explain. */
	bool IsUnusuallyLargeTickDelta() const { return mClientTime - mServerFactoryTickTime > 0.5; }

protected:
	UFUNCTION()
	void OnRep_ServerFactoryTickTime(float previous);

private:
	static constexpr int32 NumDeltas = 255;

	UPROPERTY(ReplicatedUsing = OnRep_ServerFactoryTickTime)
	float mServerFactoryTickTime = 0.f;
	/** Same as mServerFactoryTickTime in double precision. A float gets too inexact after some days. */
	double mServerTime = 0.;
	double mClientTime = 0.;
	/** Seconds that the client is behind the server; negative if it is ahead. */
	float mClientTickDebt = 0.f;
	/** False from the arrival of a server update until the length of the current frame is subtracted from mClientTickDebt. */
	bool mIsFrameInDebt = true;
	/** Ring buffer with one entry for each of the latest server updates: seconds of factory time since the update before it. */
	float mServerFactoryTickDeltas[NumDeltas] = {};
	int32 mNumServerTimesTold = 0;
};
