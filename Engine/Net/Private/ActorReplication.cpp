#include "Components/SceneComponent.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "ServedActor.h"

ENetMode AActor::GetNetMode() const
{
	const UWorld* const world = GetWorld();
	return world ? world->GetNetMode() : NM_Standalone;
}

UNetDriver* AActor::GetNetDriver() const
{
	const UWorld* const world = GetWorld();
	return world ? world->GetNetDriver() : nullptr;
}

UNetConnection* AActor::GetNetConnection() const
{
	return Owner ? Owner->GetNetConnection() : nullptr;
}

bool AActor::HasLocalNetOwner() const
{
	// On a client, two actors can own each other for a moment, because their updates arrive one after the other.
	constexpr int32 MostOwners = 100;
	const AActor* top = this;
	for (int32 count = 0; top->GetOwner() && count < MostOwners; ++count)
	{
		top = top->GetOwner();
	}
	// A client may receive the controller of a pawn before its owner.
	const APawn* const pawn = Cast<APawn>(top);
	const AController* const controller = pawn ? pawn->GetController() : Cast<AController>(top);
	return controller && controller->IsLocalPlayerController();
}

void AActor::SetOwner(AActor* owner)
{
	checkf(!owner || !owner->IsOwnedBy(this), TEXT("%s cannot own %s, which owns it"), *GetNameSafe(owner), *GetName());
	Owner = owner;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, Owner, this);
}

void AActor::SetReplicates(bool replicates)
{
	if (bReplicates != replicates)
	{
		bReplicates = replicates;
		RemoteRole = replicates ? ROLE_SimulatedProxy : ROLE_None;
		UNetDriver* const driver = GetNetDriver();
		if (driver && replicates)
		{
			driver->AddNetworkActor(this);
		}
		else if (driver)
		{
			driver->RemoveNetworkActor(this);
		}
	}
}

void AActor::SetHidden(bool hidden)
{
	bHidden = hidden;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, bHidden, this);
}

void AActor::SetCanBeDamaged(bool canBeDamaged)
{
	bCanBeDamaged = canBeDamaged;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, bCanBeDamaged, this);
}

void AActor::SetReplicateMovement(bool replicateMovement)
{
	bReplicateMovement = replicateMovement;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, bReplicateMovement, this);
}

void AActor::SetAutonomousProxy(bool autonomous, bool)
{
	if (bReplicates)
	{
		RemoteRole = autonomous ? ROLE_AutonomousProxy : ROLE_SimulatedProxy;
	}
}

void AActor::SetNetDormancy(ENetDormancy dormancy)
{
	const ENetDormancy before = NetDormancy;
	NetDormancy = dormancy;
	UNetDriver* const driver = GetNetDriver();
	if (driver && before != dormancy)
	{
		driver->NotifyActorDormancyChange(this, before);
	}
}

void AActor::FlushNetDormancy()
{
	if (UNetDriver* const driver = GetNetDriver())
	{
		driver->FlushActorDormancy(this);
	}
}

void AActor::ForceNetUpdate()
{
	if (UNetDriver* const driver = GetNetDriver())
	{
		driver->ForceNetUpdate(this);
	}
}

void AActor::TearOff()
{
	if (HasAuthority() && !bTearOff)
	{
		bTearOff = true;
		MARK_PROPERTY_DIRTY_FROM_NAME(AActor, bTearOff, this);
		if (UNetDriver* const driver = GetNetDriver())
		{
			driver->NotifyActorTearOff(this);
		}
	}
}

void AActor::AddReplicatedSubObject(UObject* object, ELifetimeCondition condition)
{
	check(object && object->IsIn(this));
	if (!IsReplicatedSubObjectRegistered(object))
	{
		ReplicatedSubObjects.Add({FWeakObjectPtr(object), condition});
		++ReplicatedPartsVersion;
	}
}

void AActor::RemoveReplicatedSubObject(UObject* object)
{
	ReplicatedSubObjects.RemoveAll([object](const FReplicatedSubObject& known) { return known.Object.Get(true) == object; });
	++ReplicatedPartsVersion;
}

bool AActor::IsReplicatedSubObjectRegistered(const UObject* object) const
{
	return ReplicatedSubObjects.ContainsByPredicate(
		[object](const FReplicatedSubObject& known) { return known.Object.Get(true) == object; });
}

void AActor::PreReplication(IRepChangedPropertyTracker&) {}

bool AActor::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const
{
	const auto isOwnedBy = [this](const AActor* viewer)
	{ return viewer && (IsOwnedBy(viewer) || viewer->IsRelevancyOwnerFor(this, Owner, viewer)); };
	if (bAlwaysRelevant || isOwnedBy(viewTarget) || isOwnedBy(realViewer))
	{
		return true;
	}
	if (bNetUseOwnerRelevancy && Owner)
	{
		return Owner->IsNetRelevantFor(realViewer, viewTarget, sourceLocation);
	}
	return !bOnlyRelevantToOwner && !bHidden && FVector::DistSquared(sourceLocation, GetActorLocation()) < NetCullDistanceSquared;
}

bool AActor::IsRelevancyOwnerFor(const AActor*, const AActor* owner, const AActor*) const
{
	return owner == this;
}

void AActor::AddServedReferences(FReferenceCollector& collector)
{
	for (FReplicatedObject* const part : ServedActor->Referencers)
	{
		part->AddReferencedObjects(collector);
	}
}

void AActor::PostNetInit() {}

void AActor::PostNetReceiveLocationAndRotation()
{
	SetActorLocationAndRotation(ReplicatedMovement.Location, ReplicatedMovement.Rotation);
}

void AActor::GatherCurrentMovement()
{
	const USceneComponent* const parent = RootComponent ? RootComponent->GetAttachParent() : nullptr;
	if (!parent)
	{
		AttachmentReplication.AttachParent = nullptr;
		if (bReplicateMovement)
		{
			ReplicatedMovement.Location = GetActorLocation();
			ReplicatedMovement.Rotation = GetActorRotation();
			ReplicatedMovement.LinearVelocity = GetVelocity();
		}
		return;
	}
	// On clients, an attached actor moves together with its parent, so its own movement is not replicated.
	AttachmentReplication.AttachParent = parent->GetOwner();
	AttachmentReplication.AttachComponent = RootComponent->GetAttachParent();
	AttachmentReplication.AttachSocket = RootComponent->GetAttachSocketName();
	AttachmentReplication.LocationOffset = RootComponent->GetRelativeLocation();
	AttachmentReplication.RotationOffset = RootComponent->GetRelativeRotation();
	AttachmentReplication.RelativeScale3D = RootComponent->GetRelativeScale3D();
}

void AActor::OnRep_ReplicatedMovement()
{
	PostNetReceiveLocationAndRotation();
	PostNetReceiveVelocity(ReplicatedMovement.LinearVelocity);
}

void AActor::OnRep_AttachmentReplication()
{
	const FRepAttachment& received = AttachmentReplication;
	if (!RootComponent)
	{
		return;
	}
	if (!received.AttachParent)
	{
		DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
		return;
	}
	USceneComponent* const parent =
		received.AttachComponent ? received.AttachComponent.Get() : received.AttachParent->GetRootComponent();
	// Attaches only if the parent actor has changed. The client may have chosen another component of the same parent.
	if (parent && GetAttachParentActor() != received.AttachParent)
	{
		RootComponent->SetRelativeLocationAndRotation(received.LocationOffset, received.RotationOffset);
		RootComponent->SetRelativeScale3D(received.RelativeScale3D);
		RootComponent->AttachToComponent(parent, FAttachmentTransformRules::KeepRelativeTransform, received.AttachSocket);
	}
}

bool AActor::IsSupportedForNetworking() const
{
	return true;
}

bool AActor::IsNameStableForNetworking() const
{
	// Map actors have the same path on server and clients if clients load them with the map.
	return (bNetStartup && bNetLoadOnClient) || IsTemplate();
}

void AActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	// All members are push-based, because a factory has very many actors and most of them rarely change.
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AActor, CachedActorTransform, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, Owner, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, Instigator, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, bHidden, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, bCanBeDamaged, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, bTearOff, pushed);
	DOREPLIFETIME_WITH_PARAMS(AActor, bReplicateMovement, pushed);
	// FServedActor::Prepare updates these members. A client that moves its own pawn does not receive ReplicatedMovement, because its pawn
	// is ahead of the server's.
	DOREPLIFETIME_WITH_PARAMS(AActor, ReplicatedMovement, (FDoRepLifetimeParams{COND_SimulatedOnly, REPNOTIFY_OnChanged, true}));
	DOREPLIFETIME_WITH_PARAMS(AActor, AttachmentReplication, (FDoRepLifetimeParams{COND_None, REPNOTIFY_OnChanged, true}));
}
