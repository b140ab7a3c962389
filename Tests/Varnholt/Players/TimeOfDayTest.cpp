#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPHealthComponent.h"
#include "JoinedPlayers.h"

namespace
{
	class TimeOfDay : public FJoinedPlayersTest
	{
	protected:
		AQPTimeOfDaySubsystem& Clock = *AQPTimeOfDaySubsystem::Get(Bench.Server.GetWorld());

		void SetHour(float hour) const { Clock.SetDaySeconds(hour * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR); }
	};
}

TEST_F(TimeOfDay, GoesRoundThroughDayAndNight)
{
	const float second = 1 / AQPTimeOfDaySubsystem::SECONDS_PER_HOUR;
	const struct
	{
		float Hour;
		bool IsDay;
		float DayPct;
		float NightPct;
	} moments[] = {{0, false, 0, 1}, {6, false, 0, 0}, {6 + second, true, 0, 0}, {9, true, 0.7071f, 0}, {12, true, 1, 0},
		{18, false, 0, 0}, {21, false, 0, 0.7071f}};
	for (const auto& moment : moments)
	{
		SetHour(moment.Hour);
		EXPECT_EQ(Clock.IsDay(), moment.IsDay) << moment.Hour;
		EXPECT_NEAR(Clock.GetDayPct(), moment.DayPct, 0.001f) << moment.Hour;
		EXPECT_NEAR(Clock.GetNightPct(), moment.NightPct, 0.001f) << moment.Hour;
	}
	SetHour(13.51f);
	EXPECT_EQ(Clock.GetHours(), 13);
	EXPECT_EQ(Clock.GetMinutes(), 30);
	EXPECT_NEAR(Clock.GetSeconds(), 36, 0.1f);

	// A day and a night take 12 hours of game time each, in the real minutes that are set for them.
	const auto getPassedIn = [&](float hour)
	{
		SetHour(hour);
		const float before = Clock.GetDaySeconds();
		const double start = Bench.Server->GetTimeSeconds();
		Bench.Step(64);
		return (Clock.GetDaySeconds() - before) / float(Bench.Server->GetTimeSeconds() - start);
	};
	EXPECT_NEAR(getPassedIn(8), 12 * 60 / Clock.GetDayLength(), 0.1f);
	EXPECT_NEAR(getPassedIn(20), 12 * 60 / Clock.GetNightLength(), 0.1f);
	// Very small steps add up, too: short frames in a very slow night.
	SetHour(20);
	Clock.SetTimeSpeedMultiplier(0.001f);
	const float before = Clock.GetDaySeconds();
	Bench.Step(1280, 1.f / 128);
	EXPECT_NEAR(Clock.GetDaySeconds() - before, 10 * 0.001f * 12 * 60 / Clock.GetNightLength(), 0.1f);
	Clock.SetTimeSpeedMultiplier(1);

	const int32 days = Clock.GetPassedDays();
	SetHour(23.999f);
	Bench.Step(64);
	EXPECT_EQ(Clock.GetPassedDays(), days + 1);
	EXPECT_EQ(Clock.GetNumberOfDaysSinceLastDeath(), 1);
	EXPECT_EQ(Clock.GetHours(), 0);
}

TEST_F(TimeOfDay, IsReplicatedToJoiningPlayers)
{
	SetHour(20);
	const AQPTimeOfDaySubsystem* const copy = AQPTimeOfDaySubsystem::Get(Join(TEXT("Ann")).GetWorld());
	const float minute = AQPTimeOfDaySubsystem::SECONDS_PER_MINUTE;
	EXPECT_NEAR(copy->GetDaySeconds(), Clock.GetDaySeconds(), minute);
	SetHour(23.99f);
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetPassedDays() == Clock.GetPassedDays() && copy->GetHours() == 0; }));
	EXPECT_NEAR(copy->GetDaySeconds(), Clock.GetDaySeconds(), minute);
	EXPECT_EQ(copy->GetPassedDays(), 1);
}

TEST_F(TimeOfDay, DayCountIsTheSameForAllPlayers)
{
	const AQPTimeOfDaySubsystem* const copy = AQPTimeOfDaySubsystem::Get(Join(TEXT("Ann")).GetWorld());
	for (const float delay : {0.f, 0.02f, 0.05f, 0.15f})
	{
		Bench.Network.SetConditions({.Delay = delay});
		for (int32 night = 0; night < 4; ++night)
		{
			SetHour(23.9f);
			Clock.ForceReplicateTimeToClients();
			const int32 days = Clock.GetPassedDays();
			ASSERT_TRUE(Bench.StepUntil([&] { return Clock.GetPassedDays() == days + 1; }));
			Bench.Settle(32);
			EXPECT_EQ(copy->GetPassedDays(), days + 1) << delay;
		}
	}
	EXPECT_EQ(copy->GetNumberOfDaysSinceLastDeath(), copy->GetPassedDays());
	FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetHealthComponent()->Kill();
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetNumberOfDaysSinceLastDeath() == 0; }));
}
