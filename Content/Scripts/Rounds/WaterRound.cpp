// Round of a simulated player (SampleRound.h) for the waterworks: pumps water up to the machines on the rock, then turns it off again.

#include "Character/QPCharacterPlayer.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "SampleRound.h"

namespace
{
	/** A low flow limit, in cubic meters per second. */
	constexpr float SmallFlow = 2;
	/** Flow that gauges still show as zero. */
	constexpr float AboutNothing = 0.1f;
	constexpr double OnTheRock = 1000;

	class FWaterRound : public FSampleRound
	{
	public:
		explicit FWaterRound(AQPPlayerController* player);
	};

	const TSampleRoundCommand<FWaterRound> PlayWater(TEXT("PlayWaterRound"),
		TEXT("Lets your character turn a valve, power a pump, and empty a tank. For one player at a time."));
}

FWaterRound::FWaterRound(AQPPlayerController* player) : FSampleRound(player)
{
	const auto tank = [this] { return FindMachine<AQPBuildablePipeReservoir>(TEXT("Pipes"), TEXT("Build_Tank")); };
	const auto valve = [this] { return FindMachine<AQPBuildablePipelinePump>(TEXT("Pipes"), TEXT("Build_PipeValve")); };
	const auto gate = [this] { return FindMachine<AQPBuildableCircuitSwitch>(TEXT("Power"), TEXT("Build_SmallPowerSwitch")); };
	const auto mixer = [this]
	{ return FindMachine<AQPBuildableManufacturer>(TEXT("Machines"), TEXT("Build_MixingPlant"), OnTheRock); };
	const auto burner = [this]
	{ return FindMachine<AQPBuildableGeneratorFuel>(TEXT("Power"), TEXT("Build_SteamBurner"), OnTheRock); };
	const auto turnPump = [this, gate](bool isOn)
	{
		if (Open(gate()) && IsTimeToTry())
		{
			Click(isOn ? TEXT("Turn on") : TEXT("Turn off"));
		}
		return gate()->IsSwitchOn() == isOn;
	};

	Steps.Add({TEXT("reads the tank"),
		[this, tank] { return tank() && Open(tank()) && tank()->GetFluidContent() > tank()->GetFluidContentMax() / 2; },
		[tank]
		{
			return FString::Printf(TEXT("reads at the tank that %.0f of %.0f cubic meters are in it"), tank()->GetFluidContent(),
				tank()->GetFluidContentMax());
		}});
	Steps.Add({TEXT("turns the valve"),
		[this, valve]
		{
			if (Open(valve()) && IsTimeToTry())
			{
				Choose(TEXT("Limit flow to"), FString::Printf(TEXT("%g m³ per minute"), SmallFlow * 60));
			}
			return valve()->GetFlowLimit() == SmallFlow;
		},
		[valve] { return FString::Printf(TEXT("turns the valve to %.0f cubic meters a second"), valve()->GetFlowLimit()); }});
	Steps.Add({TEXT("sees that the water does not climb the rock, where machines wait for it"), [valve, mixer, burner]
		{ return valve()->GetIndicatorFlow() < AboutNothing && !mixer()->IsProducing() && !burner()->IsProducing(); }});

	Steps.Add({TEXT("gives the pump power"), [turnPump] { return turnPump(true); }});
	Steps.Add(
		{TEXT("sees the water flow"), [this, valve] { return Open(valve()) && valve()->GetIndicatorFlow() > SmallFlow * 0.9f; },
			[valve] { return FString::Printf(TEXT("sees %.1f cubic meters a second flow"), valve()->GetIndicatorFlow()); }});
	Steps.Add({TEXT("sees the machines on the rock run"),
		[mixer, burner] { return mixer()->IsProducing() && burner()->IsProducing(); }});

	Steps.Add({TEXT("turns the pump off"), [turnPump] { return turnPump(false); }});
	Steps.Add({TEXT("throws away what is in the tank and all pipes"), [this, tank]
		{
			if (Open(tank()) && IsTimeToTry())
			{
				Click(TEXT("Flush all pipes"));
			}
			return tank()->GetFluidContent() < 10;
		}});
	Steps.Add({TEXT("sees the machines stand still again, although the tank fills"),
		[mixer, burner] { return !mixer()->IsProducing() && !burner()->IsProducing(); }});
}
