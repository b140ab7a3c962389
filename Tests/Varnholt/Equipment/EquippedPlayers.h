#pragma once

#include "MovingPlayers.h"

/** Ann uses what she carries, on a line as bad as players have them. */
class FEquippedPlayersTest : public FMovingPlayersTest
{
protected:
	void SetUp() override
	{
		FMovingPlayersTest::SetUp();
		AQPPlayerController* const controller = OnServer->GetQPPlayerController();
		controller->SetRespawnInvulnerabilityTime(0);
		ASSERT_TRUE(Bench.StepUntil([&] { return !controller->IsProtectedFromDamage(); }));
	}

	void SetBadLine() { Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f}); }

	/** Lets time pass, and takes down how far Ann's view has jumped. */
	void Play(float seconds, const FVector& direction = FVector::ZeroVector)
	{
		for (float time = 0; time < seconds; time += Frame)
		{
			const FVector place = Own->GetActorLocation();
			const double speed = Own->GetVelocity().Size();
			Own->AddMovementInput(direction);
			Bench.Step(1, Frame);
			const double way = FVector::Dist(place, Own->GetActorLocation());
			LongestJump = FMath::Max(LongestJump, way - FMath::Max(speed, Own->GetVelocity().Size()) * Frame);
		}
	}
	bool PlayUntil(TFunctionRef<bool()> condition, float atMost = 10.f)
	{
		for (float time = 0; time < atMost && !condition(); time += Frame)
		{
			Play(Frame);
		}
		return condition();
	}

	double LongestJump = 0;
};
