// State texts that buildings show to a player who looks at them.

#include "Buildables/QPBuildable.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableJumppad.h"
#include "Decor/QPBuildableLadder.h"
#include "Directions.h"
#include "ListEntries.h"
#include "Machines/QPBuildableFactory.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadSwitchControl.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "SampleLadder.h"
#include "ThingNames.h"
#include "Troubles.h"

namespace
{
	/** Returns a text such as "room for 3 more wires". If the pole has two connections: "room for 3 and 2 more wires". */
	FString TellFreeWires(const AQPBuildable* pole)
	{
		TArray<FString> numbers;
		pole->ForEachComponent<UQPCircuitConnectionComponent>(false, [&numbers](const UQPCircuitConnectionComponent* end)
			{ numbers.Add(FString::FromInt(end->GetNumFreeConnections())); });
		const FString text = FString::Join(numbers, TEXT(" and "));
		return TEXT("room for ") + text + (text == TEXT("1") ? TEXT(" more wire") : TEXT(" more wires"));
	}
	const FScriptBodyRegistration Pole(TEXT("Pole.TellState"), MakeScriptBody(&TellFreeWires));

	/** Returns how full the pipe is. Rounded to 10 %, so that the text does not change all the time. */
	FString TellFilling(const AQPBuildablePipeline* pipe)
	{
		const TSubclassOf<UQPItemDescriptor> fluid = pipe->GetFluidDescriptor();
		return fluid ? FString::Printf(TEXT("%d%% full of %s"), FMath::RoundToInt(pipe->GetIndicatorContentPct() * 10) * 10,
						   *GetItemName(fluid))
					 : FString(TEXT("empty"));
	}
	const FScriptBodyRegistration Pipe(TEXT("Pipe.TellState"), MakeScriptBody(&TellFilling));

	/** Returns the flow through the gauge's pipe. Rounded, so that the text does not change all the time. */
	FString TellFlow(const AQPBuildablePipelineFlowIndicator* gauge)
	{
		constexpr float SecondsPerMinute = 60.f;
		const AQPBuildablePipeline* const pipe = gauge->GetPipeline();
		const TSubclassOf<UQPItemDescriptor> fluid = pipe ? pipe->GetFluidDescriptor() : nullptr;
		return fluid ? FString::Printf(TEXT("%d m³ %s per minute flow through, of at most %.0f"),
						   FMath::RoundToInt(FMath::Abs(pipe->GetIndicatorFlow()) * SecondsPerMinute / 10) * 10,
						   *GetItemName(fluid), pipe->GetFlowLimit() * SecondsPerMinute)
					 : FString(TEXT("nothing flows through"));
	}
	const FScriptBodyRegistration Gauge(TEXT("FlowGauge.TellState"), MakeScriptBody(&TellFlow));

	/** Returns how far away the next train is, such as "the next train is 250 m away". Empty if none comes, or for other platforms. */
	FString TellNextTrain(const AQPBuildableTrainPlatform& platform)
	{
		// Rounded, so that the text does not change all the time.
		constexpr double Step = 5000.;
		constexpr double Meter = 100.;
		const AQPBuildableRailroadStation* const station = Cast<AQPBuildableRailroadStation>(&platform);
		const AQPRailroadSubsystem* const railways = station ? AQPRailroadSubsystem::Get(station->GetWorld()) : nullptr;
		TArray<AQPTrain*> trains;
		if (railways)
		{
			railways->GetAllTrains(trains);
		}
		double nearest = TNumericLimits<double>::Max();
		for (AQPTrain* const train : trains)
		{
			const AQPRailroadTimeTable* const timeTable = train->IsSelfDrivingEnabled() ? train->GetTimeTable() : nullptr;
			if (timeTable && timeTable->GetStop(timeTable->GetCurrentStop()).Station == station->GetStationIdentifier())
			{
				nearest = FMath::Min(nearest, FVector::Dist(train->GetRealActorLocation(), station->GetActorLocation()));
			}
		}
		return nearest < TNumericLimits<double>::Max()
				   ? FString::Printf(TEXT("the next train is %.0f m away"), FMath::CeilToDouble(nearest / Step) * Step / Meter)
				   : FString();
	}

	const FScriptBodyRegistration Platform(
		TEXT("Platform.TellState"), MakeScriptBody(
										[](const AQPBuildableTrainPlatform* platform)
										{
											return platform->GetDockingStatus() == ETrainPlatformDockingStatus::ETPDS_None
													   ? TellNextTrain(*platform)
													   : FString(TEXT("cannot be opened while a train is docked there"));
										}));
	const FScriptBodyRegistration GoodsCar(TEXT("GoodsCar.TellState"),
		MakeScriptBody([](const AQPFreightWagon* car)
			{ return FString(car->IsDocked() ? TEXT("cannot be opened while its train is docked") : TEXT("")); }));

	const FScriptBodyRegistration SwitchLever(TEXT("SwitchLever.TellState"),
		MakeScriptBody(
			[](const AQPBuildableRailroadSwitchControl* lever)
			{
				const UQPRailroadTrackConnectionComponent* const end = lever->GetControlledConnection();
				return TEXT("leads trains ") + TellSwitchPosition(lever->GetSwitchPosition(), lever->GetNumSwitchPositions()) +
					   (end && !end->IsSwitchClear() ? TEXT("; cannot be changed while a train is there") : TEXT(""));
			}));

	/** Returns the door's configuration as text. Players change it with the use key. */
	const FScriptBodyRegistration Door(TEXT("Door.TellState"),
		MakeScriptBody(
			[](const AQPBuildableDoor* door)
			{
				const EDoorConfiguration setting = door->GetCurrentDoorConfiguration();
				return FString(setting == EDoorConfiguration::DC_Auto   ? TEXT("opens when somebody comes near")
							   : setting == EDoorConfiguration::DC_Open ? TEXT("stays open")
																		: TEXT("stays closed"));
			}));

	const FScriptBodyRegistration Ladder(TEXT("Ladder.TellState"),
		MakeScriptBody(
			[](const AQPBuildableLadder* ladder)
			{
				return FString::Printf(
					TEXT("%.0f m high; walk against it to climb, with %s. To climb down, type \"Press WalkTo %s\" at "
						 "its upper end, then %s"),
					ladder->GetLadderHeight() / 100, *TellClimbing(*ladder, true), *GetFullName(*ladder),
					*TellClimbing(*ladder, false));
			}));

	/** Describes the power circuit of buildings that open no menu. */
	const FScriptBodyRegistration PowerUser(TEXT("PowerUser.TellState"),
		MakeScriptBody(
			[](const AQPBuildableFactory* machine)
			{
				const UQPPowerConnectionComponent* const socket = machine->FindComponentByClass<UQPPowerConnectionComponent>();
				const UQPPowerCircuit* const grid = socket ? socket->GetPowerCircuit() : nullptr;
				if (!grid && NeedsNoPower(*machine))
				{
					return FString();
				}
				const FString figures = !grid ? FString(TEXT("no power line is connected"))
										: grid->IsFuseTriggered()
											? TEXT("the fuse has blown: ") + TellGrid(*grid) +
												  TEXT(". Reset it in the window of a machine that is connected")
											: TellGrid(*grid);
				return LacksPower(*machine) ? TEXT("has no power: ") + figures : figures;
			}));

	const FScriptBodyRegistration SpringPad(TEXT("SpringPad.TellState"),
		MakeScriptBody(
			[](const AQPBuildableJumppad* pad)
			{
				return FString(pad->HasPowerForLaunch()
								   ? TEXT("ready: step on it to jump. Without Spring Boots, the landing hurts")
							   : pad->HasPower()  ? TEXT("charging for the next jump")
							   : LacksPower(*pad) ? TEXT("has no power")
												  : TEXT(""));
			}));
}
