#include "ProxmeshManager.h"

#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "PhysicsEngine/PhysScene.h"
#include "ProxmeshComponent.h"
#include "ProxmeshInstance.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshSubsystem.h"

static constexpr int32 BlockSize = 1024;

bool AProxmeshManager::bIsAbsent = false;

AProxmeshManager::AProxmeshManager(const FObjectInitializer& initializer) : Super(initializer)
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
}

AProxmeshManager::~AProxmeshManager() = default;

void AProxmeshManager::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	GetWorld()->GetPhysicsScene()->OnActorCollisionSwitched.AddUObject(this, &ThisClass::OnActorCollisionSwitched);
}

void AProxmeshManager::EndPlay(const EEndPlayReason::Type reason)
{
	if (FPhysScene* const scene = GetWorld()->GetPhysicsScene())
	{
		scene->OnActorCollisionSwitched.RemoveAll(this);
	}
	Super::EndPlay(reason);
}

// The world's manager.

AProxmeshManager* AProxmeshManager::GetInstanceManager(const UObject* worldContext)
{
	const UProxmeshSubsystem* const subsystem =
		worldContext ? UWorld::GetSubsystem<UProxmeshSubsystem>(worldContext->GetWorld()) : nullptr;
	return subsystem ? subsystem->Manager.Get() : nullptr;
}

AProxmeshManager* AProxmeshManager::GetOrMake(const UObject* worldContext)
{
	UProxmeshSubsystem* const subsystem =
		worldContext ? UWorld::GetSubsystem<UProxmeshSubsystem>(worldContext->GetWorld()) : nullptr;
	if (subsystem && !subsystem->Manager)
	{
		subsystem->Manager = subsystem->GetWorldRef().SpawnActor<AProxmeshManager>();
	}
	return subsystem ? subsystem->Manager.Get() : nullptr;
}

// Adding and removing.

void AProxmeshManager::SetInstancedStatic(UObject* owner, const FTransform& world, UProxmeshDataObject* data,
	TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass)
{
	AProxmeshManager* const manager = data ? GetOrMake(owner) : nullptr;
	if (!manager)
	{
		return;
	}
	outHandles.Reserve(outHandles.Num() + data->Instances.Num());
	for (const FInstanceData& entry : data->Instances)
	{
		outHandles.Add(manager->AddInstance(owner, world, entry, hidden, ownerClass));
	}
}

void AProxmeshManager::SetInstanceFromDataStatic(
	UObject* owner, const FTransform& world, const FInstanceData& data, FInstanceHandle*& outHandle, bool hidden)
{
	AProxmeshManager* const manager = GetOrMake(owner);
	outHandle = manager ? manager->AddInstance(owner, world, data, hidden, nullptr) : nullptr;
}

void AProxmeshManager::RemoveInstances(UObject*, TArray<FInstanceHandle*>& handles, bool)
{
	for (const FInstanceHandle* handle : handles)
	{
		if (handle && handle->IsLive())
		{
			static_cast<AProxmeshManager*>(handle->GetComponent()->GetOwner())->RemoveInstance(*handle->Instance);
		}
	}
}

FInstanceHandle* AProxmeshManager::AddInstance(
	UObject* owner, const FTransform& world, const FInstanceData& data, bool hidden, UClass* ownerClass)
{
	if (Blocks.IsEmpty() || NumInLastBlock == BlockSize)
	{
		Blocks.Emplace(new FProxmeshInstance[BlockSize]);
		NumInLastBlock = 0;
	}
	FProxmeshInstance& instance = Blocks.Last()[NumInLastBlock++];
	AActor* const actor = Cast<AActor>(owner);
	instance.OwnerClass = ownerClass ? ownerClass : owner->GetClass();
	instance.bIsHidden = hidden;

	UProxmeshComponent* component = FindComponent(data);
	if (actor && !actor->GetActorEnableCollision())
	{
		component = FindTwin(*component);
	}
	PlaceInstance(instance, *component, data.RelativeTransform * world);
	component->SetCustomData(instance.Index, data.CustomFloats);
	SetInstanceOwner(instance, actor);
	++NumInstances;
	return &instance.Handle;
}

void AProxmeshManager::RemoveInstance(FProxmeshInstance& instance)
{
	LeaveOwner(instance);
	TakeFromComponent(instance);
	instance.Component = nullptr;
	instance.Index = INDEX_NONE;
	instance.CustomData.Empty();
	--NumInstances;
}

void AProxmeshManager::PlaceInstance(FProxmeshInstance& instance, UProxmeshComponent& component, const FTransform& transform)
{
	// Known before the body is there: whoever hears of the body may ask whose it is.
	instance.Component = &component;
	instance.Index = component.Instances.Add(&instance);
	component.AddInstance(transform);
}

void AProxmeshManager::TakeFromComponent(FProxmeshInstance& instance)
{
	UProxmeshComponent& component = *instance.Component;
	component.Instances.Last()->Index = instance.Index;
	component.Instances.RemoveAtSwap(instance.Index);
	component.RemoveInstance(instance.Index);
}

// Components.

UProxmeshComponent* AProxmeshManager::FindComponent(const FInstanceData& data)
{
	const uint32 hash = HashCombine(PointerHash(data.Mesh.Get()), GetTypeHash(data.CollisionProfile));
	TArray<UProxmeshComponent*, TInlineAllocator<8>> candidates;
	Components.MultiFind(hash, candidates);
	for (UProxmeshComponent* candidate : candidates)
	{
		if (candidate->IsFor(data))
		{
			return candidate;
		}
	}
	return Components.Add(hash, MakeComponent(data, true));
}

UProxmeshComponent* AProxmeshManager::FindTwin(UProxmeshComponent& component)
{
	if (!component.Twin)
	{
		component.Twin = MakeComponent(component.Common, !component.bIsSolid);
		component.Twin->Twin = &component;
	}
	return component.Twin;
}

UProxmeshComponent* AProxmeshManager::MakeComponent(const FInstanceData& data, bool solid)
{
	UProxmeshComponent* const component = NewObject<UProxmeshComponent>(this);
	component->SetUp(data, solid);
	component->SetMobility(EComponentMobility::Static);
	component->SetupAttachment(RootComponent);
	component->RegisterComponent();
	return component;
}

// Owners, and whether they can be met.

void AProxmeshManager::SetInstanceOwner(FProxmeshInstance& instance, AActor* owner)
{
	LeaveOwner(instance);
	instance.Owner = owner;
	instance.OwnerAddress = owner;
	if (owner)
	{
		FProxmeshInstance*& ring = ByOwner.FindOrAdd(owner);
		if (ring)
		{
			instance.Next = ring->Next;
			instance.Previous = ring;
			ring->Next->Previous = &instance;
			ring->Next = &instance;
		}
		ring = &instance;
	}
	if (instance.Component->bIsSolid != (!owner || owner->GetActorEnableCollision()))
	{
		MoveToTwin(instance);
	}
}

void AProxmeshManager::LeaveOwner(FProxmeshInstance& instance)
{
	if (!instance.OwnerAddress)
	{
		return;
	}
	if (instance.Next == &instance)
	{
		ByOwner.Remove(instance.OwnerAddress);
	}
	else
	{
		ByOwner[instance.OwnerAddress] = instance.Next;
		instance.Next->Previous = instance.Previous;
		instance.Previous->Next = instance.Next;
		instance.Next = instance.Previous = &instance;
	}
	instance.OwnerAddress = nullptr;
}

void AProxmeshManager::OnActorCollisionSwitched(AActor* actor)
{
	FProxmeshInstance* const first = ByOwner.FindRef(actor);
	FProxmeshInstance* instance = first;
	while (instance)
	{
		// Another actor may have stood at this address, and left its instances behind.
		if (instance->Owner == actor && instance->Component->bIsSolid != actor->GetActorEnableCollision())
		{
			MoveToTwin(*instance);
		}
		instance = instance->Next != first ? instance->Next : nullptr;
	}
}

void AProxmeshManager::MoveToTwin(FProxmeshInstance& instance)
{
	UProxmeshComponent& from = *instance.Component;
	FTransform transform;
	from.GetInstanceTransform(instance.Index, transform);
	const int32 numFloats = from.NumCustomDataFloats;
	const TArray<float> floats(from.PerInstanceSMCustomData.GetData() + instance.Index * numFloats, numFloats);
	TakeFromComponent(instance);
	PlaceInstance(instance, *FindTwin(from), transform);
	instance.Component->SetCustomData(instance.Index, floats);
}

// Data for materials.

void AProxmeshManager::SetCustomPrimitiveDataOnHandle(FInstanceHandle* handle, const TArray<float>& data, bool updateNow)
{
	if (handle && handle->IsLive())
	{
		FProxmeshInstance& instance = *handle->Instance;
		instance.CustomData = data;
		// A shorter array leaves nothing of the last one.
		TArray<float> floats = data;
		floats.SetNumZeroed(instance.Component->NumCustomDataFloats);
		instance.Component->SetCustomData(instance.Index, floats, updateNow);
	}
}

void AProxmeshManager::SetCustomPrimitiveDataOnHandles(
	const TArray<FInstanceHandle*>& handles, const TArray<float>& data, bool updateNow)
{
	for (FInstanceHandle* handle : handles)
	{
		SetCustomPrimitiveDataOnHandle(handle, data, updateNow);
	}
}

// From hits to instances.

bool AProxmeshManager::ResolveHit(const FHitResult& hit, FInstanceHandle& outHandle) const
{
	return Resolve(hit.GetComponent(), hit.Item, outHandle);
}

bool AProxmeshManager::ResolveOverlap(const FOverlapResult& overlap, FInstanceHandle& outHandle) const
{
	return Resolve(overlap.GetComponent(), overlap.ItemIndex, outHandle);
}

bool AProxmeshManager::Resolve(const UPrimitiveComponent* component, int32 index, FInstanceHandle& outHandle) const
{
	const UProxmeshComponent* const own =
		component && component->GetOwner() == this ? Cast<UProxmeshComponent>(component) : nullptr;
	if (!own || !own->Instances.IsValidIndex(index))
	{
		return false;
	}
	outHandle = own->Instances[index]->Handle;
	return true;
}
