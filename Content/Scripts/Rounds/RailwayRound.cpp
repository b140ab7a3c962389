// Rounds of two simulated players (SampleRound.h) who build a railway: a closed loop with a siding, two stations on its near side, and two
// trains.

#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/QPHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SampleRound.h"

namespace
{
	// Map of the tracks, seen from above, with locations relative to MineEnd. Arrows show the direction of the trains. The siding is a dead
	// end on which the players build the trains.
	//
	//          (-3600,-3600)  <-------- FarMiddle <--------  (19400,-3600)
	//  MineEnd [tank][goods][Mine] ---> Junction ---> [tank][goods][Works] WorksEnd
	//                            siding /

	constexpr double CarLength = 1600;
	constexpr double Bend = 3600;
	const FVector MineEnd(-20000, -22000, 0);
	const FVector Mine = MineEnd + FVector(4000, 0, 0);
	const FVector MineExit = MineEnd + FVector(4800, 0, 0);
	const FVector Junction = MineEnd + FVector(10000, 0, 0);
	const FVector WorksBegin = MineEnd + FVector(11000, 0, 0);
	const FVector Works = MineEnd + FVector(15000, 0, 0);
	const FVector WorksEnd = MineEnd + FVector(15800, 0, 0);
	const FVector RightBend = WorksEnd + FVector(Bend, -Bend, 0);
	const FVector FarRight = WorksEnd + FVector(0, -2 * Bend, 0);
	const FVector FarMiddle = MineEnd + FVector(7900, -2 * Bend, 0);
	const FVector FarLeft = MineEnd + FVector(0, -2 * Bend, 0);
	const FVector LeftBend = MineEnd + FVector(-Bend, -Bend, 0);
	const FVector SidingBend = MineEnd + FVector(6800, 1000, 0);
	const FVector SidingEnd = MineEnd + FVector(5000, 5700, 0);

	/** Height of the top of a track above the ground, in cm. */
	constexpr double Rail = 58;
	const FVector BesideMine = MineEnd + FVector(-900, 900, 0);
	const FVector BesideWorks = MineEnd + FVector(16700, 900, 0);
	const FVector OppositeFarMiddle = MineEnd + FVector(7900, 900, 0);
	const FVector MineSupplies = MineEnd + FVector(3300, 2000, 0);
	const FVector WorksSupplies = MineEnd + FVector(11600, 2400, 0);

	using FClicks = TArray<FSamplePerson::FClick>;

	/** Locations outside and inside a station's hall, relative to the station. From InHall, a player can enter the locomotive. */
	const FVector BeforeHall(300, 950, 0);
	const FVector InHall(300, 430, 0);

	class FTrainRound : public FSampleRound
	{
	protected:
		using FSampleRound::FSampleRound;
		/** Walks to `stand` and enters the locomotive from there. Returns true once the player sits in it. */
		bool GetInto(const AQPLocomotive* engine, const FVector& stand);
		void PlanGettingOut();

		AActor* FindAt(const TCHAR* name, const FVector& place) const;
		AQPBuildableRailroadStation* FindStation(const FVector& place) const;
	};

	/** Two players build a railway. One builds the half with the station Mine, the other the half with the station Works. */
	class FRailwayRound : public FTrainRound
	{
	public:
		explicit FRailwayRound(AQPPlayerController* player);

	private:
		void PlanMine();
		void PlanWorks();
		/** Builds the station and its platforms one after the other, so that each platform snaps to the building before it. */
		void PlanPlatforms(const FVector& station);
		void PlanTrack(const TCHAR* name, const FVector& from, const FVector& to, const FClicks& clicks);
		/** Builds a signal at `joint`, where two tracks are connected. */
		void PlanSignal(const TCHAR* name, const FVector& joint, const FClicks& clicks);
		void PlanTrain(int32 numCars);
		/** Sets stops and goods. The player has to sit in the train. */
		void PlanTimeTable();
		void PlanGoods(int32 stop, const TCHAR* verb, TArray<TSubclassOf<UQPItemDescriptor>> FTrainDockingRuleSet::*goods);
		/** Opens the window of the player's train. Returns true if the window is open and the last attempt was two seconds ago. */
		bool OpenTrain();

		/** Returns the end of a track at that location. Null if there is none. */
		const UQPRailroadTrackConnectionComponent* FindEnd(const FVector& place, bool mustBeJoined) const;
		/** Returns the locomotive of the player's own train. */
		AQPLocomotive* FindEngine() const;
		FString GetRecipe(const TCHAR* name) const;
	};

	class FRideRound : public FTrainRound
	{
	public:
		explicit FRideRound(AQPPlayerController* player);

	private:
		/** Returns the locomotive that has stopped at the station with this location. */
		const AQPLocomotive* FindEngine(const FVector& station) const;
	};

	const TSampleRoundCommand<FRailwayRound> PlayRailway(TEXT("PlayRailwayRound"),
		TEXT("Lets two players build a railway with a junction, and two trains that bring ore and water."));
	const TSampleRoundCommand<FRideRound> PlayRide(
		TEXT("PlayRideRound"), TEXT("Lets your character ride once around the railway of PlayRailwayRound."));
}

bool FTrainRound::GetInto(const AQPLocomotive* engine, const FVector& stand)
{
	if (Player->GetPawn() == engine)
	{
		return true;
	}
	const bool isThere = PutGunAway() && WalkTo(stand);
	if (isThere)
	{
		const FTransform place = engine->GetActorTransform();
		const bool isLeft = place.InverseTransformPosition(GetBody()->GetActorLocation()).Y < 0;
		LookAt(place.TransformPosition(FVector(300, isLeft ? -150 : 150, 200)));
	}
	HoldUse(isThere && Sees(engine) && IsTimeToTry());
	return false;
}

void FTrainRound::PlanGettingOut()
{
	Steps.Add({TEXT("gets out"), [this]
		{
			// Waits, because key presses are lost while the server returns control to the character.
			constexpr float UntilItIsTheirs = 1.f;
			const bool isIn = Player->GetPawn() != GetBody();
			if (isIn)
			{
				Tap(EKeys::E);
			}
			LookTime = isIn ? 0.f : LookTime + DeltaSeconds;
			return LookTime > UntilItIsTheirs;
		}});
}

const AQPLocomotive* FRideRound::FindEngine(const FVector& station) const
{
	constexpr double Near = 300;
	return static_cast<const AQPLocomotive*>(FindNearest(AQPLocomotive::StaticClass(),
		[&station](const AActor* thing)
		{
			const AQPTrain* const train = static_cast<const AQPLocomotive*>(thing)->GetTrain();
			return train && train->IsDocked() && FVector::Dist2D(thing->GetActorLocation(), station) < Near;
		}));
}

FRideRound::FRideRound(AQPPlayerController* player) : FTrainRound(player)
{
	// Players get on and off at the works, because the way from their camp to the mine crosses the siding.
	Steps.Add({TEXT("goes to the station"), [this]
		{
			if (!FindStation(Mine) || !FindStation(Works))
			{
				GiveUp(TEXT("finds no railway"));
			}
			return WalkTo(Works + BeforeHall);
		}});
	Steps.Add({TEXT("takes a train"), [this]
		{
			const AQPLocomotive* const engine = FindEngine(Works);
			if (engine && (Player->GetPawn() == engine || !engine->HasActiveDriver()))
			{
				return GetInto(engine, Works + InHall);
			}
			HoldUse(false);
			return Player->GetPawn() == GetBody() && WalkTo(Works + InHall) && false;
		}});
	const auto isAt = [this](const FVector& station) { return Player->GetPawn() && Player->GetPawn() == FindEngine(station); };
	Steps.Add({TEXT("rides along to the mine"), [isAt] { return isAt(Mine); }});
	Steps.Add({TEXT("rides on, and is back at the works"), [isAt] { return isAt(Works); }});
	PlanGettingOut();
	Steps.Add({TEXT("leaves the station"), [this] { return WalkTo(Works + BeforeHall); }});
}

const UQPRailroadTrackConnectionComponent* FRailwayRound::FindEnd(const FVector& place, bool mustBeJoined) const
{
	constexpr double Near = 300;
	const UQPRailroadTrackConnectionComponent* found = nullptr;
	FindNearest(AQPBuildableRailroadTrack::StaticClass(),
		[&](const AActor* thing)
		{
			for (const int32 end : {0, 1})
			{
				const auto* const connection = static_cast<const AQPBuildableRailroadTrack*>(thing)->GetConnection(end);
				if (FVector::Dist(connection->GetConnectorLocation(), place) < Near &&
					(!mustBeJoined || connection->IsConnected()))
				{
					found = connection;
				}
			}
			return false;
		});
	return found;
}

AActor* FTrainRound::FindAt(const TCHAR* name, const FVector& place) const
{
	constexpr double Near = 300;
	return FindNearest(LoadSample<AActor>(TEXT("Railways"), name),
		[&](const AActor* thing) { return FVector::Dist2D(thing->GetActorLocation(), place) < Near; });
}

AQPBuildableRailroadStation* FTrainRound::FindStation(const FVector& place) const
{
	return static_cast<AQPBuildableRailroadStation*>(FindAt(TEXT("Build_Station"), place));
}

AQPLocomotive* FRailwayRound::FindEngine() const
{
	return static_cast<AQPLocomotive*>(FindNearest(AQPLocomotive::StaticClass(), [this](const AActor* thing)
		{ return static_cast<const AQPLocomotive*>(thing)->GetOwningPlayerState() == Player->PlayerState; }));
}

FString FRailwayRound::GetRecipe(const TCHAR* name) const
{
	return FString::Printf(TEXT("/Game/Railways/Recipe_Build%s.Recipe_Build%s_C"), name, name);
}

void FRailwayRound::PlanPlatforms(const FVector& station)
{
	const TCHAR* const names[] = {TEXT("Station"), TEXT("GoodsPlatform"), TEXT("TankPlatform")};
	for (int32 index = 0; index < 3; ++index)
	{
		const TCHAR* const name = names[index];
		const FVector place = station - FVector(CarLength * index, 0, 0);
		Steps.Add({TEXT("builds a station with its platforms"),
			[this, name, place]
			{
				Build(*GetRecipe(name), {{place + FVector(0, 1500, 0), place}});
				return FindAt(*(FString(TEXT("Build_")) + name), place) != nullptr;
			},
			[name] { return FString::Printf(TEXT("builds a %s"), name); }});
	}
}

void FRailwayRound::PlanTrack(const TCHAR* name, const FVector& from, const FVector& to, const FClicks& clicks)
{
	Steps.Add({name, [this, from, to, clicks]
		{
			const UQPRailroadTrackConnectionComponent* const begin = FindEnd(from, true);
			if (FindEnd(from, false) && !(begin && FindEnd(to, false)))
			{
				Build(*GetRecipe(TEXT("Track")), clicks);
			}
			return begin && FindEnd(to, false);
		}});
}

void FRailwayRound::PlanSignal(const TCHAR* name, const FVector& joint, const FClicks& clicks)
{
	Steps.Add({name, [this, joint, clicks]
		{
			if (FindEnd(joint, true))
			{
				Build(*GetRecipe(TEXT("BlockSignal")), clicks);
			}
			return FindAt(TEXT("Build_BlockSignal"), joint) != nullptr;
		}});
}

void FRailwayRound::PlanTrain(int32 numCars)
{
	const auto getSiding = [this]
	{
		const UQPRailroadTrackConnectionComponent* const end = FindEnd(SidingEnd, false);
		return end && FindEnd(SidingBend, true) ? end->GetTrack() : nullptr;
	};
	Steps.Add({TEXT("finds the siding free"), [getSiding]
		{
			const AQPBuildableRailroadTrack* const siding = getSiding();
			return siding && !siding->IsOccupied();
		}});
	static constexpr float UntilItIsSeen = 3;
	for (int32 index = 0; index <= numCars; ++index)
	{
		const TCHAR* const name = index == 0 ? TEXT("EngineCar") : TEXT("GoodsCar");
		Steps.Add({TEXT("puts a car onto the siding"),
			[this, getSiding, name, index, clickTime = -UntilItIsSeen]() mutable
			{
				constexpr float FirstPlace = 900;
				constexpr double Aside = 900;
				FVector place;
				FVector away;
				getSiding()->GetWorldLocationAndDirectionAtDistance(FirstPlace + float(CarLength) * index, place, away);
				const FVector side = FVector(-away.Y, away.X, 0);
				const bool isLeft = ((GetBody()->GetActorLocation() - place) | side) > 0;
				// The front of the car has to face the junction. `away` points in the other direction.
				const AQPHologram* const preview = GetPreview();
				const bool isTurned = preview && !preview->IsHidden() && (preview->GetActorForwardVector() | away) > 0;
				// After building a car, waits until it is replicated. Otherwise, a second car would be built behind it.
				const bool isClicking = HeldKeys.Contains(EKeys::LeftMouseButton);
				clickTime = isClicking ? TaskTime : clickTime;
				const bool isWaiting = !isClicking && TaskTime < clickTime + UntilItIsSeen;
				const bool mustTurn = isTurned && !isClicking && !isWaiting && LookTime > 0.2f;
				Hold(EKeys::MouseScrollUp, mustTurn);
				if (mustTurn)
				{
					LookTime = 0;
				}
				else if (!isWaiting)
				{
					Build(*GetRecipe(name), {{place + side * (isLeft ? Aside : -Aside), place + FVector(0, 0, 30)}});
				}
				return FindEngine() && FindEngine()->GetTrain() &&
					   FindEngine()->GetTrain()->GetConsist().Vehicles.Num() == index + 1;
			},
			[index] { return index == 0 ? FString(TEXT("builds an engine")) : FString(TEXT("couples a car to it")); }});
	}
	Steps.Add({TEXT("gets in"), [this]
		{
			const AQPLocomotive* const engine = FindEngine();
			const FTransform place = engine->GetActorTransform();
			const bool isLeft = place.InverseTransformPosition(GetBody()->GetActorLocation()).Y < 0;
			return GetInto(engine, place.TransformPosition(FVector(300, isLeft ? -380 : 380, 100)));
		}});
}

bool FRailwayRound::OpenTrain()
{
	if (!GetWindow())
	{
		Tap(EKeys::R);
	}
	return GetWindow() && GetRequests()->GetOpened() == FindEngine() && IsTimeToTry();
}

void FRailwayRound::PlanTimeTable()
{
	const auto getTable = [this] { return FindEngine()->GetTrain()->GetTimeTable(); };
	// Adds the stops in the wrong order first, to test moving them.
	Steps.Add({TEXT("writes a time table"), [this, getTable]
		{
			const int32 numStops = getTable() ? getTable()->GetNumStops() : 0;
			if (numStops < 2 && OpenTrain())
			{
				const FVector next = numStops == 0 ? Works : Mine;
				Click(TEXT("Stop at ") + FindStation(next)->GetStationIdentifier()->GetStationName().ToString());
			}
			return numStops == 2;
		}});
	Steps.Add({TEXT("puts the mine first"), [this, getTable]
		{
			const bool isFirst = getTable()->GetStop(0).Station == FindStation(Mine)->GetStationIdentifier();
			const bool isNext = getTable()->GetCurrentStop() == 0;
			if (!(isFirst && isNext) && OpenTrain())
			{
				Click(isFirst ? TEXT("Go on to 1") : TEXT("Move up 2"));
			}
			return isFirst && isNext;
		}});
	PlanGoods(0, TEXT("Load"), &FTrainDockingRuleSet::LoadFilterDescriptors);
	PlanGoods(1, TEXT("Unload"), &FTrainDockingRuleSet::UnloadFilterDescriptors);
	Steps.Add({TEXT("lets the train drive itself"), [this]
		{
			const bool isDriving = FindEngine()->GetTrain()->IsSelfDrivingEnabled();
			if (!isDriving && OpenTrain())
			{
				Click(TEXT("Autopilot on"));
			}
			return isDriving && CloseWindow();
		}});
}

void FRailwayRound::PlanGoods(int32 stop, const TCHAR* verb, TArray<TSubclassOf<UQPItemDescriptor>> FTrainDockingRuleSet::*goods)
{
	Steps.Add({TEXT("chooses the goods at a stop"),
		[this, stop, verb, goods]
		{
			const FTrainDockingRuleSet rules = FindEngine()->GetTrain()->GetTimeTable()->GetStop(stop).DockingRuleSet;
			for (const TCHAR* const name : {TEXT("Desc_IronOre"), TEXT("Desc_Water")})
			{
				const TSubclassOf<UQPItemDescriptor> item = FindItem(name);
				if ((rules.*goods).Contains(item))
				{
					continue;
				}
				if (OpenTrain() &&
					!Choose(FString::Printf(TEXT("%s at %d"), verb, stop + 1), UQPItemDescriptor::GetItemName(item).ToString()))
				{
					Click(FString::Printf(TEXT("More about stop %d"), stop + 1));
				}
				return false;
			}
			return true;
		},
		[verb] { return FString::Printf(TEXT("lets it %s ore and water, and nothing else"), *FString(verb).ToLower()); }});
}

// Each player builds one half of the railway, either at the mine or at the works.

FRailwayRound::FRailwayRound(AQPPlayerController* player) : FTrainRound(player)
{
	const bool isAtMine = Player->PlayerState->GetPlayerId() % 2 == 0;
	const FVector end = isAtMine ? Mine : Works;
	Steps.Add(
		{TEXT("finds the supplies"), [this, isAtMine] { return OpenSupplies(isAtMine ? MineSupplies : WorksSupplies, 300); },
			[this] { return FString::Printf(TEXT("finds supplies: %s"), *List(GetOpened())); }});
	PlanTakingSupplies();
	PlanPlatforms(end);
	isAtMine ? PlanMine() : PlanWorks();
}

void FRailwayRound::PlanMine()
{
	PlanTrack(TEXT("lays a track to the junction"), MineExit, Junction,
		{{MineExit + FVector(800, 900, 0), MineExit + FVector(100, 0, 0)}, {Junction + FVector(-800, 900, 0), Junction}});
	PlanSignal(
		TEXT("puts a signal behind the mine"), MineExit, {{MineExit + FVector(800, 900, 0), MineExit + FVector(-150, 0, Rail)}});
	PlanTrack(TEXT("lays the far side to its end"), FarMiddle, FarLeft,
		{{OppositeFarMiddle, FarMiddle + FVector(50, 0, Rail)}, {BesideMine, FarLeft}});
	PlanTrack(
		TEXT("lays a bend there"), FarLeft, LeftBend, {{BesideMine, FarLeft + FVector(50, 0, Rail)}, {BesideMine, LeftBend}});
	PlanTrack(TEXT("closes the ring"), LeftBend, MineEnd,
		{{BesideMine, LeftBend + FVector(0, -50, Rail)}, {BesideMine, MineEnd + FVector(-50, 0, 0)}});
	PlanSignal(TEXT("puts a signal before the mine"), MineEnd, {{BesideMine, MineEnd + FVector(-400, -20, Rail)}});

	// Power, ore and water
	static const TCHAR* const Wire = TEXT("/Game/Recipes/Recipe_BuildPowerLine.Recipe_BuildPowerLine_C");
	static const TCHAR* const Belt = TEXT("/Game/Conveyors/Recipe_BuildSlowBelt.Recipe_BuildSlowBelt_C");
	static const TCHAR* const Pipe = TEXT("/Game/Pipes/Recipe_BuildPipe.Recipe_BuildPipe_C");
	Steps.Add({TEXT("gives the railway power"), [this]
		{
			const AActor* const pole = FindNearest(TEXT("Power"), TEXT("Build_HighPole"), -100);
			Build(Wire, {{pole->GetActorLocation() + FVector(400, -400, 0), pole->GetActorLocation() + FVector(0, 0, 250)},
							{Mine + FVector(0, 1500, 0), Mine + FVector(0, 790, 250)}});
			return FindStation(Mine)->HasPower();
		}});
	Steps.Add({TEXT("lays a belt from the drill to the platform"), [this]
		{
			const UQPFactoryConnectionComponent* const from =
				FindPort(FindNearest(TEXT("Machines"), TEXT("Build_GroundDrill"), -100), EFactoryConnectionDirection::FCD_OUTPUT);
			const UQPFactoryConnectionComponent* const to = FindPort(
				FindAt(TEXT("Build_GoodsPlatform"), Mine - FVector(CarLength, 0, 0)), EFactoryConnectionDirection::FCD_INPUT);
			const FVector aside(450, 0, 0);
			Build(Belt, {{from->GetConnectorLocation() + aside + FVector(0, -200, 0), from->GetConnectorLocation()},
							{to->GetConnectorLocation() + aside + FVector(0, 300, 0), to->GetConnectorLocation()}});
			return to->IsConnected();
		}});
	Steps.Add({TEXT("lays a pipe from the pump to the other one"), [this]
		{
			const UQPPipeConnectionComponent* const from =
				FindNearest(TEXT("Machines"), TEXT("Build_WaterPump"), -1000)->FindComponentByClass<UQPPipeConnectionComponent>();
			const UQPPipeConnectionComponent* to = nullptr;
			FindAt(TEXT("Build_TankPlatform"), Mine - FVector(2 * CarLength, 0, 0))
				->ForEachComponent<UQPPipeConnectionComponent>(false, [&to](const UQPPipeConnectionComponent* port)
					{ to = port->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER ? port : to; });
			const FVector aside(450, 0, 0);
			Build(Pipe, {{from->GetConnectorLocation() + aside + FVector(0, -300, 0), from->GetConnectorLocation()},
							{to->GetConnectorLocation() + aside + FVector(0, 300, 0), to->GetConnectorLocation()}});
			return to->IsConnected();
		}});

	PlanTrain(2);
	Steps.Add({TEXT("drives over the junction and into the works by hand"), [this]
		{
			const AQPLocomotive* const engine = FindEngine();
			const bool isOut = engine->GetActorLocation().X > Works.X;
			Hold(EKeys::W, !isOut);
			return isOut;
		}});
	PlanTimeTable();
	Steps.Add({TEXT("rides along to the mine"), [this]
		{
			const AQPTrain* const train = FindEngine()->GetTrain();
			if (IsFirstTry())
			{
				Remembered = train->GetTimeTable()->GetCurrentStop();
			}
			return train->GetTimeTable()->GetCurrentStop() != Remembered;
		}});
	Steps.Add({TEXT("rides on to the works"),
		[this] { return FindEngine()->GetTrain()->GetTimeTable()->GetCurrentStop() == Remembered; }});
}

void FRailwayRound::PlanWorks()
{
	PlanTrack(TEXT("lays a track back to the junction"), Junction, WorksBegin,
		{{Junction + FVector(500, 900, 0), WorksBegin + FVector(-50, 0, 0)},
			{Junction + FVector(500, 900, 0), Junction + FVector(50, 0, 0)}});
	PlanSignal(TEXT("puts a signal before the junction"), Junction,
		{{Junction + FVector(-500, 900, 0), Junction + FVector(-300, 0, Rail)}});
	PlanTrack(TEXT("lays a bend behind the works"), WorksEnd, RightBend,
		{{BesideWorks, WorksEnd + FVector(100, 0, 0)}, {BesideWorks, RightBend}});
	PlanTrack(TEXT("lays another one"), RightBend, FarRight,
		{{BesideWorks, RightBend + FVector(0, 50, Rail)}, {BesideWorks, FarRight}});
	PlanTrack(TEXT("lays half of the far side"), FarRight, FarMiddle,
		{{BesideWorks, FarRight + FVector(50, 0, Rail)}, {OppositeFarMiddle, FarMiddle}});
	PlanSignal(TEXT("puts a signal behind the works"), WorksEnd, {{BesideWorks, WorksEnd + FVector(-150, 0, Rail)}});
	PlanSignal(TEXT("puts a signal on the far side"), FarMiddle,
		{{OppositeFarMiddle + FVector(200, 0, 0), FarMiddle + FVector(400, 0, Rail)}});
	PlanTrack(TEXT("lets a siding begin at the junction"), Junction, SidingBend,
		{{MineEnd + FVector(9000, 2200, 0), Junction + FVector(-150, 0, Rail)}, {MineEnd + FVector(8500, 2200, 0), SidingBend}});
	PlanTrack(TEXT("lays the siding to its end"), SidingBend, SidingEnd,
		{{MineEnd + FVector(8000, 3000, 0), SidingBend + FVector(40, -25, Rail)}, {MineEnd + FVector(8000, 4000, 0), SidingEnd}});
	PlanSignal(
		TEXT("puts a signal before it"), SidingBend, {{MineEnd + FVector(8000, 2500, 0), SidingBend + FVector(-250, 200, Rail)}});

	static const struct
	{
		const TCHAR* Platform;
		FVector Place;
		const TCHAR* Item;
	} goods[] = {{TEXT("Build_GoodsPlatform"), Works - FVector(CarLength, 0, 0), TEXT("Desc_IronOre")},
		{TEXT("Build_TankPlatform"), Works - FVector(2 * CarLength, 0, 0), TEXT("Desc_Water")}};
	for (const auto& kind : goods)
	{
		const auto find = [this, kind]
		{ return static_cast<AQPBuildableTrainPlatformCargo*>(FindAt(kind.Platform, kind.Place)); };
		Steps.Add({TEXT("lets a platform unload"), [this, find]
			{
				if (Open(find()) && IsTimeToTry())
				{
					Click(TEXT("Unload"));
				}
				return !find()->GetIsInLoadMode();
			}});
	}
	const auto findOtherEngine = [this](double from)
	{
		return FindNearest(AQPLocomotive::StaticClass(),
			[this, from](const AActor* engine)
			{
				return static_cast<const AQPLocomotive*>(engine)->GetOwningPlayerState() != Player->PlayerState &&
					   FMath::Abs(engine->GetActorLocation().Y - Works.Y) < 100 && engine->GetActorLocation().X > from;
			});
	};
	// Waits until the siding is empty, because the new train would couple to a train that stands there.
	Steps.Add({TEXT("sees the other train leave the siding"), [findOtherEngine] { return findOtherEngine(Works.X) != nullptr; }});
	PlanTrain(1);
	PlanTimeTable();
	PlanGettingOut();
	Steps.Add(
		{TEXT("sees the other train at the works"), [findOtherEngine] { return findOtherEngine(Works.X - 100) != nullptr; }});
	for (const auto& kind : goods)
	{
		Steps.Add({TEXT("sees the goods arrive"),
			[this, kind] { return Open(FindAt(kind.Platform, kind.Place)) && Count(GetOpened(), FindItem(kind.Item)) > 0; },
			[this] { return FString::Printf(TEXT("finds %s at the works"), *List(GetOpened())); }});
	}
}
