#include "NamedThings.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "CompassMarks.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/PrimitiveComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "Decor/QPBuildableFoundation.h"
#include "Directions.h"
#include "Engine/Level.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Holograms/Logistics/QPRailroadSignalHologram.h"
#include "Holograms/Logistics/QPRailroadTrackHologram.h"
#include "ListEntries.h"
#include "Machines/QPBuildableFrackingExtractor.h"
#include "Machines/QPBuildableGenerator.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "Map/QPActorRepresentation.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBuildablePowerPole.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "Recipes/QPRecipe.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "Resources/QPResourceDeposit.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleBuildState.h"
#include "SampleRequests.h"
#include "SampleSight.h"
#include "SampleSignpost.h"
#include "SampleStateInterface.h"
#include "ThingNames.h"
#include "Troubles.h"
#include "Vehicles/QPVehicle.h"

#include <algorithm>

FNamedThings::FNamedThings(const AQPPlayerController& player)
	: Player(player), Body(*AQPCharacterPlayer::FindBody(player.GetPawn())), Here(Body.GetActorLocation())
{
}

/** Returns true if the actor exists only temporarily for a lightweight building. */
static bool IsOnlyRecord(const AActor& thing)
{
	const AQPBuildable* const building = Cast<AQPBuildable>(&thing);
	return building && building->GetIsLightweightTemporary();
}

/** Returns false for hidden parts of the base center and for deposits that are used up. */
static bool IsShown(const AActor* thing)
{
	const bool mayBeHidden = thing->IsA<AQPBuildable>() || thing->IsA<AQPResourceDeposit>();
	const bool isKeptBack = mayBeHidden && thing->IsHidden() && !thing->GetActorEnableCollision();
	return !isKeptBack && IQPDismantleInterface::IsStillThere(thing);
}

/** Prefix of the name of a vehicle's trunk: "Trunk of Truck" */
static constexpr const TCHAR* TrunkOf = TEXT("Trunk of ");

/** Returns the actor of a compass icon, or only its location if this client lacks the actor. For trains, the first vehicle. */
static FNamedThings::FThing FindMarked(const UQPActorRepresentation& mark)
{
	AActor* const thing = mark.GetRealActor();
	const AQPTrain* const train = Cast<AQPTrain>(thing);
	AActor* const found = train ? train->GetFirstVehicle() : thing && !GetThingName(*thing).IsEmpty() ? thing : nullptr;
	const FVector place = found ? found->GetActorLocation() : mark.GetActorLocation();
	return {found, place, FBox(place, place)};
}

/** Always false if the rules of the world say that machines need no power. */
static bool LacksPowerLine(const AActor& thing)
{
	const UQPPowerConnectionComponent* const socket = thing.FindComponentByClass<UQPPowerConnectionComponent>();
	// A valve inherits the pump's power connection, but does not use it.
	const AQPBuildablePipelinePump* const pump = Cast<AQPBuildablePipelinePump>(&thing);
	return thing.IsA<AQPBuildableFactory>() && socket && !socket->IsConnected() && (!pump || pump->RunsOnPower()) &&
		   !NeedsNoPower(thing);
}

/** Returns the name that only this object has. Plants and items on the ground have only the name of their kind. */
static FString GetNameOf(const FNamedThings::FThing& thing, const FString& kind)
{
	return thing.Actor        ? GetFullName(*thing.Actor)
		   : thing.Number > 0 ? FString::Printf(TEXT("%s %d"), *kind, thing.Number)
							  : kind;
}

/** Returns how well the name of an object matches the words that a player has typed: 3 for its full name, 2 for its kind. */
static int32 Match(const FString& words, const FString& kind, const FString& fullName)
{
	return kind.Equals(words, ESearchCase::IgnoreCase)                                            ? 2
		   : fullName.Equals(words, ESearchCase::IgnoreCase)                                      ? 3
		   : kind.Contains(words) || (fullName.EndsWith(TEXT(" ") + words) && !words.IsNumeric()) ? 1
																								  : 0;
}

bool FNamedThings::Find(const FString& name, FThing& outThing) const
{
	// Without the build gun, players go to a generator to refuel it. That helps only if the generator has a power line. So they pass one
	// without a power line if another generator is not much farther away. The same goes for a workbench that somebody else uses.
	constexpr double Detour = 2000.;
	const auto getDistance = [this](const FThing& thing)
	{
		const bool isUseless = !Body.IsBuildGunEquipped() && thing.Actor &&
							   ((thing.Actor->IsA<AQPBuildableGenerator>() && LacksPowerLine(*thing.Actor)) ||
								   USampleRequests::FindUser(*thing.Actor, &Body));
		return FVector::Dist(Here, thing.Place) + (isUseless ? Detour : 0.);
	};
	int32 bestMatch = 0;
	double bestDistance = 0.;
	const auto add = [&](int32 match, const FThing& thing)
	{
		const double distance = match > 0 && match >= bestMatch ? getDistance(thing) : 0.;
		if (match > bestMatch || (match > 0 && match == bestMatch && distance < bestDistance))
		{
			outThing = thing;
			bestMatch = match;
			bestDistance = distance;
		}
	};
	for (const auto& [kind, things] : name.IsEmpty() ? TMap<FString, TArray<FThing>>() : FindKinds())
	{
		for (const FThing& thing : things)
		{
			add(Match(name, kind, GetNameOf(thing, kind)), thing);
		}
	}
	for (const UQPActorRepresentation* const mark :
		name.IsEmpty() || bestMatch > 1 ? TArray<const UQPActorRepresentation*>() : FindCompassMarks(Player))
	{
		// The compass shows "Ben (away)" for an absent player. Both this text and "Ben" find the player.
		if (GetMarkName(*mark).Equals(name, ESearchCase::IgnoreCase) ||
			mark->GetRepresentationText().ToString().Equals(name, ESearchCase::IgnoreCase))
		{
			add(2, FindMarked(*mark));
		}
	}
	if (outThing.Piece)
	{
		outThing.Box = GetBuildingBox(*outThing.Piece, FTransform(outThing.Rotation, outThing.Place));
	}
	return bestMatch > 0;
}

FString FNamedThings::FindNextNode(const AQPResourceNodeBase& node) const
{
	const auto getNumber = [](const AActor& each) { return each.GetLevel()->GetNumber(each); };
	const AActor* next = nullptr;
	for (const FThing& thing : FindKinds().FindRef(GetThingName(node)))
	{
		const AActor* const other = Cast<AQPResourceNodeBase>(thing.Actor);
		if (other && getNumber(*other) > getNumber(node) && (!next || getNumber(*other) < getNumber(*next)))
		{
			next = other;
		}
	}
	return next ? GetFullName(*next) : FString();
}

AActor* FNamedThings::FindWithTrunk(const FString& name) const
{
	FThing thing;
	const bool isFound = name.StartsWith(TrunkOf) && Find(name.Mid(FString(TrunkOf).Len()), thing);
	return isFound && thing.Actor && FindTrunk(*thing.Actor) ? thing.Actor : nullptr;
}

TMap<FString, TArray<FNamedThings::FThing>> FNamedThings::FindKinds() const
{
	TMap<FString, TArray<FThing>> kinds;
	for (AActor* const thing : TActorRange<AActor>(Player.GetWorld()))
	{
		const FString name = thing == &Body || IsOnlyRecord(*thing) || !IsShown(thing) ? FString() : GetThingName(*thing);
		if (!name.IsEmpty())
		{
			kinds.FindOrAdd(name).Add({thing, GetNearestPoint(*thing, Here), FBox(ForceInit), 0,
				Cast<AQPBuildableFactoryBuilding>(thing), thing->GetActorQuat()});
		}
	}
	AddPlants(kinds);
	AddRecords(kinds);
	return kinds;
}

static FString GetPlantName(const UHierarchicalInstancedStaticMeshComponent& plants)
{
	const UStaticMesh* const mesh = plants.GetStaticMesh();
	const UQPFoliageResourceUserData* const data = UQPFoliageResourceUserData::Find(mesh);
	const bool isTree = UQPFoliageResourceUserData::GetProximityEffectTypeByMesh(mesh) == EProximityEffectTypes::PET_Tree;
	return isTree || !data ? FString(TEXT("Tree")) : data->GetLookAtText().ToString();
}

void FNamedThings::AddPlants(TMap<FString, TArray<FThing>>& kinds) const
{
	constexpr float Far = 20000.f;
	const struct
	{
		TSubclassOf<UQPFoliageIdentifier> Kind;
		double Height;
	} identifiers[] = {
		{UQPFoliageIdentifier_Pickupable::StaticClass(), 50.}, {UQPFoliageIdentifier_Chainsawable::StaticClass(), 150.}};
	const AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(Player.GetWorld());
	for (const auto& [kind, height] : identifiers)
	{
		UHierarchicalInstancedStaticMeshComponent* component = nullptr;
		int32 instance = INDEX_NONE;
		FVector place;
		EProximityEffectTypes type;
		if (foliage && foliage->GetClosestFoliage(Here, Far, kind, component, instance, place, type))
		{
			place += FVector(0, 0, height);
			kinds.FindOrAdd(GetPlantName(*component)).Add({nullptr, place, FBox(place, place)});
		}
	}
}

void FNamedThings::AddRecords(TMap<FString, TArray<FThing>>& kinds) const
{
	const AQPLightweightBuildableSubsystem* const records = AQPLightweightBuildableSubsystem::Get(Player.GetWorld());
	for (const TSubclassOf<AQPBuildable>& kind : records ? records->GetBuildableClasses() : TArray<TSubclassOf<AQPBuildable>>())
	{
		const AQPBuildable* const building = static_cast<const AQPBuildable*>(kind->GetDefaultObject());
		const FString name = GetThingName(*building);
		TArray<FThing>* const sights = name.IsEmpty() ? nullptr : &kinds.FindOrAdd(name);
		int32 number = 0;
		for (const FRuntimeBuildableInstanceData& record : records->GetRecords(kind))
		{
			++number;
			if (sights && record.IsValid())
			{
				sights->Add(
					{nullptr, record.Transform.GetLocation(), FBox(ForceInit), number, building, record.Transform.GetRotation()});
			}
		}
	}
}

/** Returns what the object does: "makes Iron Plate", "mines Coal", "room for 2 more wires". For named objects, returns their kind. */
static FString TellWork(const AActor& thing)
{
	const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&thing);
	const AQPBuildableResourceExtractor* const extractor = Cast<AQPBuildableResourceExtractor>(&thing);
	const bool isPole = thing.IsA<AQPBuildablePowerPole>() && thing.Implements<USampleStateInterface>();
	const TSubclassOf<UQPRecipe> recipe = maker ? maker->GetCurrentRecipe() : nullptr;
	const auto resource = extractor ? extractor->GetExtractableResource() : nullptr;
	const FString lack = TellLack(thing);
	const FString own = GetOwnName(thing);
	const FString kind = own.IsEmpty() || own.StartsWith(GetThingName(thing)) ? FString() : GetThingName(thing);
	return !lack.IsEmpty()                      ? lack
		   : recipe                             ? TEXT("makes ") + UQPRecipe::GetRecipeName(recipe).ToString()
		   : resource                           ? TEXT("mines ") + GetItemName(resource->GetResourceClass())
		   : thing.IsA<AQPBuildableGenerator>() ? FString(TEXT("makes power"))
		   : isPole                             ? ISampleStateInterface::Execute_TellState(&thing)
												: kind;
}

/** Returns why a machine does nothing, such as "no power line", "paused" or "full". Empty if it works or has no recipe. */
static FString TellStandstill(const AActor& thing)
{
	const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(&thing);
	const bool hasTask =
		(thing.IsA<AQPBuildableManufacturer>() || thing.IsA<AQPBuildableResourceExtractor>()) && machine->IsConfigured();
	return LacksPowerLine(thing)                ? TEXT("no power line")
		   : !hasTask || machine->IsProducing() ? TEXT("")
		   : machine->IsProductionPaused()      ? TEXT("paused")
		   : LacksPower(*machine)               ? TEXT("no power")
		   // Extractors at a resource well have no power until the well head works.
		   : thing.IsA<AQPBuildableFrackingExtractor>() && !machine->HasPower() ? TEXT("waits for its well head")
		   : thing.IsA<AQPBuildableResourceExtractor>()                         ? TEXT("full")
																				: TEXT("stands still");
}

/** Returns what the object does or lacks, such as "makes Iron Plate" or "no power line", or "Ann works there" if `body` is not Ann. */
static FString TellState(const AActor& thing, const AQPCharacterPlayer& body)
{
	if (const AQPCharacterPlayer* const user = USampleRequests::FindUser(thing, &body))
	{
		return GetThingName(*user) + TEXT(" works there");
	}
	// Fuel helps only in a generator that has a power line.
	const bool isUseless = thing.IsA<AQPBuildableGenerator>() && LacksPowerLine(thing);
	TArray<FString> states = {isUseless ? FString() : TellWork(thing), TellStandstill(thing), TellBlockedBelt(thing)};
	states.Remove(FString());
	return FString::Join(states, TEXT(", "));
}

TMap<FString, TArray<FNamedThings::FThing>> FNamedThings::FindNearestKinds() const
{
	TMap<FString, TArray<FThing>> kinds = FindKinds();
	for (AQPVehicle* const vehicle : TActorRange<AQPVehicle>(Player.GetWorld()))
	{
		if (const UPrimitiveComponent* const trunk = IQPDismantleInterface::IsStillThere(vehicle) ? FindTrunk(*vehicle) : nullptr)
		{
			kinds.FindOrAdd(TrunkOf + GetThingName(*vehicle)).Add({vehicle, trunk->GetComponentLocation()});
		}
	}
	const auto isNearer = [this](const auto& a, const auto& b)
	{ return FVector::DistSquared(Here, a.Place) < FVector::DistSquared(Here, b.Place); };
	for (auto it = kinds.CreateIterator(); it; ++it)
	{
		// Removes signposts, because TellOfPlaces lists them.
		it->Value.RemoveAll([](const FThing& sight) { return sight.Actor && sight.Actor->IsA<ASampleSignpost>(); });
		it->Value.Sort(isNearer);
		if (it->Value.IsEmpty())
		{
			it.RemoveCurrent();
		}
	}
	kinds.ValueSort([&](const TArray<FThing>& a, const TArray<FThing>& b) { return isNearer(a[0], b[0]); });
	return kinds;
}

FString FNamedThings::TellLevel(const FThing& thing) const
{
	constexpr double Meter = 100.;
	constexpr double AStep = 50.;
	if (!thing.Piece)
	{
		return FString();
	}
	const FBox box = thing.Piece->GetCombinedClearanceBox();
	const FVector feet =
		FTransform(thing.Rotation, thing.Place).InverseTransformPosition(Here - FVector(0, 0, Body.GetDefaultHalfHeight()));
	const double rise = box.Max.Z - feet.Z;
	return !box.IsInside(FVector(feet.X, feet.Y, box.GetCenter().Z)) ? FString()
		   : rise < -AStep                                           ? FString::Printf(TEXT("%.0f m below"), -rise / Meter)
		   : box.Min.Z > feet.Z + AStep                              ? FString::Printf(TEXT("%.0f m above"), rise / Meter)
																	 : FString(TEXT("you stand on it"));
}

/**
 * Returns "on top of Floor 2" for a floor that covers another one, so that players notice when they have built two in the same place.
 *
 * @param floors   floors that may be covered, with their full names
 */
static FString TellCovered(const FNamedThings::FThing& upper, const TArray<TPair<const FNamedThings::FThing*, FString>>& floors)
{
	constexpr double Touching = 10.;
	const AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(upper.Piece);
	if (!floor)
	{
		return FString();
	}
	for (const auto& [lower, name] : floors)
	{
		const AQPBuildableFoundation* const below = static_cast<const AQPBuildableFoundation*>(lower->Piece);
		const FVector way = upper.Place - lower->Place;
		if (FMath::Abs(way.Z - (floor->mHeight + below->mHeight) / 2) < Touching && way.Size2D() < below->mWidth / 2)
		{
			return TEXT("on top of ") + name;
		}
	}
	return FString();
}

FString FNamedThings::TellOfNear() const
{
	constexpr int32 MostKinds = 25;
	constexpr int32 MostOfAKind = 10;
	// Describes more only if they differ or if players have to find each of them: free resources and machines that do nothing.
	constexpr int32 MostAlike = 3;
	// Only the nearest of each kind are compared, because that takes long in a large factory.
	constexpr int32 MostCompared = 100;
	const TMap<FString, TArray<FThing>> kinds = FindNearestKinds();
	TArray<TPair<const FThing*, FString>> floors;
	for (const auto& [name, sights] : kinds)
	{
		for (const FThing& sight : TArrayView<const FThing>(sights).Left(MostCompared))
		{
			if (Cast<AQPBuildableFoundation>(sight.Piece))
			{
				floors.Emplace(&sight, GetNameOf(sight, name));
			}
		}
	}
	TArray<FString> texts;
	int32 numKinds = 0;
	for (const auto& [name, sights] : kinds)
	{
		if (++numKinds > MostKinds)
		{
			break;
		}
		TArray<FString> details, others;
		FString next;
		for (const FThing& sight : TArrayView<const FThing>(sights).Left(MostCompared))
		{
			const FString level = TellLevel(sight);
			TArray<FString> states = {sight.Actor ? TellState(*sight.Actor, Body) : FString(), TellCovered(sight, floors), level};
			states.Remove(FString());
			const FString detail = FString::Join(states, TEXT(", "));
			const FString prefix = name.StartsWith(TrunkOf) ? TrunkOf : TEXT("");
			const bool needsNumber = sights.Num() > 1 || (sight.Actor && !GetOwnName(*sight.Actor).IsEmpty());
			const FString fullName = needsNumber ? prefix + GetNameOf(sight, name) : name;
			const bool isSpecial =
				sight.Actor && (!TellStandstill(*sight.Actor).IsEmpty() || sight.Actor->IsA<AQPResourceNodeBase>());
			// Of things without numbers, players can only name the nearest.
			const int32 mostAlike = fullName == name ? 1 : MostAlike;
			if (details.Num() < MostOfAKind && (details.Num() < mostAlike || isSpecial || !details.Contains(detail)))
			{
				states.Add(level.IsEmpty() ? TellWay(*Player.GetPawn(), sight.Place) : FString());
				states.Remove(FString());
				texts.Add(FString::Printf(TEXT("%s (%s)"), *fullName, *FString::Join(states, TEXT(", "))));
				details.Add(detail);
			}
			else
			{
				// Players cannot name things without numbers, but they can decide whether to go for the next one.
				next =
					others.IsEmpty() && fullName == name ? TEXT(", the next ") + TellWay(*Player.GetPawn(), sight.Place) : next;
				// Only the number, as in "Small Container 5 (3 m ahead) and also 1, 4".
				others.Add(fullName.StartsWith(name + TEXT(" ")) ? fullName.Mid(name.Len() + 1) : fullName);
			}
		}
		const int32 numOthers = sights.Num() - details.Num();
		const bool canBeNamed = numOthers <= MostOfAKind && !others.Contains(name);
		texts.Last() += numOthers == 0 ? FString()
						: canBeNamed   ? TEXT(" and also ") + FString::Join(others, TEXT(", "))
									   : FString::Printf(TEXT(" and %d more%s"), numOthers, *next);
	}
	return FString::Join(texts, TEXT("; "));
}

FString FNamedThings::TellOfPlaces() const
{
	TArray<FString> texts;
	for (const ASampleSignpost* const post : TActorRange<ASampleSignpost>(Player.GetWorld()))
	{
		texts.Add(GetThingName(*post) + TEXT(" ") + TellWay(*Player.GetPawn(), post->GetActorLocation()));
	}
	return FString::Join(texts, TEXT("; "));
}

FString FNamedThings::TellOfMarks() const
{
	TArray<FString> texts;
	for (const UQPActorRepresentation* const mark : FindCompassMarks(Player))
	{
		texts.AddUnique(GetMarkName(*mark) + TEXT(" ") + TellWay(*Player.GetPawn(), mark->GetActorLocation()));
	}
	return FString::Join(texts, TEXT("; "));
}

namespace
{
	/** End of a track, pipe, belt, machine or railway car. */
	struct FEnd
	{
		FVector Place = FVector::ZeroVector;
		bool IsJoined = false;
		/** Null for railway cars. */
		const UQPConnectionComponent* Connection = nullptr;
	};
}

static void AddEnds(const AActor& thing, TArray<FEnd>& ends)
{
	thing.ForEachComponent<UQPConnectionComponent>(false,
		[&ends](const UQPConnectionComponent* end)
		{
			const auto* const track = Cast<UQPRailroadTrackConnectionComponent>(end);
			const auto* const pipe = Cast<UQPPipeConnectionComponentBase>(end);
			const auto* const belt = Cast<UQPFactoryConnectionComponent>(end);
			if (track || pipe || belt)
			{
				const bool isJoined = track ? track->IsConnected() : pipe ? pipe->IsConnected() : belt->IsConnected();
				ends.Add({end->GetComponentLocation(), isJoined, end});
			}
		});
	if (const AQPRailroadVehicle* const car = Cast<AQPRailroadVehicle>(&thing))
	{
		// Places on the track where the next cars would stand.
		constexpr double BehindCar = 500.;
		// Players see only the top of the track.
		constexpr double TrackHeight = 60.;
		const FVector way = car->GetActorForwardVector() * (car->GetLength() / 2 + BehindCar);
		const FVector place = car->GetActorLocation() + FVector(0, 0, TrackHeight);
		ends.Add({place + way, car->IsCoupledAt(ERailroadVehicleCoupler::RVC_FRONT)});
		ends.Add({place - way, car->IsCoupledAt(ERailroadVehicleCoupler::RVC_BACK)});
	}
}

/** Prefix of the name of an object's end: "End of Slow Belt" */
static constexpr const TCHAR* EndOf = TEXT("End of ");

/**
 * Returns true if players can continue at this end with the building in their hands. Belts and pipes have to end at another building.
 *
 * @param start   connection where the belt, pipe or track begins, or null
 */
static bool FitsPreview(const FEnd& end, const AQPHologram& preview, const UQPConnectionComponent* start)
{
	// Signals need a connected track end. All other buildings need a free end.
	if (end.IsJoined != preview.IsA<AQPRailroadSignalHologram>())
	{
		return false;
	}
	const auto* const belt = Cast<UQPFactoryConnectionComponent>(end.Connection);
	const auto* const pipe = Cast<UQPPipeConnectionComponentBase>(end.Connection);
	if (!start)
	{
		return (pipe || !preview.IsA<AQPPipelineHologram>()) && (belt || !preview.IsA<AQPConveyorBeltHologram>());
	}
	if (start->IsA<UQPRailroadTrackConnectionComponent>())
	{
		// A track may connect both ends of another one, which closes a ring.
		return Cast<UQPRailroadTrackConnectionComponent>(end.Connection) && end.Connection != start;
	}
	const auto* const pipeStart = Cast<UQPPipeConnectionComponentBase>(start);
	const EPipeConnectionType type = pipe ? pipe->GetPipeConnectionType() : EPipeConnectionType::PCT_ANY;
	const bool fitsBelt = belt && belt->CanSnapTo(Cast<UQPFactoryConnectionComponent>(start));
	const bool fitsPipe =
		pipe && pipeStart && (type == EPipeConnectionType::PCT_ANY || type != pipeStart->GetPipeConnectionType());
	return (fitsBelt || fitsPipe) && end.Connection->GetOwner() != start->GetOwner() &&
		   !end.Connection->ComponentHasTag(TEXT("Fuel"));
}

static bool IsInlet(const FEnd& end)
{
	const auto* const belt = Cast<UQPFactoryConnectionComponent>(end.Connection);
	const auto* const pipe = Cast<UQPPipeConnectionComponentBase>(end.Connection);
	return (belt && belt->GetDirection() == EFactoryConnectionDirection::FCD_INPUT) ||
		   (pipe && pipe->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER);
}

/** Returns the connection where the player has begun the previewed belt, pipe or track. Null before the first click. */
static const UQPConnectionComponent* FindStart(const AQPCharacterPlayer& body, const AQPHologram* preview)
{
	const AQPSupportedSplineHologram* const line = Cast<AQPSupportedSplineHologram>(preview);
	const AQPRailroadTrackHologram* const track = Cast<AQPRailroadTrackHologram>(preview);
	const USampleBuildState* const clicks =
		line || track ? Cast<USampleBuildState>(body.GetBuildGun()->GetCurrentState()) : nullptr;
	return !clicks || !clicks->IsHalfDone()    ? nullptr
		   : line                              ? line->GetSnappedConnection(0)
		   : track->IsConnectionSnapped(false) ? track->GetSnappedConnectionComponents()[0]
											   : nullptr;
}

/**
 * Returns the nearest of the ends where the preview fits, or the nearest free end if there is no preview. If no end is suitable, returns
 * the nearest one. Null without ends.
 */
static const FEnd* FindBest(const TArray<FEnd>& ends, const AQPCharacterPlayer& body, const AQPHologram* preview)
{
	const UQPConnectionComponent* const start = FindStart(body, preview);
	const auto getDistance = [&](const FEnd& end)
	{
		constexpr double BehindAll = 1e9;
		// New belts, pipes and machines usually begin at an outlet.
		constexpr double Detour = 2000.;
		const bool fits = preview ? FitsPreview(end, *preview, start) : !end.IsJoined;
		const auto* const pipe = Cast<UQPPipeConnectionComponentBase>(end.Connection);
		const bool isDry =
			pipe && pipe->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER && MakesNoFluid(*pipe->GetOwner());
		// Players who hold nothing will probably build a belt, not a pipe.
		const bool isForPipe = !preview && pipe;
		return FVector::Dist(body.GetActorLocation(), end.Place) + (fits ? 0. : BehindAll) +
			   (!start && IsInlet(end) ? Detour : 0.) + (isForPipe || isDry ? 2 * Detour : 0.);
	};
	const auto isNearer = [&](const FEnd& a, const FEnd& b) { return getDistance(a) < getDistance(b); };
	return ends.IsEmpty() ? nullptr : &*std::min_element(ends.begin(), ends.end(), isNearer);
}

bool FNamedThings::FindFittingEnd(const AActor& thing, const AQPHologram& preview, FVector& outPlace) const
{
	TArray<FEnd> ends;
	if (thing.IsA<AQPBuildableFactory>() && preview.IsA<AQPConveyorBeltHologram>())
	{
		AddEnds(thing, ends);
	}
	const FEnd* const end = FindBest(ends, Body, &preview);
	const bool fits = end && FitsPreview(*end, preview, FindStart(Body, &preview));
	outPlace = fits ? end->Place : outPlace;
	return fits;
}

bool FNamedThings::FindEnd(const FString& name, const AQPHologram* preview, FVector& outPlace) const
{
	FString side, owner;
	if (!name.Split(TEXT(" of "), &side, &owner))
	{
		return false;
	}
	TArray<FEnd> ends;
	for (const AActor* const thing : TActorRange<AActor>(Player.GetWorld()))
	{
		if (IsShown(thing) && Match(owner, GetThingName(*thing), GetFullName(*thing)) > 1)
		{
			AddEnds(*thing, ends);
		}
	}
	const auto isOfSide = [&](const FEnd& end)
	{
		// The preview distinguishes several inlets as the player sees them: "the right inlet of Two-Belt Press 2"
		return end.Connection && (GetSideOfEnd(*end.Connection).Equals(side, ESearchCase::IgnoreCase) ||
									 DescribeEndAsSeen(*end.Connection, &Body).StartsWith(TEXT("the ") + side + TEXT(" of ")));
	};
	ends = name.StartsWith(EndOf) ? ends : ends.FilterByPredicate(isOfSide);
	const FEnd* const end = FindBest(ends, Body, preview);
	outPlace = end ? end->Place : outPlace;
	return end != nullptr;
}

bool FNamedThings::IsWithoutEnd(const FString& name) const
{
	FThing thing;
	FVector end;
	return name.StartsWith(EndOf) && !FindEnd(name, nullptr, end) && Find(name.Mid(FString(EndOf).Len()), thing);
}

FString FNamedThings::FindUseAhead() const
{
	constexpr double AsFarAsOneReads = 15000.;
	FVector eyes;
	FRotator view;
	Player.GetPlayerViewPoint(eyes, view);
	FHitResult hit;
	const AActor* const thing = Body.FindUsableFrom(eyes, view.Vector(), AsFarAsOneReads, hit);
	const auto* const plants = Cast<UHierarchicalInstancedStaticMeshComponent>(hit.GetComponent());
	return !thing ? FString() : plants && thing->IsA<AQPFoliagePickup>() ? GetPlantName(*plants) : GetThingName(*thing);
}
