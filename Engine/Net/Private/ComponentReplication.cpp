#include "Components/StaticMeshComponent.h"
#include "GameFramework/Actor.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"

void UActorComponent::SetIsReplicated(bool replicate)
{
	bReplicates = replicate;
	MARK_PROPERTY_DIRTY_FROM_NAME(UActorComponent, bReplicates, this);
	if (AActor* const owner = GetOwner())
	{
		++owner->ReplicatedPartsVersion;
	}
}

bool UActorComponent::IsNameStableForNetworking() const
{
	return bNetAddressable || HasAnyFlags(RF_DefaultSubObject | RF_WasLoaded) ||
		   CreationMethod == EComponentCreationMethod::SimpleConstructionScript;
}

bool UActorComponent::IsSupportedForNetworking() const
{
	return bReplicates || IsNameStableForNetworking();
}

ENetMode UActorComponent::GetNetMode() const
{
	const AActor* const owner = GetOwner();
	return owner ? owner->GetNetMode() : NM_Standalone;
}

void UActorComponent::OnRep_IsActive()
{
	SetComponentTickEnabled(bIsActive);
}

void USceneComponent::OnRep_Transform()
{
	UpdateComponentToWorld();
}

void USceneComponent::OnRep_AttachParent()
{
	// Replication has already changed AttachParent. Keeps the previous parent if a malicious server attaches the component to itself.
	USceneComponent* const parent = Exchange(AttachParent, ListedIn);
	if (parent && (parent == this || parent->IsAttachedTo(this)))
	{
		return;
	}
	ChangeParent(parent, AttachSocketName);
	UpdateComponentToWorld();
}

void USceneComponent::OnRep_Visibility()
{
	OnVisibilityChanged();
}

void UActorComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(UActorComponent, bIsActive, pushed);
	DOREPLIFETIME_WITH_PARAMS(UActorComponent, bReplicates, pushed);
}

void USceneComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, AttachParent, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, AttachSocketName, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, RelativeLocation, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, RelativeRotation, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, RelativeScale3D, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, bAbsoluteLocation, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, bAbsoluteRotation, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, bAbsoluteScale, pushed);
	DOREPLIFETIME_WITH_PARAMS(USceneComponent, bVisible, pushed);
}

void UStaticMeshComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UStaticMeshComponent, StaticMesh);
}
