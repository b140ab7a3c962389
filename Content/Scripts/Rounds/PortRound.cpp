// Round of a simulated player (SampleRound.h) for drones: builds two drone stations and a drone, which carries ore from one station to the
// other.

#include "Inventory/QPInventoryComponent.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "YardRound.h"

namespace
{
	const FVector Home(-1500, 500, 0);
	const FVector Partner(1500, 500, 0);

	class FPortRound : public FYardRound
	{
	public:
		explicit FPortRound(AQPPlayerController* player);

	private:
		AQPBuildableDroneStation* FindDronePort(const FVector& place) const
		{
			return static_cast<AQPBuildableDroneStation*>(FindStation(place));
		}
	};

	const TSampleRoundCommand<FPortRound> PlayPort(TEXT("PlayPortRound"),
		TEXT("Lets your character build two drone ports. A drone then carries ore from one to the other."));
}

FPortRound::FPortRound(AQPPlayerController* player) : FYardRound(player, FVector(-4000, 16000, 0))
{
	const auto ore = [] { return FindItem(TEXT("Desc_IronOre")); };
	const auto wood = [] { return FindItem(TEXT("Desc_DryWood")); };
	PlanFindingSupplies();
	static const TCHAR* const Port = TEXT("/Game/Recipes/Recipe_BuildDronePort.Recipe_BuildDronePort_C");
	PlanStation(Port, TEXT("a drone port"), Home);
	PlanStation(Port, TEXT("another one"), Partner);
	Steps.Add({TEXT("puts a drone onto it"), [this]
		{
			const FVector port = Yard + Home;
			Build(TEXT("/Game/Recipes/Recipe_BuildDrone.Recipe_BuildDrone_C"),
				{{port + FVector(0, -700, 0), port + FVector(0, 0, 150)}});
			return FindDronePort(Home)->GetStationDrone() != nullptr;
		}});
	Steps.Add({TEXT("puts ore and fuel into it"), [this, ore, wood]
		{
			const AQPBuildableDroneStation* const port = FindDronePort(Home);
			if (Open(port) && IsTimeToTry())
			{
				Click(TEXT("Send Iron Ore"));
				Click(TEXT("Refuel with Dry Wood"));
			}
			return Count(GetPockets(), ore()) == 0 && Count(port->GetFuelInventory(), wood()) > 0;
		}});
	Steps.Add({TEXT("pairs the ports"),
		[this]
		{
			AQPBuildableDroneStation* const port = FindDronePort(Home);
			AQPDroneStationInfo* const partner = FindDronePort(Partner)->GetInfo();
			if (Open(port) && port->GetInfo()->GetPairedStation() != partner && IsTimeToTry())
			{
				Click(TEXT("Fly to ") + partner->GetBuildingTag_Implementation());
			}
			return port->GetInfo()->GetPairedStation() == partner;
		},
		[this] {
			return FString::Printf(
				TEXT("sends the drone to %s"), *FindDronePort(Partner)->GetInfo()->GetBuildingTag_Implementation());
		}});
	Steps.Add({TEXT("sees ore arrive by air"),
		[this, ore] { return Open(FindDronePort(Partner)) && Count(FindDronePort(Partner)->GetOutputInventory(), ore()) > 0; },
		[this] { return FString::Printf(TEXT("sees it bring %s"), *List(FindDronePort(Partner)->GetOutputInventory())); }});
}
