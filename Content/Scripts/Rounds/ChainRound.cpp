// Rounds of a simulated player (SampleRound.h) who builds a factory alone: a drill on iron, and the machines that make plates of the ore.

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPResourceNode.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	// Locations relative to the resource node. The buildings stand along X, and the player walks beside them.

	const FVector Drill(0, 0, 0);
	const FVector Smelter(1200, 0, 0);
	const FVector Press(2400, 0, 0);
	const FVector Container(3400, 0, 0);
	const FVector Burner(600, 1100, 0);
	const FVector Pole(1200, 750, 0);
	constexpr double Path = 450;

	/** Base class of FChainRound and FReturnRound. In both rounds, each player has a factory on an iron node behind the camp. */
	class FOwnFactoryRound : public FSampleRound
	{
	protected:
		using FSampleRound::FSampleRound;

		/** Finds the iron node for this player's factory. Returns false if there is none. */
		bool FindNode();
		/** Returns the building of the class `name` in `folder` that stands at `place`, relative to Node. Null if there is none. */
		AActor* FindBuilt(const TCHAR* folder, const TCHAR* name, const FVector& place) const;
		/** Refuels the generator with half of the player's wood. Returns true once that is done. */
		bool FeedFire(AActor* burner);

		FVector Node = FVector::ZeroVector;
	};

	class FChainRound : public FOwnFactoryRound
	{
	public:
		explicit FChainRound(AQPPlayerController* player);
	};
	class FReturnRound : public FOwnFactoryRound
	{
	public:
		explicit FReturnRound(AQPPlayerController* player);
	};

	const TSampleRoundCommand<FChainRound> PlayChain(
		TEXT("PlayChainRound"), TEXT("Lets your character build a drill, a smelter and a press, and connect them with belts and "
									 "power lines. Up to two players can do this at the same time."));
	const TSampleRoundCommand<FReturnRound> PlayReturn(TEXT("PlayReturnRound"),
		TEXT("Lets your character return to the factory of PlayChainRound, and check whether it still works."));
}

bool FOwnFactoryRound::FindNode()
{
	// Players with even IDs use the left iron node behind the camp, others the right one.
	constexpr double BehindTheCamp = -5000;
	const bool isLeft = Player->PlayerState->GetPlayerId() % 2 == 0;
	const AActor* const node = FindNearest(LoadSample<AActor>(TEXT("World/Node_Iron")),
		[isLeft](const AActor* thing)
		{
			const FVector place = thing->GetActorLocation();
			return place.X < BehindTheCamp && (place.Y < 0) == isLeft;
		});
	Node = node ? node->GetActorLocation() : Node;
	return node != nullptr;
}

AActor* FOwnFactoryRound::FindBuilt(const TCHAR* folder, const TCHAR* name, const FVector& place) const
{
	constexpr double Near = 100;
	return FindNearest(LoadSample<AActor>(folder, name),
		[&](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), Node + place) < Near; });
}

bool FOwnFactoryRound::FeedFire(AActor* burner)
{
	const TSubclassOf<UQPItemDescriptor> wood = FindItem(TEXT("Desc_DryWood"));
	if (IsFirstTry())
	{
		Remembered = Count(GetPockets(), wood);
	}
	if (Open(burner) && IsTimeToTry())
	{
		// Keeps the other half for another generator.
		Click(TEXT("Put half of Dry Wood"));
	}
	return Count(GetPockets(), wood) < Remembered;
}

FChainRound::FChainRound(AQPPlayerController* player) : FOwnFactoryRound(player)
{
	const auto findAt = [this](const TCHAR* folder, const TCHAR* name, const FVector& place)
	{ return FindBuilt(folder, name, place); };
	const auto findDrill = [findAt] { return findAt(TEXT("Machines"), TEXT("Build_GroundDrill"), Drill); };
	const auto findSmelter = [findAt] { return findAt(TEXT("Machines"), TEXT("Build_SmallSmelter"), Smelter); };
	const auto findPress = [findAt] { return findAt(TEXT("Machines"), TEXT("Build_TwoBeltPress"), Press); };
	const auto findContainer = [findAt] { return findAt(TEXT("Machines"), TEXT("Build_SmallContainer"), Container); };
	const auto findBurner = [findAt] { return findAt(TEXT("Power"), TEXT("Build_WoodBurner"), Burner); };
	const auto findPole = [findAt] { return findAt(TEXT("Power"), TEXT("Build_LowPole"), Pole); };
	using FFind = TFunction<AActor*()>;

	Steps.Add({TEXT("finds the supplies"), [this] { return FindNode() && OpenSupplies(Node, 1000); },
		[this] { return FString::Printf(TEXT("finds iron, and supplies beside it: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();

	const struct
	{
		const TCHAR* Name;
		const TCHAR* Recipe;
		FVector Place;
		FFind Find;
	} machines[] = {
		{TEXT("builds a drill"), TEXT("/Game/Recipes/Recipe_BuildGroundDrill.Recipe_BuildGroundDrill_C"), Drill, findDrill},
		{TEXT("builds a smelter"), TEXT("/Game/Recipes/Recipe_BuildSmallSmelter.Recipe_BuildSmallSmelter_C"), Smelter,
			findSmelter},
		{TEXT("builds a press"), TEXT("/Game/Recipes/Recipe_BuildTwoBeltPress.Recipe_BuildTwoBeltPress_C"), Press, findPress},
		{TEXT("builds a container"), TEXT("/Game/Recipes/Recipe_BuildSmallContainer.Recipe_BuildSmallContainer_C"), Container,
			findContainer},
		{TEXT("builds a burner"), TEXT("/Game/Recipes/Recipe_BuildWoodBurner.Recipe_BuildWoodBurner_C"), Burner, findBurner},
	};
	for (const auto& machine : machines)
	{
		Steps.Add({machine.Name, [this, machine]
			{
				const FVector place = Node + machine.Place;
				Build(machine.Recipe, {{FVector(place.X, Node.Y + Path, place.Z), place}});
				return machine.Find() != nullptr;
			}});
	}

	// Belts
	const auto getClick = [this](const AActor* machine, EFactoryConnectionDirection direction) -> FClick
	{
		constexpr double Aside = 300;
		const UQPFactoryConnectionComponent* const port = FindPort(machine, direction);
		const FVector place = port->GetConnectorLocation();
		return {FVector(place.X + port->GetConnectorNormal().X * Aside, Node.Y + Path, 0), place};
	};
	constexpr EFactoryConnectionDirection Out = EFactoryConnectionDirection::FCD_OUTPUT;
	constexpr EFactoryConnectionDirection In = EFactoryConnectionDirection::FCD_INPUT;
	static const TCHAR* const Belt = TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C");
	Steps.Add({TEXT("lays a belt from the drill to a pole"), [this, findDrill, getClick]
		{
			const FVector pole = Node + (Drill + Smelter) / 2;
			const FVector stand = pole + FVector(0, Path, 0);
			Build(Belt, {getClick(findDrill(), Out), {stand, pole}, {stand, pole + FVector(0, 0, 100)}});
			return FindPort(findDrill(), Out)->IsConnected();
		}});
	Steps.Add({TEXT("lays another one from the smelter back to the pole"), [this, findSmelter, getClick]
		{
			// Aims at the first belt, 50 cm from its end.
			const FVector pole = Node + (Drill + Smelter) / 2;
			Build(Belt, {getClick(findSmelter(), In), {pole + FVector(0, Path, 0), pole + FVector(-50, 0, 100)}});
			return FindPort(findSmelter(), In)->IsConnected();
		}});
	Steps.Add({TEXT("lays a belt from the smelter to the press"), [this, findSmelter, findPress, getClick]
		{
			Build(Belt, {getClick(findSmelter(), Out), getClick(findPress(), In)});
			return FindPort(findSmelter(), Out)->IsConnected();
		}});
	Steps.Add({TEXT("lays a belt from the press to the container"), [this, findPress, findContainer, getClick]
		{
			Build(Belt, {getClick(findPress(), Out), getClick(findContainer(), In)});
			return FindPort(findContainer(), In)->IsConnected();
		}});

	// Wires. The first wire ends on free ground, so the build gun also builds a pole there.
	const auto getTop = [this](const AActor* thing) -> FClick
	{
		const FVector place = thing->GetActorLocation();
		return {FVector(place.X, Node.Y + Path, 0), place + FVector(0, 0, 250)};
	};
	static const TCHAR* const Wire = TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C");
	Steps.Add({TEXT("puts up a pole, with a wire to the burner"), [this, findBurner, findPole, getTop]
		{
			const FVector pole = Node + Pole;
			Build(Wire, {getTop(findBurner()), {FVector(pole.X - 200, Node.Y + Path, 0), pole}});
			return findPole() != nullptr;
		}});
	for (const FFind& find : {FFind(findDrill), FFind(findSmelter), FFind(findPress)})
	{
		Steps.Add({TEXT("joins a machine to the pole"),
			[this, find, findPole, getTop]
			{
				const AActor* const machine = find();
				const AActor* const pole = findPole();
				Build(Wire, {getTop(machine), getTop(pole)});
				const auto joins = [machine, pole](const AQPBuildableWire* wire)
				{
					const UQPCircuitConnectionComponent* const ends[] = {wire->GetConnection(0), wire->GetConnection(1)};
					return ends[0] && ends[1] && (ends[0]->GetOwner() == machine || ends[1]->GetOwner() == machine) &&
						   (ends[0]->GetOwner() == pole || ends[1]->GetOwner() == pole);
				};
				return FindNearest<AQPBuildableWire>(joins) != nullptr;
			},
			[find] { return FString::Printf(TEXT("joins %s to the pole"), *find()->GetClass()->GetName()); }});
	}

	// Starting the factory
	Steps.Add({TEXT("makes a fire in the burner"), [this, findBurner] { return FeedFire(findBurner()); }});
	const struct
	{
		FFind Find;
		const TCHAR* Recipe;
	} crafts[] = {{findSmelter, TEXT("Recipe_SmeltIron")}, {findPress, TEXT("Recipe_PressPlate")}};
	for (const auto& craft : crafts)
	{
		Steps.Add({TEXT("sets a recipe"),
			[this, craft]
			{
				AQPBuildableManufacturer* const machine = static_cast<AQPBuildableManufacturer*>(craft.Find());
				const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes"), craft.Recipe);
				if (Open(machine) && IsTimeToTry())
				{
					Choose(TEXT("Make"), UQPRecipe::GetRecipeName(recipe).ToString());
				}
				return machine->GetCurrentRecipe() == recipe;
			},
			[craft] { return FString::Printf(TEXT("sets %s"), craft.Recipe); }});
	}
	Steps.Add({TEXT("finds plates in the container"),
		[this, findContainer] { return Open(findContainer()) && Count(GetOpened(), Plate()) > 0; },
		[this] { return FString::Printf(TEXT("finds %s in the container"), *List(GetOpened())); }});
}

FReturnRound::FReturnRound(AQPPlayerController* player) : FOwnFactoryRound(player)
{
	Steps.Add({TEXT("comes back to the factory"), [this]
		{
			if (!FindNode())
			{
				return false;
			}
			const AActor* const burner = FindBuilt(TEXT("Power"), TEXT("Build_WoodBurner"), Burner);
			return burner || (WalkTo(Node) && false);
		}});
	// The generator may have run out of fuel in the meantime.
	Steps.Add({TEXT("puts more wood into the burner"),
		[this] { return FeedFire(FindBuilt(TEXT("Power"), TEXT("Build_WoodBurner"), Burner)); }});
	Steps.Add({TEXT("opens the container"),
		[this] { return Open(FindBuilt(TEXT("Machines"), TEXT("Build_SmallContainer"), Container)); },
		[this]
		{
			Remembered = Count(GetOpened(), Plate());
			return FString::Printf(TEXT("finds %s in the container"), *List(GetOpened()));
		}});
	Steps.Add({TEXT("sees more plates arrive"), [this] { return GetOpened() && Count(GetOpened(), Plate()) > Remembered; },
		[this] { return FString::Printf(TEXT("sees more plates arrive: %s"), *List(GetOpened())); }});
}
