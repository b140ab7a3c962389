#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/NetDriver.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/PlayerState.h"
#include "Items/QPItemPickup.h"
#include "JoinedPlayers.h"
#include "Machines/QPBuildableFactory.h"
#include "Online/QPReplicationGraph.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "SampleContent.h"

// Which server actors are replicated to which player

namespace
{
	class Replication : public FJoinedPlayersTest
	{
	protected:
		AQPBuildable* Build(const TCHAR* type, double x)
		{
			const FTransform place(FVector(x, 0, 0));
			AQPBuildable* const building =
				AQPBuildableSubsystem::Get(Bench.Server)->BeginSpawnBuildable(LoadSample<AQPBuildable>(type), place);
			building->FinishSpawning(place);
			return building;
		}
		void Move(const TCHAR* name, double x)
		{
			FindOnServer(name)->GetPawn()->TeleportTo(FVector(x, 300, 100), FRotator::ZeroRotator, false, true);
			Bench.Settle(48);
		}
	};
}

TEST_F(Replication, SendsBuildingsAndPlayersOnlyToNearbyClients)
{
	ASSERT_TRUE(Cast<UQPReplicationGraph>(Bench.Server->GetNetDriver()->GetReplicationGraph()));
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	constexpr double Far = 200'000;
	// Containers are never dormant, ceiling lamps are.
	AQPBuildable* const near[] = {Build(TEXT("Machines/Build_SmallContainer"), 0), Build(TEXT("Lights/Build_CeilingLamp"), 500)};
	AQPBuildable* const far[] = {Build(TEXT("Machines/Build_SmallContainer"), Far), Build(TEXT("Lights/Build_CeilingLamp"), Far)};
	AQPBuildable* const farPortal = Build(TEXT("Portals/Build_FarPortal"), Far + 3000);
	APawn* const annsBody = FindOnServer(TEXT("Ann"))->GetPawn();
	Move(TEXT("Ben"), Far);
	for (int32 index = 0; index < 2; ++index)
	{
		SCOPED_TRACE(index);
		EXPECT_TRUE(Bench.FindCopy(ann, near[index]));
		EXPECT_FALSE(Bench.FindCopy(ann, far[index]));
		EXPECT_TRUE(Bench.FindCopy(ben, far[index]));
	}
	EXPECT_TRUE(Bench.FindCopy(ann, farPortal)) << "she can link another one to it";
	EXPECT_FALSE(Bench.FindCopy(ben, near[0])) << "he has left it";
	EXPECT_TRUE(Bench.FindCopy(ben, near[1])) << "sleepers stay";
	EXPECT_FALSE(Bench.FindCopy(ben, annsBody));
	EXPECT_TRUE(Bench.FindCopy(ben, static_cast<APlayerState*>(FindOnServer(TEXT("Ann"))))) << "everybody hears of all players";
	Move(TEXT("Ben"), 0);
	EXPECT_TRUE(Bench.FindCopy(ben, near[0]));
	EXPECT_TRUE(Bench.FindCopy(ben, annsBody));
}

TEST_F(Replication, SendsToolsOnlyWhileTheyAreEquipped)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	AQPCharacterPlayer* const body = CastChecked<AQPCharacterPlayer>(FindOnServer(TEXT("Ann"))->GetPawn());
	AQPEquipment* const tool = body->SpawnEquipment(LoadSample<AQPEquipment>(TEXT("Equipment/BP_WireGlider")), body);
	Bench.Settle(16);
	EXPECT_FALSE(Bench.FindCopy(ben, tool));
	body->EquipEquipment(tool);
	Bench.Settle(16);
	EXPECT_TRUE(Bench.FindCopy(ann, tool));
	EXPECT_TRUE(Bench.FindCopy(ben, tool));
	body->UnequipEquipment(tool);
	Bench.Settle(16);
	EXPECT_FALSE(Bench.FindCopy(ben, tool));
}

TEST_F(Replication, SendsChangesOfDormantBuildingsToo)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	// Machines with recipes are dormant, burners are not.
	AQPBuildable* const buildings[] = {Build(TEXT("Machines/Build_SmallSmelter"), 0), Build(TEXT("Power/Build_WoodBurner"), 1500),
		Build(TEXT("Power/Build_PowerSwitch"), 3000)};
	const auto change = [](AQPBuildable* building, bool isOn)
	{
		AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(building);
		machine ? machine->SetIsProductionPaused(isOn) : CastChecked<AQPBuildableCircuitSwitch>(building)->SetSwitchOn(isOn);
	};
	const auto isOn = [](const AQPBuildable* building)
	{
		const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(building);
		return machine ? machine->IsProductionPaused() : CastChecked<AQPBuildableCircuitSwitch>(building)->IsSwitchOn();
	};
	// Repeated, because an actor that was woken becomes dormant again.
	for (const bool isNowOn : {false, true, false})
	{
		for (AQPBuildable* const building : buildings)
		{
			change(building, isNowOn);
		}
		Bench.Settle(48);
		for (AQPBuildable* const building : buildings)
		{
			const AQPBuildable* const copy = Bench.FindCopy(ann, building);
			ASSERT_TRUE(copy) << building->GetName();
			EXPECT_EQ(isOn(copy), isNowOn) << building->GetName();
		}
	}
}

TEST_F(Replication, SendsNewPaintOfPowerPoles)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildable* const pole = Build(TEXT("Power/Build_LowPole"), 0);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, pole) != nullptr; }));
	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Blue"));
	pole->SetCustomizationData_Native(paint, false);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(ann, pole)->GetCustomizationData_Native().SwatchDesc == paint.SwatchDesc; }));
}
