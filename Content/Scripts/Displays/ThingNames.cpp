#include "ThingNames.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildingTagInterface.h"
#include "Buildables/QPDismantleInterface.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseableInterface.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Directions.h"
#include "Engine/HitResult.h"
#include "Engine/Level.h"
#include "Engine/OverlapResult.h"
#include "Environment/QPDecorationActor.h"
#include "Environment/QPSporeFlower.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPDestructibleActor.h"
#include "GameFramework/PlayerController.h"
#include "Items/QPDecorationDescriptor.h"
#include "Items/QPItemPickup.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerState.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlockPickup.h"
#include "ProxmeshManager.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Resources/QPPortableMiner.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleMachineRequests.h"
#include "SampleSignpost.h"
#include "Settings/QPFactorySettings.h"
#include "Storage/QPCrate.h"
#include "UObject/Property.h"

FString GetThingName(const AActor& thing)
{
	if (const AQPItemPickup* const pickup = Cast<AQPItemPickup>(&thing))
	{
		return pickup->IsPickedUp() ? FString() : UQPItemDescriptor::GetItemName(pickup->GetPickupItemClass()).ToString();
	}
	if (const AQPResourceNodeBase* const node = Cast<AQPResourceNodeBase>(&thing))
	{
		// Players use the machine on an occupied node, not the node. On clients, the resource class of distant nodes may be null.
		return node->IsOccupied() || !node->GetResourceClass() ? FString() : node->GetResourceName().ToString();
	}
	if (const AQPCrate* const crate = Cast<AQPCrate>(&thing))
	{
		return const_cast<AQPCrate*>(crate)->GetActorRepresentationText().ToString();
	}
	if (const ASampleSignpost* const place = Cast<ASampleSignpost>(&thing))
	{
		return place->GetPlaceName().ToString();
	}
	if (const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(&thing))
	{
		// Finds the player also while the character sits in a vehicle.
		const AQPPlayerState* const state = player->GetControllingPlayerState();
		return state ? state->GetPlayerName() : FString();
	}
	if (const AQPUnlockPickup* const find = Cast<AQPUnlockPickup>(&thing))
	{
		return IQPUseableInterface::Execute_IsUseable(find)
				   ? UQPSchematic::GetSchematicDisplayName(find->GetSchematic()).ToString()
				   : FString();
	}
	// Items that players have placed in the world
	if (const AQPDecorationActor* const figure = Cast<AQPDecorationActor>(&thing))
	{
		return UQPItemDescriptor::GetItemName(figure->GetDecorationDescriptor()).ToString();
	}
	if (const AQPBoomBoxPlayer* const music = Cast<AQPBoomBoxPlayer>(&thing))
	{
		// Returns no name for a music box that a player carries, because it counts as part of this player.
		return IQPUseableInterface::Execute_IsUseable(music)
				   ? UQPItemDescriptor::GetItemName(UQPFactorySettings::Get()->mBoomBoxEquipmentDesc).ToString()
				   : FString();
	}
	if (thing.IsA<AQPPortableMiner>())
	{
		return TEXT("Hand Drill");
	}
	if (thing.Implements<UQPDismantleInterface>())
	{
		return IQPDismantleInterface::Execute_GetDismantleDisplayName(&thing, nullptr).ToString();
	}
	// Creatures, flowers, fences and rocks have no name of their own, so the content sets it as a tag. Dead and broken ones get no name.
	if (!thing.Tags.IsEmpty())
	{
		const AQPCharacterBase* const creature = Cast<AQPCharacterBase>(&thing);
		const AQPSporeFlower* const flower = Cast<AQPSporeFlower>(&thing);
		const AQPDestructibleActor* const target = Cast<AQPDestructibleActor>(&thing);
		const bool isGone = (creature && !creature->IsAliveAndWell()) || (flower && flower->IsDying()) ||
							(target && target->GetDestructibleActorState() != EDestructibleActorState::DSS_Intact);
		return isGone ? FString() : thing.Tags[0].ToString();
	}
	// Other usable objects have their name in a property of their Blueprint class.
	const FTextProperty* const name = FindFProperty<FTextProperty>(thing.GetClass(), TEXT("mDisplayName"));
	const bool isUsable = thing.Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(&thing);
	return name && isUsable ? name->ContainerPtrToValuePtr<FText>(&thing)->ToString() : FString();
}

FString GetOwnName(const AActor& thing)
{
	if (thing.IsA<ASampleSignpost>())
	{
		return GetThingName(thing);
	}
	if (const AQPBuildableRailroadStation* const station = Cast<AQPBuildableRailroadStation>(&thing))
	{
		return station->GetStationIdentifier() ? station->GetStationIdentifier()->GetStationName().ToString() : FString();
	}
	const AActor* const named = USampleMachineRequests::FindNamed(const_cast<AActor*>(&thing));
	return named ? IQPBuildingTagInterface::Execute_GetBuildingTag(named) : FString();
}

FString GetFullName(const AActor& thing)
{
	const FString own = GetOwnName(thing);
	const FString kind = GetThingName(thing);
	// Players need no numbers. Items on the ground have none, because they can have the same names as resource nodes.
	if (!own.IsEmpty() || kind.IsEmpty() || thing.IsA<AQPCharacterPlayer>() || thing.IsA<AQPItemPickup>())
	{
		return own.IsEmpty() ? kind : own;
	}
	// A temporary actor has the number of its record.
	const AQPBuildable* const building = Cast<AQPBuildable>(&thing);
	const int32 number = building && building->GetIsLightweightTemporary() ? building->GetRuntimeDataIndex() + 1
																		   : thing.GetLevel()->GetNumber(thing);
	return FString::Printf(TEXT("%s %d"), *kind, number);
}

FString GetSideOfEnd(const UActorComponent& end)
{
	const UQPFactoryConnectionComponent* const belt = Cast<UQPFactoryConnectionComponent>(&end);
	const UQPPipeConnectionComponentBase* const pipe = Cast<UQPPipeConnectionComponentBase>(&end);
	const bool isInlet = (belt && belt->GetDirection() == EFactoryConnectionDirection::FCD_INPUT) ||
						 (pipe && pipe->GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER);
	const bool isOutlet = (belt && belt->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT) ||
						  (pipe && pipe->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER);
	const bool isPanel = end.IsA<UQPCircuitConnectionComponent>() && end.GetOwner()->IsA<AQPBuildableLightsControlPanel>();
	const UQPPowerConnectionComponent* const power = Cast<UQPPowerConnectionComponent>(&end);
	const bool isTop = power && power->GetPowerConnectionType() == EPowerConnectionType::PCT_PowerTower;
	// Stations have a separate fuel inlet, which accepts only fuel.
	const bool isForFuel = isInlet && end.ComponentHasTag(TEXT("Fuel"));
	return isForFuel                                        ? TEXT("fuel inlet")
		   : isInlet                                        ? TEXT("inlet")
		   : isOutlet                                       ? TEXT("outlet")
		   : isTop                                          ? TEXT("top")
		   : !isPanel                                       ? TEXT("")
		   : end.GetFName() == TEXT("DownstreamConnection") ? TEXT("lamp side")
															: TEXT("power side");
}

FString DescribeEnd(const UActorComponent& end)
{
	const FString side = GetSideOfEnd(end);
	return (side.IsEmpty() ? FString() : TEXT("the ") + side + TEXT(" of ")) + GetThingName(*end.GetOwner());
}

FString DescribeEndAsSeen(const UActorComponent& end, const APawn* viewer)
{
	const FString side = GetSideOfEnd(end);
	TArray<FVector> places;
	end.GetOwner()->ForEachComponent<UQPConnectionComponent>(false,
		[&](const UQPConnectionComponent* other)
		{
			// Belts and pipes have different classes.
			if (other->GetClass() == end.GetClass() && GetSideOfEnd(*other) == side)
			{
				places.Add(other->GetComponentLocation());
			}
		});
	if (!viewer || side.IsEmpty() || places.Num() < 2)
	{
		return (side.IsEmpty() ? FString() : TEXT("the ") + side + TEXT(" of ")) + GetFullName(*end.GetOwner());
	}
	const FVector way =
		static_cast<const USceneComponent&>(end).GetComponentLocation() - FBox(places.GetData(), places.Num()).GetCenter();
	return FString::Printf(
		TEXT("the %s %s of %s"), TellSideOf(*viewer, *end.GetOwner(), way), *side, *GetFullName(*end.GetOwner()));
}

FString DescribeThing(const AActor& thing)
{
	const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(&thing);
	const auto getEnd = [wire](int32 index)
	{
		const UQPCircuitConnectionComponent* const end = wire->GetConnection(index);
		return end && end->GetOwner() ? DescribeEnd(*end) : FString(TEXT("nowhere"));
	};
	return GetThingName(thing) + (wire ? TEXT(" from ") + getEnd(0) + TEXT(" to ") + getEnd(1) : FString());
}

FString JoinNames(TArray<FString> names, int32 most)
{
	if (names.Num() > most)
	{
		names.SetNum(most);
		names.Add(TEXT("and more"));
	}
	return FString::Join(names, TEXT(", "));
}

template <typename T>
static const AActor* FindThing(const T& found, bool (AProxmeshManager::*resolve)(const T&, FInstanceHandle&) const)
{
	const AProxmeshManager* const instances = Cast<AProxmeshManager>(found.GetActor());
	FInstanceHandle handle;
	if (!instances || !(instances->*resolve)(found, handle))
	{
		return instances ? nullptr : found.GetActor();
	}
	const UClass* const type = handle.GetOwnerClass();
	// Floors and similar pieces have no actor of their own. Their instances belong to a subsystem.
	const AActor* const owner = handle.GetOwner();
	return !type || (owner && owner->IsA(type)) ? owner : CastChecked<AActor>(type->GetDefaultObject());
}

const AActor* FindThing(const FHitResult& hit)
{
	return FindThing(hit, &AProxmeshManager::ResolveHit);
}

const AActor* FindThing(const FOverlapResult& overlap)
{
	return FindThing(overlap, &AProxmeshManager::ResolveOverlap);
}

FString GetCauseOfWound(const AActor& victim, const UClass* damageType, const AActor* causer)
{
	// Names the actor that caused the damage, or else its instigator, such as the shooter. Never names the victim.
	for (const AActor* const culprit : {causer, causer ? static_cast<const AActor*>(causer->GetInstigator()) : nullptr})
	{
		const FString name = culprit && culprit != &victim ? GetThingName(*culprit) : FString();
		if (!name.IsEmpty())
		{
			return name;
		}
	}
	static const TMap<FName, const TCHAR*> Words = {
		{TEXT("Damage_Fall_C"), TEXT("a fall")},
		{TEXT("Damage_Radiation_C"), TEXT("radiation")},
		{TEXT("Damage_Drowning_C"), TEXT("drowning")},
		{TEXT("Damage_Gas_C"), TEXT("gas")},
		{TEXT("Damage_Blast_C"), TEXT("an explosion")},
	};
	const TCHAR* const* const words = damageType ? Words.Find(damageType->GetFName()) : nullptr;
	return words ? FString(*words) : FString();
}

FString GetKeyName(const APawn* pawn, const TCHAR* action)
{
	APlayerController* const player = pawn ? pawn->GetController<APlayerController>() : nullptr;
	return player ? UQPInputLibrary::GetInputActionNameAsText(player, action, false).ToString() : FString();
}

FString GetTurningKey(const APawn* builder)
{
	return GetKeyName(builder, TEXT("BuildGun_ScrollUp"));
}
