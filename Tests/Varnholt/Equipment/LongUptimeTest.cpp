#include "Equipment/Weapons/QPChargedWeapon.h"
#include "EquippedPlayers.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"

using LongUptime = FEquippedPlayersTest;

/** Dedicated servers run for months. A float then has steps of a second or more. */
TEST_F(LongUptime, DoesNotDistortWeaponChargeOrPowerGraphs)
{
	Give(TEXT("Equipment/Ammo_StickyBomb"), 9);
	AQPChargedWeapon* const thrower = Wear<AQPChargedWeapon>(TEXT("Equipment/Desc_BombThrower"));
	UQPPowerConnectionComponent* ends[2];
	const TCHAR* const buildings[] = {TEXT("Power/Build_LowPole"), TEXT("Lights/Build_CeilingLamp")};
	for (int32 index = 0; index < 2; ++index)
	{
		AQPBuildable* const building = Bench.Server->SpawnActor<AQPBuildable>(
			LoadSample<AActor>(buildings[index]), FVector(3000, index * 1000, 0), FRotator::ZeroRotator);
		ends[index] = building->FindComponentByClass<UQPPowerConnectionComponent>();
	}
	AQPBuildableWire* const wire = Bench.Server->SpawnActor<AQPBuildableWire>(LoadSample<AActor>(TEXT("Power/Build_PowerLine")));
	ASSERT_TRUE(wire->Connect(ends[0], ends[1]));
	Play(1);
	ASSERT_TRUE(ends[0]->GetPowerCircuit());
	const auto getGraph = [&]
	{
		FPowerCircuitStats stats;
		ends[0]->GetPowerCircuit()->GetStats(stats);
		return stats;
	};

	const struct
	{
		const char* Name;
		float Expected;
		float Tolerance;
		TFunction<float()> Measure;
	} cases[] = {
		{"charge of a throw after 0.6 of 1.5 s", 0.4f, 0.1f,
			[&]
			{
				EXPECT_TRUE(PlayUntil([&] { return thrower->GetCurrentAmmo() > 0; }));
				Play(0.5f);
				Press(EDefaultEquipmentAction::PrimaryFire);
				EXPECT_TRUE(PlayUntil([&] { return thrower->GetIsFiring(); }));
				Play(0.6f);
				const float charge = thrower->GetChargePct();
				Press(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
				return charge;
			}},
		{"points of a power graph in 6 s", 6, 1,
			[&]
			{
				const int32 first = getGraph().FirstIndex;
				Play(6);
				const int32 numPoints = getGraph().Items.Num();
				return float((getGraph().FirstIndex - first + numPoints) % numPoints);
			}},
	};
	// The steps of a float are 2 s long after 200 days, so the results depend on the second in which they are measured.
	for (const double uptime : {0., 2e7, 1.})
	{
		Bench.Server->TimeSeconds += uptime;
		Play(1);
		for (const auto& [name, expected, tolerance, measure] : cases)
		{
			EXPECT_NEAR(measure(), expected, tolerance) << name << ", at second " << Bench.Server->GetTimeSeconds();
		}
	}
}
