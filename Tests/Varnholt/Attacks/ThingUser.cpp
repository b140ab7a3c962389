#include "ThingUser.h"

#include "AlteredClient.h"
#include "BuildGun/QPBuildGun.h"
#include "Common/QPUseableInterface.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Equipment/QPEquipment.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/QPBuildablePipelineSupport.h"
#include "Pipes/QPPipeBuilder.h"
#include "Player/QPPlayerController.h"
#include "Player/QPRemoteCallObject.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Requests/SampleRequests.h"
#include "SampleContent.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"
#include "UseKey.h"

/** Number of frames for which the player stays at one thing. */
static constexpr int32 FramesPerVisit = 12;

FThingUser::~FThingUser()
{
	Leave();
}

void FThingUser::Leave()
{
	if (Builder.IsValid())
	{
		// Removes the new pipes and their supports, because they would fill the memory in long attacks.
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(Builder->GetWorld()))
		{
			const bool isPipe = building->IsA<AQPBuildablePipeBase>() || building->IsA<AQPBuildablePipelineSupport>();
			if (isPipe && building->CreationTime > Builder->CreationTime)
			{
				IQPDismantleInterface::Execute_Dismantle(building);
			}
		}
		Builder->DriverLeave();
		Builder->Destroy();
	}
	if (Building.IsValid())
	{
		TArray<AActor*> parts = {Building.Get()};
		IQPDismantleInterface::Execute_GetChildDismantleActors(Building.Get(), parts);
		for (AActor* const part : parts)
		{
			IQPDismantleInterface::Execute_Dismantle(part);
		}
	}
}

void FThingUser::Tick()
{
	const UNetConnection* const connection = Bench.GetConnection(Machine);
	// The server may have disconnected the player without the client knowing yet.
	AQPCharacterPlayer* const onServer = connection && connection->PlayerController ? FindBodyOnServer(Bench, Machine) : nullptr;
	AQPCharacterPlayer* const body = onServer ? Bench.FindCopy(Machine, onServer) : nullptr;
	if (!body)
	{
		return;
	}
	if (NumFramesLeft-- <= 0)
	{
		NumFramesLeft = FramesPerVisit;
		Visit(*onServer);
	}
	constexpr int32 CallsPerFrame = 8;
	LookAround(*body);
	for (int32 call = 0; call < CallsPerFrame; ++call)
	{
		// Half of the calls belong to equipment, because the player has less of it than there are kinds of requests.
		const TArray<FTargets>& group = call % 2 == 0 ? Equipment : Requests;
		if (!group.IsEmpty())
		{
			const FTargets& targets = Pick(group);
			Call(*Pick(targets.Objects), Pick(targets.Functions));
		}
	}
}

AActor* FThingUser::FindThing(UWorld& world)
{
	TMap<UClass*, AActor*> things;
	for (AActor* const thing : TActorRange<AActor>(&world))
	{
		if (thing->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(thing) &&
			!thing->IsA<AQPCharacterPlayer>())
		{
			things.Add(thing->GetClass(), thing);
		}
	}
	if (Random.RandHelper(2) == 0)
	{
		TArray<UClass*> kinds;
		things.GetKeys(kinds);
		return kinds.IsEmpty() ? nullptr : things[Pick(kinds)];
	}
	// The camp has only some of the buildings.
	const auto standsAlone = [](const UClass* type)
	{
		return !type->HasAnyClassFlags(CLASS_Abstract) && type->GetPathName().StartsWith(TEXT("/Game/")) &&
			   !type->IsChildOf(AQPBuildableConveyorBase::StaticClass()) &&
			   !type->IsChildOf(AQPBuildablePipeBase::StaticClass()) &&
			   !type->IsChildOf(AQPBuildableRailroadTrack::StaticClass()) && !type->IsChildOf(AQPBuildableWire::StaticClass());
	};
	constexpr double Away = 20000.;
	static const TArray<UClass*> types = FAlteredClient::FindTypes(AQPBuildable::StaticClass()).FilterByPredicate(standsAlone);
	Building = world.SpawnActor<AQPBuildable>(Pick(types), FVector(Away, Away, 0), FRotator::ZeroRotator);
	return Building.Get();
}

void FThingUser::Visit(AQPCharacterPlayer& onServer)
{
	Leave();
	constexpr int32 VisitsPerPlant = 5;
	FVector stand;
	const AActor* const thing = Random.RandHelper(VisitsPerPlant) == 0 ? nullptr : FindThing(*onServer.GetWorld());
	if (thing)
	{
		constexpr double Above = 100.;
		const FBox box = thing->GetComponentsBoundingBox();
		stand = FVector(box.GetCenter().X, box.GetCenter().Y, box.Max.Z + Above);
	}
	if (thing || FindPlant(*onServer.GetWorld(), stand))
	{
		onServer.SetActorLocation(stand);
		Bench.FindCopy(Machine, &onServer)->SetActorLocation(stand);
	}
	GiveItems(onServer);
	constexpr int32 VisitsPerDrive = 4;
	if (Random.RandHelper(VisitsPerDrive) == 0)
	{
		constexpr double Above = 300.;
		Builder = onServer.GetWorld()->SpawnActor<AQPPipeBuilder>(LoadSample<AQPPipeBuilder>(TEXT("Vehicles/Build_PipeLayer")),
			onServer.GetActorLocation() + FVector(0, 0, Above), FRotator::ZeroRotator);
		Builder->DriverEnter(&onServer);
	}
}

void FThingUser::GiveItems(AQPCharacterPlayer& onServer)
{
	const auto isReal = [](const UClass* type) { return !type->HasAnyClassFlags(CLASS_Abstract); };
	UClass* const item = Pick(FAlteredClient::FindTypes(UQPItemDescriptor::StaticClass()).FilterByPredicate(isReal));
	UClass* const tool = Pick(FAlteredClient::FindTypes(UQPEquipmentDescriptor::StaticClass()).FilterByPredicate(isReal));
	UQPInventoryComponent& pockets = *onServer.GetInventory();
	if (pockets.FindEmptyIndex() == INDEX_NONE)
	{
		pockets.Empty();
	}
	pockets.AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(item), item), true);
	if (UQPInventoryComponentEquipment* const slots = USampleRequests::FindPlaceToWear(onServer, tool))
	{
		slots->Empty();
		slots->AddStack(FInventoryStack(UQPItemDescriptor::GetStackSize(tool), tool), true);
	}
}

bool FThingUser::FindPlant(const UWorld& world, FVector& outStand)
{
	constexpr float Everywhere = 1e6f;
	const FVector beside(100, 0, 100);
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> plants;
	AQPFoliageRemovalSubsystem::Get(&world)->GetFoliageWithinRadius(FVector::ZeroVector, Everywhere, plants);
	TArray<UHierarchicalInstancedStaticMeshComponent*> kinds;
	plants.GetKeys(kinds);
	FTransform plant;
	if (kinds.IsEmpty())
	{
		return false;
	}
	UHierarchicalInstancedStaticMeshComponent* const kind = Pick(kinds);
	const bool isFound = kind->GetInstanceTransform(Pick(plants[kind]), plant, true);
	outStand = plant.GetLocation() + beside;
	return isFound;
}

void FThingUser::LookAround(AQPCharacterPlayer& body)
{
	Place = body.GetActorLocation();
	AtHand.Reset();
	Classes.Reset();
	Equipment.Reset();
	Requests.Reset();
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(body.GetWorld());
	TMap<UClass*, TArray<UObject*>> ownByClass;
	const auto consider = [&](UObject* object)
	{
		if (object->IsA<UQPRemoteCallObject>() || object->IsA<UQPInventoryComponent>() || object->IsA<AQPEquipment>())
		{
			ownByClass.FindOrAdd(object->GetClass()).Add(object);
		}
	};
	for (AActor* const actor : TActorRange<AActor>(body.GetWorld()))
	{
		const bool isOwn = actor == &body || actor->GetOwner() == &body;
		if (!isOwn && !body.CanReach(actor))
		{
			continue;
		}
		AtHand.Add(actor);
		if (isOwn && !actor->IsA<AQPBuildGun>())
		{
			consider(actor);
		}
		if (recipes)
		{
			TArray<TSubclassOf<UQPRecipe>> accepted;
			recipes->GetAvailableRecipesForProducer(actor->GetClass(), accepted);
			Classes.Append(accepted);
		}
		actor->ForEachComponent<UActorComponent>(false,
			[&](UActorComponent* component)
			{
				AtHand.Add(component);
				if (isOwn)
				{
					consider(component);
				}
				TArray<FInventoryStack> stacks;
				if (const UQPInventoryComponent* const inventory = Cast<UQPInventoryComponent>(component))
				{
					inventory->GetInventoryStacks(stacks);
				}
				for (const FInventoryStack& stack : stacks)
				{
					Classes.AddUnique(stack.Item.GetItemClass().Get());
				}
			});
	}
	constexpr float PlantRadius = 500.f;
	Plants.Reset();
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> near;
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(body.GetWorld());
	if (foliage && foliage->GetFoliageWithinRadius(Place, PlantRadius, near))
	{
		for (const auto& [kind, plants] : near)
		{
			Plants.Add(foliage->GetStableInstanceId(kind, plants[0]));
		}
	}
	ForEachObjectWithOuter(Machine.GetController(), consider);
	if (AQPPipeBuilder* const builder = Machine.GetController()->GetPawn<AQPPipeBuilder>())
	{
		ownByClass.Add(builder->GetClass(), {builder});
	}
	for (auto& [type, objects] : ownByClass)
	{
		FTargets targets{MoveTemp(objects), {}};
		for (UFunction* const function : TFieldIterator<UFunction>(type))
		{
			if (function->HasAnyFunctionFlags(FUNC_NetServer))
			{
				targets.Functions.Add(function);
			}
		}
		if (!targets.Functions.IsEmpty())
		{
			(type->IsChildOf(AActor::StaticClass()) ? Equipment : Requests).Add(MoveTemp(targets));
		}
	}
}

void FThingUser::Call(UObject& target, UFunction* function)
{
	AActor* const actor = target.IsA<AActor>() ? static_cast<AActor*>(&target) : target.GetTypedOuter<AActor>();
	if (UNetDriver* const driver = actor ? actor->GetNetDriver() : nullptr)
	{
		FStructOnScope arguments(function);
		Fill(function, arguments.GetStructMemory());
		driver->ProcessRemoteFunction(actor, function, arguments.GetStructMemory(), nullptr, nullptr, &target);
	}
}

void FThingUser::Fill(const UStruct* type, void* container)
{
	for (const FProperty* const property : TFieldIterator<FProperty>(type))
	{
		Fill(*property, property->ContainerPtrToValuePtr<void>(container));
	}
}

UClass* FThingUser::PickClass(UClass* base)
{
	const TArray<UClass*> known = Classes.FilterByPredicate([base](const UClass* type) { return type && type->IsChildOf(base); });
	if (!known.IsEmpty())
	{
		return Pick(known);
	}
	const TArray<UClass*>* const found = Types.Find(base);
	const TArray<UClass*>& types = found ? *found : Types.Add(base, FAlteredClient::FindTypes(base));
	return types.IsEmpty() ? nullptr : Pick(types);
}

void FThingUser::Fill(const FProperty& property, void* value)
{
	constexpr float Around = 100.f;
	if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
	{
		number->IsFloatingPoint() ? number->SetFloatingPointPropertyValue(value, Random.FRandRange(0.f, 2.f))
								  : number->SetIntPropertyValue(value, int64(Random.RandHelper(6)));
	}
	else if (const FEnumProperty* const choice = CastField<FEnumProperty>(&property))
	{
		choice->GetUnderlyingProperty()->SetIntPropertyValue(value, int64(Random.RandHelper(choice->GetEnum()->NumEnums())));
	}
	else if (const FBoolProperty* const yes = CastField<FBoolProperty>(&property))
	{
		yes->SetPropertyValue(value, Random.RandHelper(2) == 0);
	}
	else if (property.IsA<FStrProperty>())
	{
		*static_cast<FString*>(value) = FString::Printf(TEXT("Name %d"), Random.RandHelper(10));
	}
	else if (const FClassProperty* const type = CastField<FClassProperty>(&property))
	{
		type->SetObjectPropertyValue(value, PickClass(type->MetaClass));
	}
	else if (const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&property))
	{
		const TArray<UObject*> allowed =
			AtHand.FilterByPredicate([reference](const UObject* object) { return reference->IsAllowed(object); });
		reference->SetObjectPropertyValue(value, allowed.IsEmpty() ? nullptr : Pick(allowed));
	}
	else if (const FStructProperty* const members = CastField<FStructProperty>(&property))
	{
		if (members->Struct->IsChildOf(TBaseStructure<FVector>::Get()))
		{
			*static_cast<FVector*>(value) = Place + Random.VRand() * Around;
		}
		else if (members->Struct == FFoliageInstanceStableId::StaticStruct() && !Plants.IsEmpty())
		{
			*static_cast<FFoliageInstanceStableId*>(value) = Pick(Plants);
		}
		else if (members->Struct != TBaseStructure<FQuat>::Get())
		{
			Fill(members->Struct, value);
		}
	}
	else if (const FArrayProperty* const list = CastField<FArrayProperty>(&property))
	{
		FScriptArrayHelper elements(list, value);
		elements.Resize(1 + Random.RandHelper(3));
		for (int32 index = 0; index < elements.Num(); ++index)
		{
			Fill(*list->Inner, elements.GetRawPtr(index));
		}
	}
}
