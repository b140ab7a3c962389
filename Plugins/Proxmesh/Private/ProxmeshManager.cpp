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

// Manager of a world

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

// Adding and removing

void AProxmeshManager::SetInstancedStatic(UObject* owner, const FTransform& world, UProxmeshDataObject* data,
	TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass)
{
	SetInstancedStaticInBulk(owner, {&world, 1}, data, outHandles, hidden, ownerClass);
}

void AProxmeshManager::SetInstancedStaticInBulk(UObject* owner, TArrayView<const FTransform> worlds, UProxmeshDataObject* data,
	TArray<FInstanceHandle*>& outHandles, bool hidden, TSubclassOf<AActor> ownerClass)
{
	AProxmeshManager* const manager = data ? GetOrMake(owner) : nullptr;
	if (!manager)
	{
		return;
	}
	TArray<UProxmeshComponent*, TInlineAllocator<8>> components;
	for (const FInstanceData& entry : data->Instances)
	{
		components.Add(&manager->FindComponent(entry));
	}
	outHandles.Reserve(outHandles.Num() + worlds.Num() * components.Num());
	for (const FTransform& world : worlds)
	{
		for (int32 index = 0; index < components.Num(); ++index)
		{
			outHandles.Add(manager->AddInstance(owner, world, data->Instances[index], *components[index], hidden, ownerClass));
		}
	}
}

void AProxmeshManager::SetInstanceFromDataStatic(
	UObject* owner, const FTransform& world, const FInstanceData& data, FInstanceHandle*& outHandle, bool hidden)
{
	AProxmeshManager* const manager = GetOrMake(owner);
	outHandle = manager ? manager->AddInstance(owner, world, data, manager->FindComponent(data), hidden, nullptr) : nullptr;
}

void AProxmeshManager::RemoveInstances(UObject*, TArray<FInstanceHandle*>& handles, bool)
{
	// Uses indices, because listeners may empty the array.
	for (int32 index = 0; index < handles.Num(); ++index)
	{
		const FInstanceHandle* const handle = handles[index];
		if (handle && handle->IsLive())
		{
			static_cast<AProxmeshManager*>(handle->GetComponent()->GetOwner())->RemoveInstance(*handle->Instance);
		}
	}
}

FInstanceHandle* AProxmeshManager::AddInstance(UObject* owner, const FTransform& world, const FInstanceData& data,
	UProxmeshComponent& component, bool hidden, UClass* ownerClass)
{
	if (Blocks.IsEmpty() || NumInLastBlock == BlockSize)
	{
		Blocks.Emplace(new FProxmeshInstance[BlockSize]);
		NumInLastBlock = 0;
	}
	FProxmeshInstance& instance = Blocks.Last()[NumInLastBlock++];
	instance.OwnerClass = ownerClass ? ownerClass : owner->GetClass();
	instance.bIsHidden = hidden;
	JoinOwner(instance, Cast<AActor>(owner));
	++NumInstances;
	component.AddRecord(instance, data.RelativeTransform * world);
	component.SetCustomData(instance.Index, data.CustomFloats);
	return &instance.Handle;
}

void AProxmeshManager::RemoveInstance(FProxmeshInstance& instance)
{
	if (instance.Component->RemoveRecord(instance))
	{
		LeaveOwner(instance);
		--NumInstances;
	}
}

// Components

UProxmeshComponent& AProxmeshManager::FindComponent(const FInstanceData& data)
{
	const uint32 hash = HashCombine(PointerHash(data.Mesh.Get()), GetTypeHash(data.CollisionProfile));
	TArray<UProxmeshComponent*, TInlineAllocator<8>> candidates;
	Components.MultiFind(hash, candidates);
	for (UProxmeshComponent* candidate : candidates)
	{
		if (candidate->IsFor(data))
		{
			return *candidate;
		}
	}
	UProxmeshComponent* const component = NewObject<UProxmeshComponent>(this);
	component->SetUp(data);
	component->SetMobility(EComponentMobility::Static);
	component->SetupAttachment(RootComponent);
	component->RegisterComponent();
	Components.Add(hash, component);
	return *component;
}

// Owners and their collision

void AProxmeshManager::SetInstanceOwner(FProxmeshInstance& instance, AActor* owner)
{
	if (instance.Owner != owner)
	{
		instance.Component->ChangeOwner(instance,
			[&]
			{
				LeaveOwner(instance);
				JoinOwner(instance, owner);
			});
	}
}

void AProxmeshManager::JoinOwner(FProxmeshInstance& instance, AActor* owner)
{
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
	// Collected first, because listeners may remove instances.
	TArray<FProxmeshInstance*, TInlineAllocator<16>> instances;
	FProxmeshInstance* const first = ByOwner.FindRef(actor);
	for (FProxmeshInstance* instance = first; instance; instance = instance->Next != first ? instance->Next : nullptr)
	{
		instances.Add(instance);
	}
	for (const FProxmeshInstance* instance : instances)
	{
		// An older actor may have had this address, and left its instances behind.
		if (instance->Component && instance->Owner == actor)
		{
			instance->Component->UpdateInstanceCollision(instance->Index);
		}
	}
}

// Values for materials

void AProxmeshManager::SetCustomPrimitiveDataOnHandle(FInstanceHandle* handle, const TArray<float>& data, bool updateNow)
{
	if (handle && handle->IsLive())
	{
		UProxmeshComponent& component = *handle->Instance->Component;
		const int32 index = handle->Instance->Index;
		component.SetCustomData(index, data, updateNow);
		// Resets the remaining values if the array is shorter.
		for (int32 slot = data.Num(); slot < component.NumCustomDataFloats; ++slot)
		{
			component.SetCustomDataValue(index, slot, 0.f);
		}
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

// Resolving hits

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
	const FProxmeshInstance* const instance = own ? own->FindRecord(index) : nullptr;
	if (instance)
	{
		outHandle = instance->Handle;
	}
	return instance != nullptr;
}
