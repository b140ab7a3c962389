#pragma once

#include "Framework/QPSubsystem.h"
#include "QPConveyorChainSubsystem.generated.h"

/**
 * The clock of all chains of conveyors. FQPConveyorLines joins them.
 *
 * The server tells its factory time, and clients run theirs a little faster or halt it, so that items lie at the same places
 * everywhere.
 */
UCLASS()
class VARNHOLT_API AQPConveyorChainSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPConveyorChainSubsystem* Get(const UWorld* world);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// The clock. Game thread, between the passes of the factory.

	/** Seconds of factory time that the server has simulated. */
	float GetServerFactoryTickTime() const { return mServerFactoryTickTime; }
	void AddServerTickTime(float seconds);

	/** Seconds that this client has simulated. It begins with the server's time when there is the first line to move. */
	float GetClientFactoryTickTime() const { return float(mClientTime); }
	void SetClientFactoryTickTime(float seconds) { mClientTime = seconds; }
	/** How far chains move in a step of the factory at this client: as much as the step, more to catch up, or 0 to wait. */
	float AdvanceClientTime(float dt, bool hasChains);

	/** What the client has to add to its step, or to leave out, to come nearer to the server. Counts it as done. */
	float GetAndConsumeClientTimeDebt(float dt);
	/** How much time passes between two messages of the server. */
	float GetAverageServerTickDeltaTime() const;
	/** The client is so far ahead that something else must be wrong. */
	bool IsUnusuallyLargeTickDelta() const { return mClientTime - mServerFactoryTickTime > 0.5; }

protected:
	UFUNCTION()
	void OnRep_ServerFactoryTickTime(float previous);

private:
	static constexpr int32 NumDeltas = 255;

	UPROPERTY(ReplicatedUsing = OnRep_ServerFactoryTickTime)
	float mServerFactoryTickTime = 0.f;
	/** Exact also after days. */
	double mServerTime = 0.;
	double mClientTime = 0.;
	/** By how much the client is behind. */
	float mClientTickDebt = 0.f;
	/** The latest differences between times that the server told, the oldest overwritten first. */
	float mServerFactoryTickDeltas[NumDeltas] = {};
	int32 mNumServerTimesTold = 0;
};
