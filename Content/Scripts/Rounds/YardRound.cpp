#include "YardRound.h"

#include "Character/QPCharacterPlayer.h"
#include "Machines/QPBuildableFactory.h"
#include "Power/QPBuildablePowerPole.h"

/** Place of the player while building something, relative to the new building. */
static const FVector Aside(0, -700, 0);

void FYardRound::PlanFindingSupplies()
{
	Steps.Add({TEXT("finds the supplies"), [this] { return OpenSupplies(Yard, 2000); },
		[this] { return FString::Printf(TEXT("finds supplies beside the yard: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();
}

AQPBuildableFactory* FYardRound::FindStation(const FVector& place) const
{
	constexpr double Near = 100;
	return FindNearest<AQPBuildableFactory>(
		[&](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), Yard + place) < Near; });
}

void FYardRound::PlanStation(const TCHAR* recipe, const TCHAR* name, const FVector& place)
{
	Steps.Add({TEXT("builds a station"),
		[this, recipe, place]
		{
			Build(recipe, {{Yard + place + Aside, Yard + place}});
			return FindStation(place) != nullptr;
		},
		[name] { return FString::Printf(TEXT("builds %s"), name); }});
	Steps.Add({TEXT("gives it power"), [this, place]
		{
			const FVector top(0, 0, 250);
			const FVector pole = FindNearest<AQPBuildablePowerPole>()->GetActorLocation();
			Build(TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C"),
				{{Yard + place + Aside, Yard + place + top}, {pole + Aside, pole + top}});
			return FindStation(place)->HasPower();
		}});
}
