#pragma once

#include "Equipment/QPHealthComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "SampleContent.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

/** Ann and Ben have joined over bad connections. A truck with fuel stands near them. */
class FJoinedDriversTest : public FJoinedPlayersTest
{
protected:
	void SetUp() override
	{
		Ann = &Join(TEXT("Ann"));
		Ben = &Join(TEXT("Ben"));
		AnnsBody = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
		BensBody = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
		Truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(500, 0, 100), FRotator::ZeroRotator);
		Fuel(20);
		ASSERT_TRUE(Bench.StepUntil([&] { return Seen(*Ann) && Seen(*Ben) && !Truck->IsSimulated(); }));
		Bench.Step(2 * Second);
		Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	}

	void Fuel(int32 number, const TCHAR* fuel = TEXT("Items/Desc_Coal"))
	{
		Truck->GetFuelInventory()->AddStack(FInventoryStack(number, LoadSample<UQPItemDescriptor>(fuel)), true);
	}
	/** Lets Ann get into the truck, and waits until she can drive it. */
	void SeatAnn()
	{
		ASSERT_TRUE(Truck->DriverEnter(AnnsBody));
		Bench.Step(Second / 2);
		ASSERT_TRUE(Bench.StepUntil([&] { return Seen(*Ann)->IsLocallyControlled(); }));
	}
	AQPWheeledVehicle* Seen(const FNetMachine& machine) const { return Bench.FindCopy(machine, Truck); }
	/** Returns how far the truck moves in this time, as the server sees it. */
	double Drive(const FKey& key, float seconds)
	{
		const FVector before = Truck->GetActorLocation();
		Ann->GetScreen().Press(key);
		Bench.Step(FMath::RoundToInt(seconds * Second));
		Ann->GetScreen().Release(key);
		return FVector::Dist2D(before, Truck->GetActorLocation());
	}
	double GapTo(const FNetMachine& machine) const
	{
		return FVector::Dist(Truck->GetActorLocation(), Seen(machine)->GetActorLocation());
	}

	FNetMachine* Ann = nullptr;
	FNetMachine* Ben = nullptr;
	AQPCharacterPlayer* AnnsBody = nullptr;
	AQPCharacterPlayer* BensBody = nullptr;
	AQPWheeledVehicle* Truck = nullptr;
};
